/*
 * Decides in each frame whether a lesson may be displayed, and moves through the unseen lessons of
 * one chapter at a time. OnFrame compares the screen reported by Context() with `chapter`, starts
 * a chapter through Begin() and displays the lesson at `index` through ShowLesson(). The overlay's
 * buttons come back as Advance, GoBack and Skip, which change `index`, `chapter` or the stored
 * progress.
 */
#include "guide/TutorialGuide.h"

#include "base/Texts.h"
#include "engine/Time.h"
#include "guide/TutorialOverlay.h"
#include "match_scene/LoadingCurtain.h"
#include "player/GuideProgress.h"

namespace Vorlane {

void TutorialGuide::OnCreated() {
    // Replaying starts at the first lesson.
    The<GuideProgress>().Replayed.Add(this, [this] { chapter = TutorialChapter::None; });
}

void TutorialGuide::OnFrame() {
    constexpr float patience = 0.35f;  // seconds: let a new screen appear before explaining it
    const bool free = The<GuideProgress>().Wanted() && !Match::Runtime::LoadingCurtain::IsVisible();
    const TutorialChapter seen = free ? Context() : TutorialChapter::None;
    // `chapter` and `index` stay as they are, so the same lesson returns without a wait when its
    // screen does.
    if (seen == TutorialChapter::None) {
        StopExplaining();
        nextCheck = Time::RealNow() + patience;
        return;
    }
    if (seen != chapter) {
        StopExplaining();
        chapter = TutorialChapter::None;
        if (Time::RealNow() < nextCheck) return;
        // A chapter without unseen lessons leaves `chapter` at None, so Begin() is tried again,
        // but at most once per 0.35 s.
        nextCheck = Time::RealNow() + patience;
        Begin(seen);
    }
    if (chapter != TutorialChapter::None && (!shown || overlay->FrameLost())) ShowLesson();
}

void TutorialGuide::Begin(TutorialChapter next) {
    // Set first, because FindUnseen() reads the lessons of `chapter`.
    chapter = next;
    if (FindUnseen(0))
        The<GuideProgress>().BeginChapter(chapter);
    else
        chapter = TutorialChapter::None;
}

bool TutorialGuide::FindUnseen(size_t from) {
    for (size_t i = from; i < Lessons().size(); ++i)
        if (!The<GuideProgress>().HasSeen(Lessons()[i])) {
            index = i;
            return true;
        }
    return false;
}

void TutorialGuide::ShowLesson() {
    if (!overlay) {
        overlay = TutorialOverlay::Create();
        overlay->Next.Add(this, &TutorialGuide::Advance);
        overlay->Previous.Add(this, &TutorialGuide::GoBack);
        overlay->Skipped.Add(this, &TutorialGuide::Skip);
        Texts::LanguageChanged().Add(this, [this] {
            if (shown) ShowLesson();
        });
    }
    shown = The<GuideProgress>().explaining = true;
    overlay->Show({.lesson = Lesson(),
                   .chapter = chapter,
                   .step = int(index) + 1,
                   .count = int(Lessons().size()),
                   .focus = Focus(Lesson())});
    // May run again without OnLessonHidden() in between, after GoBack() or a lost frame, so
    // overrides must bear repetition.
    OnLessonShown(Lesson());
}

void TutorialGuide::Hide() {
    // Keeps OnLessonHidden() to one call per hiding, however often Hide() is called.
    if (!std::exchange(shown, false)) return;
    if (overlay) overlay->Hide();
    OnLessonHidden();
}

void TutorialGuide::StopExplaining() {
    Hide();
    The<GuideProgress>().explaining = false;
}

void TutorialGuide::Advance() {
    if (chapter == TutorialChapter::None) return;
    The<GuideProgress>().MarkSeen(Lesson());
    Hide();
    // After going back from 3 to 1, this jumps to 3 again if 2 has been seen.
    if (!FindUnseen(index + 1)) EndChapter();  // otherwise OnFrame shows the next lesson
}

void TutorialGuide::EndChapter() {
    StopExplaining();
    chapter = TutorialChapter::None;
    The<GuideProgress>().EndChapter();
}

void TutorialGuide::GoBack() {
    if (index == 0) return;
    --index;
    ShowLesson();
}

void TutorialGuide::Skip() {
    StopExplaining();
    chapter = TutorialChapter::None;
    The<GuideProgress>().Skip();
}

}  // namespace Vorlane
