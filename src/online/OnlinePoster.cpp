/*
 * Gathers what the poster of an online match shows: title, rules line, cup stage and two halves
 * with name, crest, cards and rank. `Of` starts from the server's start message and asks `HalfOf`
 * for slots 0 and 1. `Self` needs no match: it reads the ranking, the profile and the collection,
 * and `HalfOf` borrows its cards when the message brings none for the player's own slot. Name,
 * club and crest all turn on whether the side is a campaign realm or has a computer roster.
 */
#include "online/OnlinePoster.h"

#include "base/Texts.h"
#include "cards/CardProgression.h"
#include "cards/Kingdoms.h"
#include "cards/Teams.h"
#include "engine/Resources.h"
#include "engine/World.h"
#include "online/OnlineSquads.h"
#include "player/AdventureService.h"
#include "player/CollectionService.h"
#include "player/DataManager.h"
#include "player/GameContentText.h"
#include "player/RankedService.h"
#include "player/TournamentService.h"
#include "ui/ClubCrest.h"
#include "ui/CpuCrest.h"
#include "ui/PlayerCardLook.h"

namespace Vorlane {

using Match::Runtime::Poster;

namespace {

// A roster that is absent or empty doesn't count, so a bot without one is treated like a human
// player in names and crests.
bool IsComputerTeam(const OnlinePlayer& player) {
    return player.cpu_roster && !player.cpu_roster->empty();
}

/// The opponent of a campaign stage, which is a kingdom.
bool IsRealm(const OnlineStartMessage& start, const OnlinePlayer& player) {
    // Only the other slot is a realm; the player's own side keeps its usual name, club and crest.
    return start.IsAdventure() && player.slot != start.slot;
}

// A level below 1 is raised to 1, for the number and for the look of the tile alike.
Poster::Card CardOf(const PlayerCard& card, int level) {
    return {.art = PlayerCardLook::IconOf(card),
            .name = card.ShortName(),
            .level = std::max(1, level),
            .visual = PlayerCardLook::Tile(card, std::max(1, level), true)};
}

// The first source that applies wins: a computer roster, then a bot's generated cards, then the
// squad in the message. Without any of them the result is empty, which `HalfOf` relies on.
std::vector<Poster::Card> SquadOf(const OnlinePlayer& player) {
    std::vector<Poster::Card> squad;
    if (IsComputerTeam(player)) {
        for (const OnlineCpuPlayer& member : *player.cpu_roster) {
            // A roster member missing from the catalogue still appears, with name and level but no
            // art.
            const PlayerCard* known = CollectionCatalog::FindPlayer(member.id);
            squad.push_back(known ? CardOf(*known, member.level)
                                  : Poster::Card{.name = member.name, .level = member.level});
        }
    } else if (player.bot) {
        const auto formation = Match::Formation::TryParse(player.formation);
        for (const auto& [card, level] : OnlineSquads::OfBot(player).Preview(formation))
            squad.push_back(CardOf(*card, level));
    } else if (player.squad) {
        // Here an unknown card is left out, so the squad can be shorter than the one sent.
        for (const OnlineCard& card : *player.squad)
            if (const PlayerCard* known = CollectionCatalog::FindPlayer(card.id))
                squad.push_back(CardOf(*known, card.level));
    }
    return squad;
}

std::shared_ptr<Sprite> DivisionIcon(int rating) {
    return Resources::Load<Sprite>(Division::Icon(DivisionOf(rating)));
}

std::string RankNote(int rating) {
    return Texts::Get("Match_Rank", "{0} · {1} Elo", {Division::Name(DivisionOf(rating)), rating});
}

// Whole minutes are written out, other times use the short form: 60 gives "1 minute", 180 gives "3
// minutes", 90 goes to `Minutes`.
std::string Duration(float seconds) {
    const int all = RoundHalfEven(seconds);
    if (all % 60) return OnlinePoster::Minutes(seconds);
    return all == 60 ? Texts::Get("Rules_Time_One", "{0} minute", {1})
                     : Texts::Get("Rules_Time", "{0} minutes", {all / 60});
}

// A slot without a player gives an empty half.
Poster::Half HalfOf(const OnlineStartMessage& start, int slot) {
    const OnlinePlayer* player = start.Player(slot);
    if (!player) return {};
    Poster::Half half{.name = OnlinePoster::NameOf(start, *player),
                      .crest = OnlinePoster::CrestOf(start, *player),
                      .squad = SquadOf(*player)};
    // Only the cards are taken from `Self`. An opponent's missing squad stays empty, because
    // nothing here could fill it.
    if (half.squad.empty() && slot == start.slot) half.squad = OnlinePoster::Self().squad;
    // A rating appears only outside campaigns and CPU tournaments. In a campaign the realm's half
    // names the stage instead, and the player's half has no note.
    if (start.IsAdventure()) {
        if (IsRealm(start, *player)) half.note = AdventureService::StageName(start.adventure->kind);
    } else if (!start.IsCpuTournament()) {
        half.note = RankNote(player->rating);
        half.division = DivisionIcon(player->rating);
    }
    return half;
}

}  // namespace

// A computer team's username isn't shown directly: `ClubOf` passes it on together with the team's
// id.
std::string OnlinePoster::NameOf(const OnlineStartMessage& start, const OnlinePlayer& player) {
    const bool named = !player.username.empty() && !IsRealm(start, player) && !IsComputerTeam(player);
    return named ? player.username : ClubOf(start, player);
}

// The realm must be tested first, since a campaign opponent is named by the adventure and not by
// its team id. An unknown team gives an empty name.
std::string OnlinePoster::ClubOf(const OnlineStartMessage& start, const OnlinePlayer& player) {
    if (IsRealm(start, player)) return AdventureService::OpponentOf(*start.adventure);
    if (IsComputerTeam(player)) return GameContentText::Team(player.team_id, player.username);
    const EquipeData* team = Teams::Find(player.team_id);
    return team ? team->Name() : "";
}

std::shared_ptr<Sprite> OnlinePoster::CrestOf(const OnlineStartMessage& start, const OnlinePlayer& player) {
    if (IsRealm(start, player)) return PlayerCardLook::EmblemOf(Kingdom(start.adventure->kingdom));
    if (IsComputerTeam(player)) return CpuCrest::Get(player.team_id);
    return ClubCrest(player.team_id);
}

// A start marked `friendly` shows the notice about frequent opponents even if it also has a
// config. The halves stay in slot order, so whoever shows the poster must know which slot is the
// player's own.
Poster OnlinePoster::Of(const OnlineStartMessage& start) {
    return {.title = TitleOf(start),
            .rules = start.friendly ? MetTooOften()
                     : start.config ? RulesOf(*start.config)
                                    : "",
            .cup = start.IsCpuTournament() ? TournamentService::StageName(start.tournament->stage) : "",
            .sides = {HalfOf(start, 0), HalfOf(start, 1)}};
}

// Each part is filled only if its source is there: no rank before the ranking has loaded or for a
// cup, no name or crest without a profile.
Poster::Half OnlinePoster::Self(const Tournament* cup) {
    const auto& ranked = The<RankedService>();
    const auto& collection = The<CollectionService>();
    Poster::Half half;
    if (!cup && ranked.Loaded()) {
        half.note = RankNote(ranked.Current().rating);
        half.division = DivisionIcon(ranked.Current().rating);
    }
    if (const ProfileData* profile = The<DataManager>().ProfilActu()) {
        half.name = profile->nickname;
        half.crest = ClubCrest(profile->idEquipe);
    }
    // A cup's cards also take their levels from the player's collection. Ids missing from the
    // catalogue are skipped.
    for (const std::string& id : cup ? cup->squad : collection.Squad())
        if (const PlayerCard* card = CollectionCatalog::FindPlayer(id))
            half.squad.push_back(CardOf(*card, CardProgression::LevelOf(collection.Current(), *card)));
    return half;
}

std::string OnlinePoster::TitleOf(const OnlineStartMessage& start) {
    if (start.IsAdventure())
        return Kingdoms::Name(Kingdom(start.adventure->kingdom)) + " · " +
               AdventureService::StageName(start.adventure->kind);
    // The order decides when several kinds apply. A ranked match is what remains after the others.
    if (start.IsTournament()) return GameContentText::Translate(start.tournament->title, start.tournament->title_key);
    if (start.IsFriendly()) return Texts::Get("Match_Friendly", "MATCH ENTRE AMIS");
    return Texts::Get("Match_Ranked", "MATCH CLASSÉ");
}

std::string OnlinePoster::MetTooOften() {
    return Texts::Get("Match_MetTooOften", "Tu l'as déjà affronté {0} fois aujourd'hui : ce match ne compte pas.",
                      {OnlineStartMessage::CountedADay});
}

// Rounding comes before the split, so the rest stays below 60: 119.6 becomes 120 and gives "2
// min", not "1 min 60".
std::string OnlinePoster::Minutes(float seconds) {
    const int all = RoundHalfEven(seconds);
    return all % 60 ? Format("{0} min {1:00}", {all / 60, all % 60}) : Format("{0} min", {all / 60});
}

// Parts that are unset or out of range are left out, and the separator goes only between parts.
// With "turns", 12 turns, 3 pieces and 2 halves, the French line is "12 coups · 3 pions par camp ·
// deux mi-temps".
std::string OnlinePoster::RulesOf(const OnlineConfig& rules) {
    std::string line;
    const auto add = [&line](const std::string& part) { line += (line.empty() ? "" : " · ") + part; };
    // At most one ending is named. If the goal or turn limit is below 1, the line falls back to
    // the duration.
    if (rules.end_condition == "goals" && rules.goals_to_win >= 1)
        add(Texts::ChoosePlural(Texts::Get("Rules_Goals", "premier à {0} but(s)", {rules.goals_to_win})));
    else if (rules.end_condition == "turns" && rules.max_turns >= 1)
        add(Texts::Get("Rules_Turns", "{0} coups", {rules.max_turns}));
    else if (rules.match_duration > 0)
        add(Duration(rules.match_duration));
    if (rules.pions >= 1 && rules.pions <= 4) add(Texts::Get("Rules_Pions", "{0} pions par camp", {rules.pions}));
    if (rules.halves >= 2) add(Texts::Get("Rules_Halves", "deux mi-temps"));
    if (rules.fouls) add(Texts::Get("Rules_Fouls", "fautes sifflées"));
    if (!rules.kingdom.empty()) add(Texts::Get("Rules_Kingdom", "royaume imposé : {0}", {rules.kingdom}));
    // A fixed level hides the maximum, which would say nothing more.
    if (rules.fixed_level >= 1)
        add(Texts::Get("Rules_FixedLevel", "toutes les cartes au niveau {0}", {rules.fixed_level}));
    else if (rules.max_level >= 1)
        add(Texts::Get("Rules_MaxLevel", "niveau {0} maximum", {rules.max_level}));
    return line;
}

}  // namespace Vorlane
