/*
 * Starts the visuals when a power is armed and ends them when a match begins anew. It needs a
 * MatchRunner on its own object, whose events drive it; sequence effects are added to the scene,
 * eruptions below this object.
 */
#include "match_fx/PowerShow.h"

#include "engine/World.h"
#include "match_fx/EruptionEffect.h"
#include "match_fx/PowerSequenceEffect.h"
#include "match_scene/MatchRunner.h"

namespace Vorlane::Match::Runtime {

void PowerShow::OnStarted() {
    auto* runner = Get<MatchRunner>();
    runner->MatchStarting.Add(this, &PowerShow::Clear);
    runner->Simulation().PowerArmed.Add(this, [this, runner](const PowerCommand& command) {
        Object().InScene().Add("Séquence de pouvoir").Add<PowerSequenceEffect>().Build(*runner, command);
        StartEruption(command);
    });
    runner->Powers().Rebuilt.Add(this, [this](const PowerCommand& waiting) {
        // Without this, a second eruption would be added beside the old one. A command for another
        // power starts none.
        CloseEruptions();
        StartEruption(waiting);
    });
}

void PowerShow::StartEruption(const PowerCommand& command) {
    if (command.power == PowerId::Eruption)
        Object().AddChild("Éruption cartoon").Add<EruptionEffect>().Build(*Get<MatchRunner>(), command);
}

void PowerShow::CloseEruptions() {
    for (EruptionEffect* eruption : Object().GetAllInChildren<EruptionEffect>()) eruption->Close();
}

/// A match may be started again while a power is still being shown.
void PowerShow::Clear() {
    // Sequence effects stand in the scene, out of reach of a search among children.
    PowerSequenceEffect::CancelFor(*Get<MatchRunner>());
    CloseEruptions();
}

}  // namespace Vorlane::Match::Runtime
