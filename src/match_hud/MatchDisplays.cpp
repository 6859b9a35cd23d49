#include "match_hud/MatchDisplays.h"

#include "match_hud/FoulBanner.h"
#include "match_hud/MatchActionHud.h"
#include "match_hud/MatchReturnToMenu.h"
#include "match_hud/TrainingSession.h"
#include "match_hud/TurnHud.h"
#include "match_scene/MatchCompanions.h"
#include "match_scene/MatchLaunchRequest.h"
#include "match_scene/MatchRunner.h"

namespace Vorlane::Match::Runtime {

static void JoinAtCreation(MatchRunner& runner) {
    if (runner.IsTraining()) runner.Object().GetOrAdd<TrainingSession>();
}

static void JoinAtStart(MatchRunner& runner) {
    FoulBanner::Ensure(runner);
    TurnHud::Ensure(runner);
    runner.Object().GetOrAdd<MatchActionHud>();
}

static void PlaceWayBack(Scene& scene, const MatchLaunch& launch) {
    auto& way = scene.Add("RetourMenuApresMatch").Add<MatchReturnToMenu>();
    way.scene = launch.returnScene;
    way.delay = launch.returnDelay;
}

void AddMatchDisplays() {
    MatchLaunchRequest::PlaceWayBack = PlaceWayBack;
    MatchCompanions::AtCreation(JoinAtCreation);
    MatchCompanions::AtStart(JoinAtStart);
}

}  // namespace Vorlane::Match::Runtime
