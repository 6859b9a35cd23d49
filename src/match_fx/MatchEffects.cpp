#include "match_fx/MatchEffects.h"

#include "engine/Shader.h"
#include "match_fx/ForestSanctuaryEffect.h"
#include "match_fx/GoalConfetti.h"
#include "match_fx/MatchAudioBridge.h"
#include "match_fx/MatchCosmeticsApplier.h"
#include "match_fx/MatchDynamics.h"
#include "match_fx/MatchFeedback.h"
#include "match_fx/MatchVisualTuning.h"
#include "match_fx/PowerShow.h"
#include "match_fx/PowerSpotlight.h"
#include "match_fx/TeamDresser.h"
#include "match_fx/TurnHighlight.h"
#include "match_scene/MatchCompanions.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"

namespace Vorlane::Match::Runtime {

/// Compiling a shader stops the picture for a moment. Do it behind the loading screen for those that are first needed
/// during play: for the dust of a hit, the shaken picture, and the floors of the stone field and the sanctuary.
static void CompileShaders() {
    FindShader("Volume")->program.Use();
    CopyProgram().Use();
    PaintProgram().Use();
    StoneFilter().Use();
    ForestFilter().Use();
}

static void JoinAtCreation(MatchRunner& runner) {
    CompileShaders();
    SceneObject& match = runner.Object();
    match.GetOrAdd<MatchFeedback>();
    match.GetOrAdd<GoalConfetti>();
    match.GetOrAdd<MatchDynamics>();
    match.GetOrAdd<PowerShow>();
    match.GetOrAdd<PowerSpotlight>();
    match.GetOrAdd<ForestSanctuaryEffect>();
    MatchVisualTuning::Grade();
    match.GetOrAdd<TeamDresser>();
    match.GetOrAdd<TurnHighlight>();
    match.GetOrAdd<MatchAudioBridge>();
    if (Matches::Plan().displays != Displays::None) match.GetOrAdd<MatchCosmeticsApplier>();
}

void AddMatchEffects() {
    MatchCompanions::AtCreation(JoinAtCreation);
}

}  // namespace Vorlane::Match::Runtime
