#pragma once
#include "engine/Time.h"
#include "guide/GestureHand.h"
#include "guide/TutorialGuide.h"

namespace Vorlane {

namespace Match::Runtime {
class MatchRunner;
}

/// Lessons during the player's own turns. A text to read pauses the match; a gesture to try doesn't.
class MatchGuide : public TutorialGuide {
private:
    void OnStarted() override;
    void SubscribeToMatch();
    void OnFrame() override;
    void OnFocus(bool focused) override;
    TutorialChapter Context() const override;
    std::vector<Rect*> Focus(TutorialLesson lesson) const override;
    void OnLessonShown(TutorialLesson lesson) override;
    void OnLessonHidden() override;

    Ref<Match::Runtime::MatchRunner> runner;
    Ref<GestureHand> hand;
    TimeScale::Holder pause;
    int side = 0;  // the slot whose turn it is
};

}  // namespace Vorlane
