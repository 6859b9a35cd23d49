/*
 * Connects matches to the player's collection, and writes their results into the profile.
 * SetUpMatches only installs functions and sources, which look things up when a match asks for
 * them. SaveMatchResult works the other way: it takes a finished match and updates the active
 * profile.
 */
#include "match_setup/MatchSetup.h"

#include "base/Log.h"
#include "cards/Teams.h"
#include "engine/Resources.h"
#include "engine/World.h"
#include "match_scene/MatchCards.h"
#include "match_scene/MatchCosmetics.h"
#include "match_scene/Matches.h"
#include "match_setup/MatchMedia.h"
#include "match_setup/MatchReports.h"
#include "match_setup/SkinModels.h"
#include "player/DataManager.h"
#include "player/MatchSquads.h"
#include "telemetry/PlayServices.h"
#include "ui/PlayerCardLook.h"

namespace Vorlane {

using Match::MatchResult;
using Match::Runtime::MatchCards;
using Match::Runtime::MatchCosmetics;
using Match::Runtime::Matches;

namespace {

struct KnownTeams : ITeamVisualSource {
    std::optional<TeamVisual> TryGetTeamVisual(int teamId) override {
        const EquipeData* team = Teams::Find(teamId);
        // An empty answer tells the caller that the team is unknown, which differs from a team
        // without a crest.
        if (!team) return {};
        return TeamVisual{.displayName = team->Name(), .crest = Resources::Load<Sprite>(team->TeamSprite)};
    }
};

void ShowCards() {
    MatchCards::ArtFor = [](const std::string& id) {
        const PlayerCard* card = CollectionCatalog::FindPlayer(id);
        return card ? PlayerCardLook::IconOf(*card) : nullptr;
    };
    MatchCards::RarityFor = [](const std::string& id) {
        const PlayerCard* card = CollectionCatalog::FindPlayer(id);
        // An unknown id gets 0, so the caller can't tell it from a card whose rarity has that
        // value.
        return card ? int(card->rarity) : 0;
    };
    MatchCards::NameFor = [](const std::string& id) {
        const PlayerCard* card = CollectionCatalog::FindPlayer(id);
        return card ? card->Name() : "";
    };
    MatchCards::FaceFor = [](const std::string& id, int level) -> std::optional<CollectibleCardView::Data> {
        const PlayerCard* card = CollectionCatalog::FindPlayer(id);
        if (!card) return {};
        return PlayerCardLook::Data(*card, level, true);
    };
}

}  // namespace

void SetUpMatches() {
    ShowCards();
    TeamVisuals::Source = std::make_shared<KnownTeams>();
    // The plan is read at each call, not now, so every match shows what its own sides wear.
    MatchCosmetics::Source = [](int slot) { return SkinModels::Of(Matches::Plan().sides[size_t(slot)].worn); };
    MatchMedia::Install();
    MatchReports::Install();
}

void SaveMatchResult(const Match::MatchOutcome& outcome) {
    ProfileData* profile = The<DataManager>().ProfilActu();
    // Without a profile nothing at all is recorded, neither experience nor history.
    if (!profile) return LogWarning("[MatchSetup] Aucun profil actif : résultat non enregistré.");
    profile->stats.Count(outcome.result, outcome.goalsFor, outcome.goalsAgainst, outcome.pointsEarned);
    // Comes after Count, so that the number of wins passed on is the one after this match.
    if (outcome.result == MatchResult::Win) The<PlayReview>().NoteWin(profile->stats.NbrWin);
    MatchSquads::AwardExperience(*profile, outcome);
    profile->AddToHistory({outcome.teamIdFor, outcome.goalsFor, outcome.teamIdAgainst, outcome.goalsAgainst});
    // Saved last, so that statistics, experience and history of the match go into the same save.
    The<DataManager>().SaveGame();
}

}  // namespace Vorlane
