#include "player/DataManager.h"

#include "backend/BackendSession.h"
#include "backend/GameSave.h"
#include "backend/ServerLink.h"
#include "base/Log.h"
#include "base/Random.h"
#include "cards/Teams.h"
#include "engine/TaskTools.h"
#include "engine/World.h"
#include "player/LocalizationManager.h"

namespace Vorlane {
namespace {
constexpr float LongestWait = 3;  // seconds, for the cloud copy

MatchData NextMatch(int own) {
    std::vector<int> others;
    for (const EquipeData& team : Teams::All())
        if (team.Id != own) others.push_back(team.Id);
    return {.team1Id = own, .team2Id = others[size_t(Random::Shared().Range(0, int(others.size())))]};
}

}  // namespace

DataManager::DataManager() {
    auto& save = The<GameSave>();  // created first, so that it switches accounts before this does
    save.Changed.Add(this, [this] {
        if (loaded) OnSaveChanged();
    });
    auto& session = The<BackendSession>();
    session.AccountChanged.Add(this, &DataManager::FollowAccount);
    session.LoggedIn.Add(this, [this] {
        if (loaded) The<GameSave>().Sync();  // for progress made offline or on another phone
    });
    The<ServerLink>().AvailabilityChanged.Add(this, &DataManager::SendUnsent);
}

/// After an offline start, the player keeps the same profile once signed in.
void DataManager::FollowAccount(bool samePlayer) {
    loaded = samePlayer && ProfilActu();
}

/// Uploads progress made offline.
void DataManager::SendUnsent() {
    if (loaded && The<ServerLink>().Available() && The<GameSave>().Unsent()) The<GameSave>().Sync();
}

ProfileData* DataManager::ProfilActu() const {
    auto& profile = The<GameSave>().Data().savedProfiles;
    return loaded && profile ? &*profile : nullptr;
}

bool DataManager::HasClub() const {
    return loaded && The<GameSave>().Data().HasClub();
}

void DataManager::Activate() {
    loaded = true;
    OnSaveLoaded();
}

Task<Outcome> DataManager::InitLocalAndCloud() {
    SaveData& data = The<GameSave>().Data();
    const auto sync = The<GameSave>().Sync();
    // With a profile on this phone, the player never waits long for the cloud. Without one, the cloud's answer is
    // needed.
    if (data.savedProfiles)
        co_await WhenAny(sync, Delay(LongestWait));
    else
        co_await sync.Ended();
    const Outcome outcome = sync.Succeeded() ? sync.Result() : Outcome{Outcome::Offline};
    if (!outcome && !data.savedProfiles) co_return outcome;  // a failed read doesn't mean that the cloud is empty
    if (!data.savedProfiles) data.savedProfiles.emplace().nickname = data.Username;
    Activate();
    The<LocalizationManager>().SetLanguage(data.savedProfiles->LangueGames);
    co_return Outcome();
}

Task<Outcome> DataManager::SaveGame() {
    if (!ProfilActu()) co_return Outcome{Outcome::Stale};
    if (!The<GameSave>().Write()) LogWarning("[DataManager] Erreur sauvegarde: le disque refuse.");
    OnSaveChanged();
    const Outcome outcome = co_await The<GameSave>().Sync();
    if (outcome.end == Outcome::Refused) LogWarning("[DataManager] Erreur sauvegarde: " + outcome.code);
    co_return outcome;
}

ProfileData* DataManager::CreateProfile(std::string nickname, int team) {
    SaveData& data = The<GameSave>().Data();
    auto& session = The<BackendSession>();
    if (!data.Owns(session.UserId())) return nullptr;
    data.Username = nickname;
    ProfileData& profile = data.savedProfiles.emplace();
    profile.nickname = std::move(nickname);
    profile.ChooseTeam(team);
    profile.tutorialAssigned = true;
    profile.LangueGames = The<LocalizationManager>().CurrentLanguage();
    profile.rencontresActuel = NextMatch(team);
    if (!session.RememberCurrentAccount()) return nullptr;  // writes the profile, too
    Activate();
    SaveGame();
    return &profile;
}

void DataManager::GenerateRandomMatch() {
    ProfileData* profile = ProfilActu();
    if (!profile) return LogWarning("DataManager: aucun profil actif pour générer un match.");
    profile->rencontresActuel = NextMatch(profile->idEquipe);
    SaveGame();
}

}  // namespace Vorlane
