#pragma once
#include <string>
#include <vector>

#include "protocol/Tournaments.h"

namespace Vorlane {

/// The texts about a tournament. `now` is the server's time in seconds.
struct TournamentTexts {
    static std::string Duration(int64_t seconds);  // "3 j 4 h"
    static std::string TimeLine(const Tournament& tournament, int64_t now);
    static std::string PhaseName(const Tournament& tournament);
    static std::string FormatName(const Tournament& tournament);

    /// The match rules, a few words each.
    static std::vector<std::string> Rules(const Tournament& tournament);
    static std::string Length(const TournamentRules& rules);  // of a match: "3 min", "20 coups"
    static bool IsFree(const Tournament& tournament);
    static bool IsCupOver(const Tournament& cup);  // until the player starts it again
    /// The entry fee. It contains an icon tag, so the label must have `tags` on.
    static std::string EntryShort(const TournamentEntry& entry);
    static std::string Ranks(const RankReward& reward);  // "2e–3e"
    /// Empty unless the player has joined.
    static std::string Standing(const Tournament& tournament);
    /// A warning when too few cards of the squad are allowed there, otherwise empty.
    static std::string SquadWarning(const Tournament& tournament, const std::vector<std::string>& squad);
};

}  // namespace Vorlane
