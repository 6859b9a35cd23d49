/*
 * Keeps one analytics session for as long as a match is played. Each match start calls Begin on
 * the runner's component, which GetOrAdd reuses if it exists. End may run at any moment and more
 * than once, as resetting an empty pointer does nothing.
 */
#include "match_setup/MatchReports.h"

#include "backend/BackendSession.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "match_scene/MatchCompanions.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"
#include "telemetry/GameAnalytics.h"
#include "telemetry/GameCrashReports.h"
#include "telemetry/MobileServicesRuntime.h"

namespace Vorlane {

using Match::Runtime::MatchCompanions;
using Match::Runtime::Matches;
using Match::Runtime::MatchRunner;

void MatchReports::Install() {
    MatchCompanions::AtStart([](MatchRunner& runner) { runner.Object().GetOrAdd<MatchReports>().Begin(); });
}

void MatchReports::Begin() {
    End();  // a rematch on the same pitch
    The<BackendSession>().AccountChanging.Add(this, &MatchReports::End);
    The<MobileServicesRuntime>().Ending.Add(this, &MatchReports::End);
    // The old session is already gone here thanks to End; the assignment alone would build the new
    // one before destroying the old.
    session = std::make_unique<MatchAnalyticsSession>(
        Get<MatchRunner>()->Simulation(), Matches::Plan().mode,
        [](std::string event, std::vector<EventParameter> parameters) {
            The<GameAnalytics>().Log(std::move(event), std::move(parameters));
        },
        &Time::RealNow);
    The<GameCrashReports>().SetMatchContext(session->Mode(), session->Opponent(), session->Connection());
}

void MatchReports::End() {
    session.reset();
}

}  // namespace Vorlane
