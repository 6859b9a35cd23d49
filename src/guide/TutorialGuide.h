#pragma once
// Leads through the lessons of one screen after another. HomeGuide and MatchGuide know which screen the player sees and
// what a lesson speaks of; GuideProgress knows what they have seen; TutorialOverlay shows it.

#include <span>
#include <vector>

#include "engine/Component.h"
#include "player/TutorialLessons.h"

namespace Vorlane {

class Rect;
class TutorialOverlay;

class TutorialGuide : public Component {
protected:
    /// The screen before the player's eyes; None while something else has their attention.
    virtual TutorialChapter Context() const = 0;
    /// What the lesson speaks of, to be framed together. May be empty.
    virtual std::vector<Rect*> Focus(TutorialLesson lesson) const = 0;
    virtual void Presented(TutorialLesson) {}
    virtual void Hidden() {}
    virtual void OnFrame() override;
    void OnDisabled() override { Rest(); }
    void OnCreated() override;

    bool Teaches(TutorialLesson which) const { return chapter != TutorialChapter::None && Lesson() == which; }
    /// On to the next lesson that the player hasn't seen.
    void Advance();
    /// Without a word about the lesson on the screen.
    void EndChapter();
    /// It comes back by itself while the lesson lasts.
    void Hide();
    TutorialOverlay* Overlay() const { return overlay; }

private:
    TutorialLesson Lesson() const { return Lessons()[index]; }
    std::span<const TutorialLesson> Lessons() const { return TutorialLessons::For(chapter); }
    bool FindUnseen(size_t from);
    void Begin(TutorialChapter next);
    void Present();
    void GoBack();
    void Skip();
    void Rest();

    Ref<TutorialOverlay> overlay;
    TutorialChapter chapter = TutorialChapter::None;
    size_t index = 0;
    float nextCheck = 0;  // real time
    bool shown = false;
};

}  // namespace Vorlane
