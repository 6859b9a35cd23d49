#pragma once
#include <string>
#include <vector>

#include "protocol/Tournaments.h"

namespace Vorlane {

/// A tournament in words. `now` is the server's clock.
struct TournamentTexts {
    static std::string Duration(int64_t seconds);  // "3 j 4 h"
    static std::string TimeLine(const Tournament& tournament, int64_t now);
    static std::string PhaseName(const Tournament& tournament);
    static std::string FormatName(const Tournament& tournament);

    /// What its matches are played by, a few words each.
    static std::vector<std::string> Rules(const Tournament& tournament);
    static std::string Minutes(float seconds);
    static bool IsFree(const Tournament& tournament);
    /// What joining costs, with a picture for money: for labels with tags.
    static std::string EntryShort(const TournamentEntry& entry);
    static std::string Ranks(const RankReward& reward);  // "2e–3e"
    /// Empty unless the player has joined.
    static std::string Standing(const Tournament& tournament);
    /// Empty unless too few of these cards may play there.
    static std::string SquadWarning(const Tournament& tournament, const std::vector<std::string>& squad);
};

}  // namespace Vorlane
