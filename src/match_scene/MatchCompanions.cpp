#include "match_scene/MatchCompanions.h"

#include <utility>
#include <vector>

#include "match_fx/ForestSanctuaryEffect.h"
#include "match_fx/GoalConfetti.h"
#include "match_fx/ImpactFeel.h"
#include "match_fx/MatchVisualTuning.h"
#include "match_fx/PowerSpotlight.h"
#include "match_fx/SparksAndGasps.h"
#include "match_fx/TeamDresser.h"
#include "match_fx/TurnHighlight.h"
#include "match_scene/MatchAudioBridge.h"
#include "match_scene/MatchCosmeticsApplier.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"

namespace Vorlane::Match::Runtime {

static std::vector<MatchCompanions::Join> atCreation, atStart;

void MatchCompanions::AtCreation(Join join) {
    atCreation.push_back(std::move(join));
}
void MatchCompanions::AtStart(Join join) {
    atStart.push_back(std::move(join));
}
void MatchCompanions::Clear() {
    atCreation.clear();
    atStart.clear();
}

void MatchCompanions::Created(MatchRunner& runner) {
    for (const Join& join : atCreation) join(runner);
}
void MatchCompanions::Started(MatchRunner& runner) {
    for (const Join& join : atStart) join(runner);
}

// ---- This room's own

static void JoinAtCreation(MatchRunner& runner) {
    SceneObject& match = runner.Object();
    match.GetOrAdd<ImpactFeel>();
    match.GetOrAdd<GoalConfetti>();
    match.GetOrAdd<SparksAndGasps>();
    match.GetOrAdd<PowerSpotlight>();
    match.GetOrAdd<ForestSanctuaryEffect>();
    MatchVisualTuning::Grade();
    match.GetOrAdd<TeamDresser>();
    match.GetOrAdd<TurnHighlight>();
    match.GetOrAdd<MatchAudioBridge>();
    if (Matches::Plan().displays != Displays::None) match.GetOrAdd<MatchCosmeticsApplier>();
}

void AddMatchCompanions() {
    MatchCompanions::AtCreation(JoinAtCreation);
}

}  // namespace Vorlane::Match::Runtime
