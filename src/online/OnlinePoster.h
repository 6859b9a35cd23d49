#pragma once
#include "match_scene/MatchPlan.h"
#include "protocol/MatchStart.h"
#include "protocol/Tournaments.h"

namespace Vorlane {

/// Who meets whom, as the stage and the curtain show it.
struct OnlinePoster {
    static Match::Runtime::Poster Of(const OnlineStartMessage& start);
    /// The player, before anybody is found: with the squad of every day, or that of a cup.
    static Match::Runtime::Poster::Half Self(const Tournament* cup = nullptr);
    static std::string TitleOf(const OnlineStartMessage& start);
    /// The rules in one line.
    static std::string RulesOf(const OnlineConfig& rules);
    /// A person's own name; else the team's, in the player's language.
    static std::string NameOf(const OnlineStartMessage& start, const OnlinePlayer& player);
    static std::string ClubOf(const OnlineStartMessage& start, const OnlinePlayer& player);
    static std::shared_ptr<Sprite> CrestOf(const OnlineStartMessage& start, const OnlinePlayer& player);
};

}  // namespace Vorlane
