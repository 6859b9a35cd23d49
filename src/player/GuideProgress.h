#pragma once
#include <optional>

#include "base/Event.h"
#include "engine/Ref.h"
#include "player/TutorialLessons.h"
#include "save/Profile.h"

namespace Vorlane {

/// How far the player has come with the guide: `The<GuideProgress>()`. What was seen stays seen, on every phone. The
/// guide's screens are in src/guide.
class GuideProgress : public Tracked {
public:
    GuideProgress();

    /// The signed-in player is new and hasn't left the guide, or wants to see it again.
    bool Wanted() const;
    bool HasSeen(TutorialLesson lesson) const;
    /// Something of the chapter is still to come.
    bool Teaches(TutorialChapter chapter) const;
    /// Whether the guide still has to teach them how a match goes.
    bool MatchAhead() const;
    /// The lesson was on some phone's screen; to skip the guide isn't enough.
    bool Taught(TutorialLesson lesson) const;

    bool explaining = false;  // a lesson is open, or the next one about to be: what nobody asked for waits

    void BeginChapter(TutorialChapter chapter);
    /// On the disk before it returns. A disk that refuses holds nobody in a lesson.
    void MarkSeen(TutorialLesson lesson);
    /// To the cloud, too.
    void EndChapter();
    void Skip();
    /// All of it once more, as the player opens the screens. Nothing of that is kept.
    void Replay();
    Event<> Replayed;
    bool Replaying() const { return review.has_value(); }

private:
    const TutorialProgress* Stored() const;
    TutorialProgress* Current() const;

    mutable std::optional<TutorialProgress> review;
};

}  // namespace Vorlane
