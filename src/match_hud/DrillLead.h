#pragma once
#include "match/TrainingAttempt.h"
#include "match_scene/MatchPlan.h"

namespace Vorlane::Match::Runtime {

/// Leads a drill of the training ground.
class DrillLead : public MatchLead {
public:
    /// All but the sides. `shieldCard` is the card that lends its shield to a drill; empty: none has one.
    static MatchPlan Plan(TrainingDrill drill, std::string shieldCard);

    DrillLead(TrainingDrill drill, std::string shieldCard) : drill(drill), shieldCard(std::move(shieldCard)) {}

    Task<> Prepare(MatchRunner& match) override;

private:
    TrainingDrill drill;
    std::string shieldCard;
};

}  // namespace Vorlane::Match::Runtime
