#pragma once
#include "match/TrainingAttempt.h"
#include "match_scene/MatchPlan.h"

namespace Vorlane::Match::Runtime {

/// The match lead for the drills of the training menu.
class DrillLead : public MatchLead {
public:
    /// The plan without its sides. `shieldCard` is the card whose shield is used in one of the drills; it may be empty.
    static MatchPlan Plan(TrainingDrill drill, std::string shieldCard);

    DrillLead(TrainingDrill drill, std::string shieldCard) : drill(drill), shieldCard(std::move(shieldCard)) {}

    Task<> Prepare(MatchRunner& match) override;

private:
    TrainingDrill drill;
    std::string shieldCard;
};

}  // namespace Vorlane::Match::Runtime
