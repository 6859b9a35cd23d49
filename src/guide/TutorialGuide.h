#pragma once
// Runs the lessons of the current screen. Subclasses (HomeGuide, MatchGuide) say which screen that is and what to
// highlight; GuideProgress stores the lessons seen; TutorialOverlay displays them.

#include <span>
#include <vector>

#include "engine/Component.h"
#include "player/TutorialLessons.h"

namespace Vorlane {

class Rect;
class TutorialOverlay;

class TutorialGuide : public Component {
protected:
    /// The screen that the player sees; None while a lesson would disturb.
    virtual TutorialChapter Context() const = 0;
    /// The interface parts to highlight together. May be empty.
    virtual std::vector<Rect*> Focus(TutorialLesson lesson) const = 0;
    virtual void OnLessonShown(TutorialLesson) {}
    virtual void OnLessonHidden() {}
    virtual void OnFrame() override;
    void OnDisabled() override { StopExplaining(); }
    void OnCreated() override;

    bool IsCurrent(TutorialLesson which) const { return chapter != TutorialChapter::None && Lesson() == which; }
    /// Marks this lesson as seen and goes on to the next unseen one.
    void Advance();
    /// Ends the chapter without marking the current lesson as seen.
    void EndChapter();
    /// Hides the overlay for now: the next frame shows it again while the lesson still applies.
    void Hide();
    TutorialOverlay* Overlay() const { return overlay; }

private:
    TutorialLesson Lesson() const { return Lessons()[index]; }
    std::span<const TutorialLesson> Lessons() const { return TutorialLessons::For(chapter); }
    bool FindUnseen(size_t from);
    void Begin(TutorialChapter next);
    void ShowLesson();
    void GoBack();
    void Skip();
    void StopExplaining();

    Ref<TutorialOverlay> overlay;
    TutorialChapter chapter = TutorialChapter::None;
    size_t index = 0;
    double nextCheck = 0;  // real time
    bool shown = false;
};

}  // namespace Vorlane
