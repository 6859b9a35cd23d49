#include "match_hud/MatchReturnToMenu.h"

#include <utility>

#include "match_hud/MatchEndScreen.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"

namespace Vorlane::Match::Runtime {

void MatchReturnToMenu::OnStarted() {
    auto* runner = Scenes::FindFirst<MatchRunner>();
    if (!runner || Scenes::FindFirst<MatchEndScreen>(Include::Inactive)) return SetEnabled(false);
    runner->Simulation().MatchEnded.Add(this, &MatchReturnToMenu::MatchEnds);
}

void MatchReturnToMenu::MatchEnds() {
    if (!std::exchange(leaving, true)) Leave();
}

Routine MatchReturnToMenu::Leave() {
    co_await RealSeconds(Delay);
    Matches::Leave();
}

}  // namespace Vorlane::Match::Runtime
