/*
 * Hooks the displays into the match life cycle: it registers the menu windows by name and hands
 * over two callbacks, one for a match's creation and one for its start. Both look at the current
 * plan, so a drill gets a smaller set.
 */
#include "match_hud/MatchDisplays.h"

#include "match_hud/ActionMarks.h"
#include "match_hud/EmoteHud.h"
#include "match_hud/FirstMatchCoach.h"
#include "match_hud/FoulBanner.h"
#include "match_hud/MatchActionHud.h"
#include "match_hud/MatchFinale.h"
#include "match_hud/MatchMenu.h"
#include "match_hud/MatchReturnToMenu.h"
#include "match_hud/OpponentPowerAnnouncement.h"
#include "match_hud/PowerHud.h"
#include "match_hud/TurnHud.h"
#include "match_scene/AiEmoteReactions.h"
#include "match_scene/MatchCompanions.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"
#include "ui/EmotePacks.h"

namespace Vorlane::Match::Runtime {

static void JoinAtCreation(MatchRunner& runner) {
    SceneObject& match = runner.Object();
    // GetOrAdd keeps a component that is already there, so no second one appears on the same
    // object.
    match.GetOrAdd<ActionMarks>();
    match.GetOrAdd<MatchFinale>();
    if (Matches::Plan().displays == Displays::All) match.GetOrAdd<AiEmoteReactions>().catalog = EmotePacks::Catalog();
    match.GetOrAdd<MatchReturnToMenu>();
}

static void JoinAtStart(MatchRunner& runner) {
    FoulBanner::Ensure(runner);
    TurnHud::Ensure(runner);
    PowerHud::Ensure(runner);
    OpponentPowerAnnouncement::Ensure(runner);
    runner.Object().GetOrAdd<MatchActionHud>();
    // Everything below is left out of a drill, so displays that a drill needs must be added above
    // this line.
    if (Matches::Plan().displays == Displays::Drill) return;
    MatchMenu::Ensure(runner);
    EmoteHud::Ensure(runner);
    FirstMatchCoach::Ensure(runner);
}

void AddMatchDisplays() {
    Windows::Register<MatchMenuWindow>(MatchMenu::WindowName);
    Windows::Register<ForfeitWindow>(MatchMenu::ForfeitName);
    MatchCompanions::AtCreation(JoinAtCreation);
    MatchCompanions::AtStart(JoinAtStart);
}

}  // namespace Vorlane::Match::Runtime
