/*
 * Connects the lessons to the rest of the game: a window that restarts them, conditions for the
 * first-match coach, and a guide added to matches whose plan is marked as explained. RegisterGuide
 * only stores callbacks, which look at the plan and the progress when they are called.
 */
#include "guide/GuideRoom.h"

#include "guide/HomeGuide.h"
#include "guide/MatchGuide.h"
#include "match_hud/FirstMatchCoach.h"
#include "match_scene/MatchCompanions.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"
#include "player/GuideProgress.h"
#include "ui/Window.h"

namespace Vorlane {

using namespace Match::Runtime;

namespace {

/// Has no content: opening it restarts the guide and closes all windows, since the lessons begin at home.
class GuideRestart : public Window {
    Frame GetFrame() const override { return {.form = Form::Screen, .veil = 0, .cross = false}; }
    void Build(Rect&) override { The<GuideProgress>().Replay(); }
    void OnFrame() override { Windows::CloseAll(); }
};

}  // namespace

void RegisterGuide() {
    Windows::Register<GuideRestart>("tutorial");
    FirstMatchCoach::Suppressed = [] { return The<GuideProgress>().WasShown(TutorialLesson::Shoot); };
    FirstMatchCoach::Interrupted = [] {
        return Matches::Plan().explained && The<GuideProgress>().HasUnseenLessons(TutorialChapter::Match);
    };
    MatchCompanions::AtStart([](MatchRunner& runner) {
        // GetOrAdd keeps it to one guide per runner, even if this is called again.
        if (Matches::Plan().explained) runner.Object().GetOrAdd<MatchGuide>();
    });
}

void AddHomeGuide(Scene& home) {
    home.Add("Guide des nouveaux joueurs").Add<HomeGuide>();
}

}  // namespace Vorlane
