#pragma once
#include <optional>

#include "base/Event.h"
#include "engine/Ref.h"
#include "player/TutorialLessons.h"
#include "save/Profile.h"

namespace Vorlane {

/// Progress in the guide: `The<GuideProgress>()`. It is part of the profile, so it applies to every phone. The guide's
/// screens are in src/guide.
class GuideProgress : public Tracked {
public:
    GuideProgress();

    /// A new player hasn't finished or skipped the guide, or the player replays it.
    bool Wanted() const;
    bool HasSeen(TutorialLesson lesson) const;
    /// The chapter has unseen lessons.
    bool HasUnseenLessons(TutorialChapter chapter) const;
    /// A match lesson is still unseen; a replay doesn't count.
    bool HasUnseenMatchLessons() const;
    /// The lesson was really shown, on any phone; skipping the guide doesn't count.
    bool WasShown(TutorialLesson lesson) const;

    bool explaining = false;  // a lesson is open or about to open: windows that open by themselves wait

    void BeginChapter(TutorialChapter chapter);
    /// Written to disk before it returns, but a gesture on the pitch only with the next save. A failed write is only
    /// logged.
    void MarkSeen(TutorialLesson lesson);
    /// Also saves to the cloud.
    void EndChapter();
    void Skip();
    /// Shows every lesson again as the player opens the screens. A replay isn't saved.
    void Replay();
    Event<> Replayed;
    bool Replaying() const { return review.has_value(); }

private:
    TutorialProgress* Stored() const;
    TutorialProgress* Current() const;

    mutable std::optional<TutorialProgress> review;
};

}  // namespace Vorlane
