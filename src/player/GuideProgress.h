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
    /// Whether the guide still has to teach them how a match goes.
    bool MatchAhead() const;
    /// Made by a game that had the guide; whoever came before learns by the hint of the first match.
    bool Assigned() const;

    void BeginChapter(TutorialChapter chapter);
    /// On the disk before it returns. A disk that refuses holds nobody in a lesson.
    void MarkSeen(TutorialLesson lesson);
    /// To the cloud, too.
    void EndChapter();
    void Skip();
    /// All of it once more, as the player opens the screens. Nothing of that is kept.
    void Replay();
    bool Replaying() const { return review.has_value(); }

private:
    TutorialProgress* Current() const;

    mutable std::optional<TutorialProgress> review;
};

}  // namespace Vorlane
