#pragma once
#include "match_scene/MatchPlan.h"
#include "protocol/MatchStart.h"

namespace Vorlane {

/// Who meets whom, as the stage and the curtain show it.
struct OnlinePoster {
    static Match::Runtime::Poster Of(const OnlineStartMessage& start);
    /// The player, before anybody is found.
    static Match::Runtime::Poster::Half Self();
    static std::string TitleOf(const OnlineStartMessage& start);
    /// The rules in one line.
    static std::string RulesOf(const OnlineConfig& rules);
    static std::string ClubOf(const OnlinePlayer& player);
    static std::shared_ptr<Sprite> CrestOf(const OnlinePlayer& player);
};

}  // namespace Vorlane
