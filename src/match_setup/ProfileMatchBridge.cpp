/*
 * Fills the service points of the match with answers from the active profile, the squads and the
 * card catalogue. Install registers one shared bridge for context, result, team visuals and
 * avatars, so these share its state. BuildContext decides in `countsForProfile` whether the match
 * counts, and OnMatchCompleted reads that decision when the result arrives. A further Install puts
 * a new bridge in place, without that decision or the loaded photo, so it belongs before
 * BuildContext.
 */
#include "match_setup/ProfileMatchBridge.h"

#include "backend/GameSave.h"
#include "base/Files.h"
#include "base/Log.h"
#include "cards/Kingdoms.h"
#include "cards/Teams.h"
#include "engine/Resources.h"
#include "engine/Texture.h"
#include "engine/World.h"
#include "match_scene/MatchCards.h"
#include "match_scene/MatchLaunchRequest.h"
#include "match_setup/WornCosmetics.h"
#include "player/DataManager.h"
#include "player/EmoteChoice.h"
#include "player/MatchSquads.h"
#include "player/ResourceDownloads.h"
#include "ui/PlayerCardLook.h"

namespace Vorlane {

using Match::MatchContext;
using Match::MatchResult;
using Match::MatchServices;
using Match::Runtime::MatchCards;
using Match::Runtime::MatchLaunchRequest;

namespace {

/// The squads belong to the running game, this to the service point.
class CurrentSquads : public Match::ISquadSource {
    // Looks the squads up at each call instead of keeping a reference, since this object can
    // outlive the game that owns them.
    std::optional<Match::MatchLineup> BuildLineup(int teamId, std::span<const Match::PionSlotRequest> pions) override {
        return The<MatchSquads>().BuildLineup(teamId, pions);
    }
};

std::string NameOf(int teamId) {
    const EquipeData* team = Teams::Find(teamId);
    return team ? team->NomEquipe : "";
}

void Count(StatRencontreData& stats, const Match::MatchOutcome& outcome) {
    ++stats.NbrPlayerGames;
    stats.NbrGoalsScored += outcome.goalsFor;
    stats.NbrGoalsMissed += outcome.goalsAgainst;
    stats.NbrPoint += outcome.pointsEarned;
    // The conditional picks the counter itself, so exactly one of the three goes up; whatever is
    // neither Win nor Draw counts as lost. A 3-1 win adds 3 goals scored, 1 missed and 1 to
    // NbrWin.
    ++(outcome.result == MatchResult::Win    ? stats.NbrWin
       : outcome.result == MatchResult::Draw ? stats.NbrDraw
                                             : stats.NbrLose);
}

/// A picture that the player chose on this phone; never a file from elsewhere.
std::shared_ptr<Sprite> ReadAvatar(const std::string& path) {
    std::error_code missing;
    const auto file = std::filesystem::weakly_canonical(path, missing);
    const auto data = std::filesystem::weakly_canonical(Resources::DataFolder(), missing);
    // The file passes only when all components of the data folder lead its path; a shorter path or
    // a sibling folder with a longer name gives nullptr.
    if (std::mismatch(data.begin(), data.end(), file.begin(), file.end()).first != data.end()) return nullptr;
    auto bytes = Files::ReadBytes(file, Sprite::LargestFileFromOutside);
    return bytes ? Sprite::FromOutside("Avatar", std::move(*bytes), {}) : nullptr;
}

}  // namespace

void ProfileMatchBridge::Install() {
    const auto bridge = std::make_shared<ProfileMatchBridge>();
    MatchServices::ContextProvider = bridge;
    MatchServices::ResultSink = bridge;
    MatchServices::SquadSource = std::make_shared<CurrentSquads>();
    MatchServices::FormationFor = [](int teamId) { return The<MatchSquads>().FormationOf(teamId); };
    TeamVisuals::Source = bridge;
    PlayerAvatars::Source = bridge;
    ShowCards();
    WornCosmetics::Install();
    EmoteChoice::Install();
}

void ProfileMatchBridge::ShowCards() {
    // The callbacks below look the card up by id each time and have an answer for an unknown id:
    // no picture, PowerId::None, rarity 0, an empty name or no face.
    auto find = CollectionCatalog::FindPlayer;
    MatchCards::ArtFor = [find](const std::string& id) {
        const PlayerCard* card = find(id);
        return card ? PlayerCardLook::IconOf(*card) : nullptr;
    };
    MatchCards::PowerFor = [find](const std::string& id) {
        const PlayerCard* card = find(id);
        return card ? card->power : Match::PowerId::None;
    };
    MatchCards::RarityFor = [find](const std::string& id) {
        const PlayerCard* card = find(id);
        return card ? int(card->rarity) : 0;
    };
    MatchCards::NameFor = [find](const std::string& id) {
        const PlayerCard* card = find(id);
        return card ? card->Name() : "";
    };
    MatchCards::FaceFor = [find](const std::string& id, int level) -> std::optional<CollectibleCardView::Data> {
        const PlayerCard* card = find(id);
        if (!card) return {};
        return PlayerCardLook::Data(*card, level, true);
    };
    MatchCards::PowerTextFor = PowerText::Of;
}

// Tries the sources in order: a launch request, then the profile's current match, then a default
// context for training. Each way out sets `countsForProfile` and `localOpponent` afresh, as both
// would otherwise keep their values from the match before.
std::optional<MatchContext> ProfileMatchBridge::BuildContext() {
    MatchContext context;
    MatchTerms& terms = The<MatchSquads>().terms;
    if (MatchLaunchRequest::TryApply(context)) {
        countsForProfile = MatchLaunchRequest::CountsForProfile();
        terms.localOpponent = context.opponentKind != Match::OpponentKind::Remote;
        return context;
    }
    const ProfileData* profile = The<DataManager>().ProfilActu();
    // A team2Id of 0 means that the profile has no current match.
    countsForProfile = profile && profile->rencontresActuel.team2Id != 0;
    terms.localOpponent = false;
    if (!countsForProfile) {
        LogWarning("[ProfileMatchBridge] Aucun match courant : passage en mode entraînement.");
        return context;
    }
    const MatchData& match = profile->rencontresActuel;
    context.teamIdSlot0 = match.team1Id;
    context.teamIdSlot1 = match.team2Id;
    context.teamNameSlot0 = NameOf(match.team1Id);
    context.teamNameSlot1 = NameOf(match.team2Id);
    // An empty nickname falls back to the user name of the save.
    context.playerNameSlot0 = profile->nickname.empty() ? The<GameSave>().Data().Username : profile->nickname;
    return context;
}

void ProfileMatchBridge::OnMatchCompleted(const Match::MatchOutcome& outcome) {
    // Training and launches that do not count leave the profile untouched.
    if (!countsForProfile) return;
    ProfileData* profile = The<DataManager>().ProfilActu();
    if (!profile) return LogWarning("[ProfileMatchBridge] Aucun profil actif : résultat non enregistré.");
    Count(profile->stats, outcome);
    MatchSquads::AwardExperience(*profile, outcome);
    profile->AddToHistory({outcome.teamIdFor, outcome.goalsFor, outcome.teamIdAgainst, outcome.goalsAgainst});
    // Comes last, so that one save covers the statistics, the experience and the history.
    The<DataManager>().SaveGame();
}

std::optional<TeamVisual> ProfileMatchBridge::TryGetTeamVisual(int teamId) {
    const EquipeData* team = Teams::Find(teamId);
    if (!team) return {};
    return TeamVisual{.displayName = team->NomEquipe, .crest = Resources::Load<Sprite>(team->TeamSprite)};
}

std::shared_ptr<Sprite> ProfileMatchBridge::TryGetAvatar(int slot, const MatchContext& context) {
    const ProfileData* profile = The<DataManager>().ProfilActu();
    // Only the local slot has a photo here; the other side gets nullptr.
    if (slot != context.localSlot || !profile || profile->avatarPath.empty()) return nullptr;
    // The photo is read again only when the path changes. The path is stored before reading, so a
    // picture that cannot be read is also remembered: it is tried and logged once, not at each
    // call.
    if (avatarPath != profile->avatarPath) {
        avatarPath = profile->avatarPath;
        avatar = ReadAvatar(avatarPath);
        if (!avatar) LogWarning("[ProfileMatchBridge] Avatar introuvable : " + avatarPath);
    }
    return avatar;
}

}  // namespace Vorlane
