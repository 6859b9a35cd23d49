#include "match_hud/DrillLead.h"

#include "match_hud/TrainingSession.h"
#include "match_scene/MatchRunner.h"

namespace Vorlane::Match::Runtime {

/// No match rule may end an attempt: only the drill does.
MatchPlan DrillLead::Plan(TrainingDrill drill, std::string shieldCard) {
    return {.rules = {.endCondition = MatchEndCondition::TurnCount,
                      .maxTurns = 10000,
                      .countdownDuration = 0,
                      .foulEnabled = false,
                      .goalEvictionEnabled = false},
            .mode = "training",
            .lead = std::make_shared<DrillLead>(drill, std::move(shieldCard)),
            .displays = Displays::Drill};
}

/// Doesn't start the match itself: TrainingSession starts one for each attempt.
Task<> DrillLead::Prepare(MatchRunner& match) {
    match.trappedBallTurns = 0;
    auto& session = match.Object().Add<TrainingSession>();
    session.first = drill;
    session.shieldCard = shieldCard;
    co_return;
}

}  // namespace Vorlane::Match::Runtime
