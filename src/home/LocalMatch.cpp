#include "home/LocalMatch.h"

#include "base/Texts.h"
#include "cards/CardProgression.h"
#include "cards/Teams.h"
#include "engine/Resources.h"
#include "match_scene/LoadingCurtain.h"
#include "match_scene/MatchBriefing.h"
#include "match_scene/MatchLaunchRequest.h"
#include "match_setup/ProfileMatchBridge.h"
#include "player/CollectionService.h"
#include "player/DataManager.h"
#include "player/MatchSquads.h"
#include "ui/PlayerCardLook.h"

namespace Vorlane {

using namespace Match::Runtime;

namespace {

std::vector<BotSquad::Member> OwnSquad() {
    std::vector<BotSquad::Member> squad;
    const auto& mine = The<CollectionService>();
    for (const std::string& id : mine.Squad())
        if (const PlayerCard* card = CollectionCatalog::FindPlayer(id))
            squad.push_back({card, CardProgression::LevelOf(mine.Current(), *card)});
    return squad;
}

std::vector<MatchBriefing::Card> Deal(const std::vector<BotSquad::Member>& squad) {
    std::vector<MatchBriefing::Card> cards;
    for (const auto& [card, level] : squad)
        cards.push_back({.art = PlayerCardLook::IconOf(*card),
                         .name = card->ShortName(),
                         .level = level,
                         .visual = PlayerCardLook::Tile(*card, level, true)});
    return cards;
}

std::string ClubName(const EquipeData* team, const std::string& without = "") {
    return team ? team->NomEquipe : without;
}

std::shared_ptr<Sprite> Crest(const EquipeData* team) {
    return team ? Resources::Load<Sprite>(team->TeamSprite) : nullptr;
}

}  // namespace

int LocalMatch::Opponent() const {
    auto& data = The<DataManager>();
    if (!data.ProfilActu()) return 0;
    if (data.ProfilActu()->rencontresActuel.team2Id < 1) data.GenerateRandomMatch();
    return data.ProfilActu()->rencontresActuel.team2Id;
}

std::string LocalMatch::NameOf(int slot) const {
    if (slot == 1) return againstComputer ? Texts::Get("Home_Ai", "IA") : Texts::Get("Home_Player2", "Joueur 2");
    const ProfileData* profile = The<DataManager>().ProfilActu();
    if (againstComputer && profile && !profile->nickname.empty()) return profile->nickname;
    return Texts::Get("Home_Player1", "Joueur 1");
}

std::vector<BotSquad::Member> LocalMatch::Squad(int slot) const {
    return slot == 0 ? OwnSquad() : BotSquad::OfClub(Opponent()).Preview();
}

std::shared_ptr<Sprite> LocalMatch::CaptainFace() {
    for (const std::string& id : The<CollectionService>().Squad())
        if (const PlayerCard* card = CollectionCatalog::FindPlayer(id))
            if (card->role == Match::PlayerRole::Attaquant) return PlayerCardLook::IconOf(*card);
    return nullptr;
}

bool LocalMatch::Start(Kind kind) {
    const ProfileData* profile = The<DataManager>().ProfilActu();
    if (!profile) return false;
    const bool practice = kind == Kind::TutorialPractice;
    if (practice) againstComputer = true;
    The<MatchSquads>().terms = {};  // what an earlier match asked of its squads is over

    const int opponent = Opponent();
    const EquipeData *own = Teams::Find(profile->idEquipe), *other = Teams::Find(opponent);
    MatchLaunchRequest::Set({.opponent = againstComputer ? Match::OpponentKind::Ai : Match::OpponentKind::LocalHotSeat,
                             .teamIdSlot0 = profile->idEquipe,
                             .teamIdSlot1 = opponent,
                             .teamNameSlot0 = ClubName(own),
                             .teamNameSlot1 = ClubName(other),
                             .playerNameSlot0 = againstComputer ? profile->nickname : NameOf(0),
                             .playerNameSlot1 = againstComputer ? "" : NameOf(1),
                             .returnScene = LoadingCurtain::HomeScene,
                             .gameMode = practice          ? "tutorial"
                                         : againstComputer ? "ai"
                                                           : "local_multiplayer"});
    ProfileMatchBridge::Install();
    Announce(own, other);
    LoadingCurtain::LoadScene("MatchSandbox");
    return true;
}

/// On the poster that covers the way to the pitch.
void LocalMatch::Announce(const EquipeData* own, const EquipeData* other) const {
    const std::string nickname = The<DataManager>().ProfilActu()->nickname;
    MatchBriefing::Set(
        againstComputer ? Texts::Get("Home_Mode_Solo", "CONTRE L'ORDINATEUR") : Texts::Get("Home_Mode_Local", "LOCAL"),
        0, ClubName(own, nickname), againstComputer ? nickname : NameOf(0), Crest(own), ClubName(other),
        againstComputer ? Texts::Get("Match_Sparring", "Adversaire d'entraînement") : NameOf(1), Crest(other), "");
    MatchBriefing::SetSquads(Deal(Squad(0)), Deal(Squad(1)));
}

}  // namespace Vorlane
