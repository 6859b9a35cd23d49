/*
 * Prepares matches on one phone, against the computer or a second player. AgainstComputer decides
 * between the two, and names, squads, strength and poster all follow from it. Start and PlayAgain
 * both get a new plan from NextPlan; only Start adds a poster. The opposing club is kept in the
 * player's profile, so previews and the match itself show the same one.
 */
#include "home/LocalMatch.h"

#include "backend/BackendSession.h"
#include "base/Texts.h"
#include "cards/CardProgression.h"
#include "engine/Preferences.h"
#include "match_scene/Matches.h"
#include "match_setup/PlayerSides.h"
#include "player/CollectionService.h"
#include "player/DataManager.h"
#include "player/GuideProgress.h"
#include "player/RankedService.h"
#include "ui/ClubCrest.h"
#include "ui/PlayerCardLook.h"

namespace Vorlane {

using namespace Match::Runtime;

namespace {

constexpr const char* ChosenKey = "LocalMatchAgainstComputer";

// Ids that the catalogue doesn't know are skipped, so the result can be shorter than the saved
// squad.
std::vector<BotSquad::Member> OwnSquad() {
    std::vector<BotSquad::Member> squad;
    const auto& collection = The<CollectionService>();
    for (const std::string& id : collection.Squad())
        if (const PlayerCard* card = CollectionCatalog::FindPlayer(id))
            squad.push_back({card, CardProgression::LevelOf(collection.Current(), *card)});
    return squad;
}

std::vector<Poster::Card> PosterCards(const std::vector<BotSquad::Member>& squad) {
    std::vector<Poster::Card> cards;
    for (const auto& [card, level] : squad)
        cards.push_back({.art = PlayerCardLook::IconOf(*card),
                         .name = card->ShortName(),
                         .level = level,
                         .visual = PlayerCardLook::Tile(*card, level, true)});
    return cards;
}

// Records in the profile that a local match has been finished.
struct LocalLead : MatchLead {
    void Ended(MatchRunner&, const Match::MatchOutcome&) override {
        ProfileData* profile = The<DataManager>().ProfilActu();
        // The exchange sets the flag and returns its former value, so only the first finished
        // match goes on to save the game. The null check has to come first.
        if (!profile || std::exchange(profile->finishedLocalMatch, true)) return;
        The<DataManager>().SaveGame();
    }
};

}  // namespace

LocalMatch::LocalMatch() {
    // The choice belongs to one player. After a change of player or a replay of the guide,
    // AgainstComputer falls back to the lessons and then to the stored preference, which is left
    // as it is.
    The<BackendSession>().AccountChanged.Add(this, [this](bool samePlayer) {
        if (!samePlayer) chosen.reset();
    });
    The<GuideProgress>().Replayed.Add(this, [this] { chosen.reset(); });
}

/// Lessons need the computer, unless the player has chosen since the game was started.
bool LocalMatch::AgainstComputer() const {
    // With a stored 0 and unseen lessons the answer is true; after Choose(false) it is false,
    // lessons or not.
    return chosen.value_or(The<GuideProgress>().HasUnseenLessons(TutorialChapter::Match) ||
                           Preferences::Int(ChosenKey) != 0);
}

// `chosen` overrides the lessons until it is reset; the preference carries the choice over to the
// next start of the game.
void LocalMatch::Choose(bool againstComputer) {
    chosen = againstComputer;
    Preferences::Set(ChosenKey, int(againstComputer));
}

int LocalMatch::Opponent() const {
    auto& data = The<DataManager>();
    if (!data.ProfilActu()) return 0;
    // An id below 1 means that no opponent has been drawn yet. This const method then changes the
    // profile, and later calls return the same club for as long as the id stays there. Without a
    // profile the result is 0.
    if (data.ProfilActu()->rencontresActuel.team2Id < 1) data.GenerateRandomMatch();
    return data.ProfilActu()->rencontresActuel.team2Id;
}

std::string LocalMatch::NameOf(int slot) const {
    if (slot == 1) return AgainstComputer() ? Texts::Get("Home_Ai", "IA") : Texts::Get("Home_Player2", "Joueur 2");
    const ProfileData* profile = The<DataManager>().ProfilActu();
    // The nickname is used only against the computer; two people on one phone are both named by
    // number.
    if (AgainstComputer() && profile && !profile->nickname.empty()) return profile->nickname;
    return Texts::Get("Home_Player1", "Joueur 1");
}

std::vector<BotSquad::Member> LocalMatch::Squad(int slot) const {
    return slot == 0 ? OwnSquad() : OpponentSquad().Preview();
}

// The first attacker in squad order, or null if the squad has none. HomeHeader compares the
// returned pointers to notice that the captain has changed.
const PlayerCard* LocalMatch::Captain() {
    for (const std::string& id : The<CollectionService>().Squad())
        if (const PlayerCard* card = CollectionCatalog::FindPlayer(id))
            if (card->role == Match::PlayerRole::Attaquant) return card;
    return nullptr;
}

// True only while match lessons are unseen and the computer plays, so choosing a second player
// also ends practice.
bool LocalMatch::IsPractice() const {
    return AgainstComputer() && The<GuideProgress>().HasUnseenMatchLessons();
}

BotSquad LocalMatch::OpponentSquad() const {
    BotSquad squad = BotSquad::OfClub(Opponent());
    // In practice the opponent plays without powers.
    squad.powers = !IsPractice();
    return squad;
}

bool LocalMatch::Start() {
    // NextPlan and PosterFor use the profile without checking it, so both callers must make sure
    // that there is one.
    if (!The<DataManager>().ProfilActu()) return false;
    MatchPlan plan = NextPlan();
    // The poster is made from the plan's sides, so it must be finished before the plan is moved
    // away.
    plan.poster = PosterFor(plan);
    Matches::Start(std::move(plan));
    return true;
}

/// Without a poster: the player knows the opponent.
void LocalMatch::PlayAgain() {
    The<DataManager>().ProfilActu() ? Matches::Start(NextPlan()) : Matches::Leave();
}

/// Made anew for each match: after the guide's practice match, the computer plays better and uses powers.
MatchPlan LocalMatch::NextPlan() {
    Choose(AgainstComputer());  // keeps the default, which the lessons of this match would change
    // Read after Choose, so it rests on the choice that has just been fixed.
    const bool practice = IsPractice();

    MatchPlan plan;
    plan.sides = {PlayerSides::Own(), PlayerSides::OfBot(OpponentSquad(), Opponent())};
    plan.sides[0].player = AgainstComputer() ? The<DataManager>().ProfilActu()->nickname : NameOf(0);
    plan.sides[1].player = AgainstComputer() ? "" : NameOf(1);
    plan.opponent = AgainstComputer() ? Match::OpponentKind::Ai : Match::OpponentKind::LocalHotSeat;
    plan.mode = practice ? "tutorial" : AgainstComputer() ? "ai" : "local_multiplayer";
    // Practice has a weak opponent with fixed values; otherwise the strength follows the player's
    // ranked rating. It is also filled in for two players, although no computer takes part.
    plan.computer = practice ? ComputerStrength{.skill = 0.3f, .aimNoiseDegrees = 30}
                             : ComputerStrength::OfSkill(SkillOf(The<RankedService>().Rating()));
    plan.lead = std::make_shared<LocalLead>();
    plan.explained = true;
    // Looks up LocalMatch when called and holds no copy of this plan, so a rematch takes lessons
    // and rating as they are by then.
    plan.playAgain = [] { The<LocalMatch>().PlayAgain(); };
    return plan;
}

/// What the loading screen shows about the match.
Poster LocalMatch::PosterFor(const MatchPlan& plan) const {
    const std::string nickname = The<DataManager>().ProfilActu()->nickname;
    // The player's side is titled with its club, or with the nickname if the club has no name.
    // Each side's squad is read again through Squad, not taken from the plan.
    const auto& [own, other] = plan.sides;
    return {
        .title = AgainstComputer() ? Texts::Get("Home_Mode_Solo", "CONTRE L'ORDINATEUR")
                                   : Texts::Get("Home_Mode_Local", "LOCAL"),
        .sides = {{{.name = own.club.empty() ? nickname : own.club,
                    .note = AgainstComputer() ? nickname : NameOf(0),
                    .crest = ClubCrest(own.teamId),
                    .squad = PosterCards(Squad(0))},
                   {.name = other.club,
                    .note = AgainstComputer() ? Texts::Get("Match_Sparring", "Adversaire d'entraînement") : NameOf(1),
                    .crest = ClubCrest(other.teamId),
                    .squad = PosterCards(Squad(1))}}}};
}

}  // namespace Vorlane
