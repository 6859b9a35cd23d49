#pragma once
#include "match_scene/MatchPlan.h"
#include "protocol/MatchStart.h"
#include "protocol/Tournaments.h"

namespace Vorlane {

/// The poster with both sides, for the search window and the loading curtain.
struct OnlinePoster {
    static Match::Runtime::Poster Of(const OnlineStartMessage& start);
    /// The player's half while no opponent is found, with the usual squad or a cup's.
    static Match::Runtime::Poster::Half Self(const Tournament* cup = nullptr);
    /// Why the match doesn't count.
    static std::string MetTooOften();
    static std::string TitleOf(const OnlineStartMessage& start);
    static std::string Minutes(float seconds);  // "3 min", "2 min 30"
    /// The rules in one line.
    static std::string RulesOf(const OnlineConfig& rules);
    /// A human player's name, otherwise the team's name in the player's language.
    static std::string NameOf(const OnlineStartMessage& start, const OnlinePlayer& player);
    static std::string ClubOf(const OnlineStartMessage& start, const OnlinePlayer& player);
    static std::shared_ptr<Sprite> CrestOf(const OnlineStartMessage& start, const OnlinePlayer& player);
};

}  // namespace Vorlane
