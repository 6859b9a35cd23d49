/*
 * Turns the numbers and codes of a tournament into the short texts that players read. The
 * functions keep no state: they take the data, look the wording up by key through Texts::Get and
 * return finished strings. Rules gathers the lines of a match's rules from small helpers, which
 * add a line only when there is something to tell. Times come from one formatter, Duration, which
 * TimeLine fills with the distance to the start or the end. SquadWarning is the one that also
 * looks at the player's cards.
 */
#include "cups/TournamentTexts.h"

#include <algorithm>
#include <cmath>

#include "base/Texts.h"
#include "cards/Kingdoms.h"
#include "cards/SquadRules.h"
#include "match/MatchConfig.h"
#include "online/OnlinePoster.h"
#include "ui/CurrencyText.h"

namespace Vorlane {
namespace {

/// Unknown codes count as legendary, as in older versions of the game.
CollectionRarity RarityOf(const std::string& code) {
    using enum CollectionRarity;
    // An empty code would end up as Legendary too, so callers test for an empty limit before they
    // ask.
    return code == "common" ? Common : code == "rare" ? Rare : code == "epic" ? Epic : Legendary;
}

std::string KingdomName(const std::string& code) {
    // The loop includes SiliconFako and stops there, so a kingdom placed after it in the enum
    // would not be found.
    for (int kingdom = 0; kingdom <= int(Kingdom::SiliconFako); ++kingdom)
        if (Kingdoms::FileId(Kingdom(kingdom)) == code) return Kingdoms::Name(Kingdom(kingdom));
    // A code that matches no kingdom is shown as it is, so the rule still appears.
    return code;
}

// First place has its own ordinal, "1er"; 2 gives "2e". A rank below 1 has no sensible text, so
// Standing writes "-" instead of calling this.
std::string Rank(int rank) {
    return rank == 1 ? Texts::Get("Tournament_First", "1er") : Texts::Get("Tournament_Nth", "{0}e", {rank});
}

std::string EndRule(const TournamentRules& rules) {
    const std::string length = TournamentTexts::Length(rules);
    // "20 coups" reads well alone, whereas a bare duration needs "Match de" in front.
    if (rules.end_condition == "turns" || rules.end_condition == "goals") return length;
    return Texts::Get("Tournament_Rule_Time", "Match de {0}", {length});
}

void AddShotSpeed(const TournamentRules& rules, std::vector<std::string>& lines) {
    constexpr float Normal = Match::MatchPace::StandardShotSpeed;
    // Zero or less means that no speed is given, and a difference of up to 0.5 from the standard
    // is not worth a line. Past this test the ratio is never exactly 1.
    if (rules.shot_speed <= 0 || std::abs(rules.shot_speed - Normal) <= 0.5f) return;
    const float ratio = rules.shot_speed / Normal;
    lines.push_back(ratio > 1 ? Texts::Get("Tournament_Rule_FastShots", "tirs puissants ×{0:0.#}", {ratio})
                              : Texts::Get("Tournament_Rule_SlowShots", "tirs lents ×{0:0.#}", {ratio}));
}

void AddCardLimits(const TournamentRules& rules, std::vector<std::string>& lines) {
    if (!rules.max_rarity.empty())
        lines.push_back(Texts::Get("Tournament_Rule_MaxRarity", "cartes {0} au plus",
                                   {CollectionCatalog::RarityName(RarityOf(rules.max_rarity))}));
    if (!rules.kingdom.empty())
        lines.push_back(Texts::Get("Tournament_Rule_Kingdom", "cartes de {0}", {KingdomName(rules.kingdom)}));
    // A fixed level makes a maximum pointless, so it wins when both are set. Values below 1 mean
    // no limit.
    if (rules.fixed_level >= 1)
        lines.push_back(Texts::Get("Tournament_Rule_FixedLevel", "toutes au niveau {0}", {rules.fixed_level}));
    else if (rules.max_level >= 1)
        lines.push_back(Texts::Get("Tournament_Rule_MaxLevel", "niveau {0} au plus", {rules.max_level}));
}

}  // namespace

std::string TournamentTexts::Duration(int64_t seconds) {
    // Each of these is the whole duration in that unit, so the smaller unit needs a remainder:
    // 100000 s is 1 day and 27 hours, and 27 % 24 gives "1 j 3 h". In the same way 3725 s gives "1
    // h 02 min". Negative input counts as 0.
    const int64_t all = std::max<int64_t>(0, seconds), minutes = all / 60, hours = all / 3600, days = all / 86400;
    if (days > 0) return Texts::Get("Tournament_Days", "{0} j {1} h", {days, hours % 24});
    if (hours > 0) return Texts::Get("Tournament_Hours", "{0} h {1:00} min", {hours, minutes % 60});
    return Texts::Get("Tournament_Minutes", "{0} min {1:00} s", {minutes, all % 60});
}

std::string TournamentTexts::TimeLine(const Tournament& t, int64_t now) {
    // The phase "upcoming" wins even when the start has passed; Duration then shows zero. A start
    // below 1 means that none is set.
    if (t.phase == "upcoming" || (t.start >= 1 && now < t.start))
        return Texts::Get("Tournament_StartsIn", "Commence dans {0}", {Duration(t.start - now)});
    // Must come before the next test, which would take a missing end for one long past.
    if (t.end < 1) return Texts::Get("Tournament_NoEnd", "Sans date de fin");
    if (now >= t.end) return Texts::Get("Tournament_Ended", "Terminé");
    return Texts::Get("Tournament_EndsIn", "Se termine dans {0}", {Duration(t.end - now)});
}

std::string TournamentTexts::PhaseName(const Tournament& t) {
    if (t.phase == "open") return Texts::Get("Tournament_Phase_Open", "EN COURS");
    if (t.phase == "upcoming") return Texts::Get("Tournament_Phase_Upcoming", "À VENIR");
    // Any phase but the two above reads as ended.
    return Texts::Get("Tournament_Phase_Ended", "TERMINÉ");
}

std::string TournamentTexts::FormatName(const Tournament& t) {
    if (t.format == "knockout") return Texts::Get("Tournament_Format_Knockout", "ÉLIMINATION");
    if (t.format == "challenge") return Texts::Get("Tournament_Format_Challenge", "DÉFIS");
    return Texts::Get("Tournament_Format_Leaderboard", "CLASSEMENT");
}

std::vector<std::string> TournamentTexts::Rules(const Tournament& t) {
    const TournamentRules& rules = t.rules;
    std::vector<std::string> lines;
    // The default comes from a fresh TournamentRules, so only a departure from it is listed.
    if (rules.pions > 0 && rules.pions != TournamentRules().pions)
        lines.push_back(Texts::Get("Tournament_Rule_Pions", "{0} contre {0}", {rules.pions}));
    lines.push_back(EndRule(rules));
    // In a match decided by time, EndRule has already given the duration. Otherwise it is an
    // additional limit.
    if (rules.end_condition != "time" && rules.match_duration > 0)
        lines.push_back(
            Texts::Get("Tournament_Rule_Limit", "limite {0}", {OnlinePoster::Minutes(rules.match_duration)}));
    // Halves go to the even neighbour: 12.5 becomes 12 and 13.5 becomes 14.
    lines.push_back(Texts::Get("Tournament_Rule_TurnTime", "tours de {0} s", {RoundHalfEven(rules.turn_duration)}));
    AddShotSpeed(rules, lines);
    if (!rules.goal_eviction) lines.push_back(Texts::Get("Tournament_Rule_NoEviction", "cages non dégagées"));
    if (rules.fouls) lines.push_back(Texts::Get("Tournament_Rule_Fouls", "fautes sifflées"));
    if (rules.halves > 1) lines.push_back(Texts::Get("Tournament_Rule_Halves", "{0} mi-temps", {rules.halves}));
    AddCardLimits(rules, lines);
    if (t.max_matches > 0) lines.push_back(Texts::Get("Tournament_Rule_MaxMatches", "{0} matchs max", {t.max_matches}));
    lines.push_back(Texts::ChoosePlural(Texts::Get("Tournament_Rule_Scoring", "victoire {0} pt(s)", {t.scoring.win})));
    // Extends the scoring line just added, so it must directly follow that push_back.
    if (t.scoring.per_goal > 0)
        lines.back() += Texts::Get("Tournament_Rule_PerGoal", ", +{0} par but", {t.scoring.per_goal});
    return lines;
}

// End conditions other than turns and goals are treated as a duration.
std::string TournamentTexts::Length(const TournamentRules& rules) {
    if (rules.end_condition == "turns") return Texts::Get("Tournament_Rule_Turns", "{0} coups", {rules.max_turns});
    if (rules.end_condition == "goals")
        return Texts::ChoosePlural(Texts::Get("Tournament_Rule_Goals", "Premier à {0} but(s)", {rules.goals_to_win}));
    return OnlinePoster::Minutes(rules.match_duration);
}

bool TournamentTexts::IsFree(const Tournament& t) {
    // A priced type with an amount below 1 is free as well, and then needs no confirmation in the
    // window.
    return t.entry.type.empty() || t.entry.type == "free" || t.entry.amount < 1;
}

bool TournamentTexts::IsCupOver(const Tournament& cup) {
    return cup.stage == "champion" || cup.stage == "eliminated";
}

std::string TournamentTexts::EntryShort(const TournamentEntry& entry) {
    if (entry.type == "pieces") return CurrencyText::Write(Currency::Pieces, entry.amount);
    if (entry.type == "billets") return CurrencyText::Write(Currency::Billets, entry.amount);
    if (entry.type != "item") return Texts::Get("Tournament_FreeShort", "gratuite");
    // An item that the catalogue doesn't know is named by its id.
    const CollectionItem* item = CollectionCatalog::Find(entry.item);
    const std::string name = item ? item->Name() : entry.item;
    // The count appears from two on: "3 × " and the name, but just the name for one.
    return entry.amount >= 2 ? std::to_string(entry.amount) + " × " + name : name;
}

std::string TournamentTexts::Ranks(const RankReward& reward) {
    return reward.from == reward.to ? Rank(reward.from) : Rank(reward.from) + "–" + Rank(reward.to);
}

std::string TournamentTexts::Standing(const Tournament& t) {
    if (!t.joined) return "";
    const std::string played = std::to_string(t.matches);
    // A rank below 1 gives "-". With a limit, 3 matches out of 10 read "3/10"; without one, just
    // "3".
    return Texts::ChoosePlural(Texts::Get("Tournament_Standing", "{0} pt(s)  ·  {1}  ·  {2} match(s)",
                                          {t.points, t.rank < 1 ? "-" : Rank(t.rank),
                                           t.max_matches > 0 ? played + "/" + std::to_string(t.max_matches) : played}));
}

std::string TournamentTexts::SquadWarning(const Tournament& t, const std::vector<std::string>& squad) {
    const TournamentRules& rules = t.rules;
    if (rules.max_rarity.empty() && rules.kingdom.empty()) return "";
    // As many allowed cards are needed as there are pions, but no more than a squad holds. Without
    // a valid number, the whole squad must qualify.
    const int needed = rules.pions >= 1 ? std::min(rules.pions, SquadRules::Size) : SquadRules::Size;
    const int allowed = int(std::ranges::count_if(squad, [&](const std::string& id) {
        const PlayerCard* card = CollectionCatalog::FindPlayer(id);
        // A card has to pass both limits, and an unknown id passes neither. The comparison relies
        // on the rarities rising in the enum from common to legendary.
        return card && (rules.max_rarity.empty() || card->rarity <= RarityOf(rules.max_rarity)) &&
               (rules.kingdom.empty() || Kingdoms::FileId(card->origin) == rules.kingdom);
    }));
    // Two allowed cards where three are needed give the warning with both numbers; three or more
    // give none.
    if (allowed >= needed) return "";
    return Texts::Get("Tournament_SquadWarning",
                      "Seulement {0} de tes cartes ont le droit de jouer ici (il en faut {1}).", {allowed, needed});
}

}  // namespace Vorlane
