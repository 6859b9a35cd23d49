/*
 * Waits in real time after the simulation's MatchEnded event, then leaves through
 * Matches::Leave().
 */
#include "match_hud/MatchReturnToMenu.h"

#include <utility>

#include "match_hud/MatchEndScreen.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"

namespace Vorlane::Match::Runtime {

void MatchReturnToMenu::OnStarted() {
    if (Scenes::FindFirst<MatchEndScreen>(Include::Inactive)) return SetEnabled(false);
    Get<MatchRunner>()->Simulation().MatchEnded.Add(this, &MatchReturnToMenu::HandleEnd);
}

void MatchReturnToMenu::HandleEnd() {
    // The flag is set before the wait, so a repeated event can't start a second one.
    if (!std::exchange(leaving, true)) Leave();
}

Routine MatchReturnToMenu::Leave() {
    co_await RealSeconds(Delay);
    Matches::Leave();
}

}  // namespace Vorlane::Match::Runtime
