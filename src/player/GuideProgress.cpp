/*
 * Decides which guide lessons are still to be shown and records those that were. Questions go to
 * Current, which is the replay's temporary record while one runs and otherwise the record in the
 * profile. What a replay marks therefore never reaches the save.
 */
#include "player/GuideProgress.h"

#include <algorithm>

#include "backend/BackendSession.h"
#include "backend/GameSave.h"
#include "base/Log.h"
#include "engine/World.h"
#include "player/DataManager.h"
#include "telemetry/GameAnalytics.h"

namespace Vorlane {

GuideProgress::GuideProgress() {
    The<BackendSession>().AccountChanged.Add(this, [this](bool samePlayer) {
        if (!samePlayer) review.reset();
    });
}

/// Null for profiles made by a version without the guide.
TutorialProgress* GuideProgress::Stored() const {
    ProfileData* profile = The<DataManager>().ProfilActu();
    return profile && profile->tutorialAssigned ? &profile->tutorial : nullptr;
}

TutorialProgress* GuideProgress::Current() const {
    // A replay needs an active profile too. Without one, Stored returns null and the guide has
    // nothing to show.
    return review && The<DataManager>().ProfilActu() ? &*review : Stored();
}

bool GuideProgress::Wanted() const {
    const TutorialProgress* progress = Current();
    return progress && !progress->Finished();
}

bool GuideProgress::HasSeen(TutorialLesson lesson) const {
    const TutorialProgress* progress = Current();
    // With no record, lessons count as seen, so players without a guide aren't shown any.
    return !progress || progress->HasSeen(int(lesson));
}

bool GuideProgress::HasUnseenLessons(TutorialChapter chapter) const {
    return !std::ranges::all_of(TutorialLessons::For(chapter),
                                [this](TutorialLesson lesson) { return HasSeen(lesson); });
}

bool GuideProgress::HasUnseenMatchLessons() const {
    const TutorialProgress* stored = Stored();
    return stored && !std::ranges::all_of(TutorialLessons::For(TutorialChapter::Match),
                                          [&](TutorialLesson lesson) { return stored->HasSeen(int(lesson)); });
}

bool GuideProgress::WasShown(TutorialLesson lesson) const {
    const TutorialProgress* stored = Stored();
    // The shift comes before the &: bit number `lesson` of the seen lessons is the answer.
    return stored && TutorialProgress::SeenFor(stored->version, stored->step, stored->lessonsSeen) >> int(lesson) & 1;
}

void GuideProgress::BeginChapter(TutorialChapter chapter) {
    if (chapter == TutorialChapter::Navigation && !Replaying() && !HasSeen(TutorialLesson::Welcome))
        The<GameAnalytics>().Log("tutorial_begin");
}

void GuideProgress::MarkSeen(TutorialLesson lesson) {
    TutorialProgress* progress = Current();
    if (!progress) return;
    progress->MarkSeen(int(lesson));
    if (TutorialLessons::Interactive(lesson)) return;  // waiting for the disk would stop the picture during the gesture
    // This writes to the phone alone; the cloud gets the lesson from a later save, such as the one
    // in EndChapter.
    if (!Replaying() && !The<GameSave>().Write()) LogWarning("[GuideProgress] La leçon n'est pas enregistrée.");
}

void GuideProgress::EndChapter() {
    if (Replaying() || !Wanted()) return;
    // Wanted has just shown that Current isn't null. The save below follows even if lessons
    // remain, so a finished chapter isn't lost.
    Current()->completed = Current()->HasSeenAll();
    if (Current()->completed) The<GameAnalytics>().Log("tutorial_complete");
    The<DataManager>().SaveGame();
}

void GuideProgress::Skip() {
    // The exchange ends a replay and tells whether one was running. In that case the real progress
    // isn't marked as skipped.
    if (std::exchange(review, {}) || !Wanted()) return;
    Current()->skipped = true;
    The<GameAnalytics>().Log("tutorial_skip");
    The<DataManager>().SaveGame();
}

void GuideProgress::Replay() {
    if (!The<DataManager>().ProfilActu()) return;
    review.emplace();
    Replayed();
}

}  // namespace Vorlane
