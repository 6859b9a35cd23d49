#pragma once
// What the next match is to be: written by whoever starts one, then read by the match scene once it has loaded. The
// last launch is kept, so that the end screen can play it again.

#include <functional>
#include <string>
#include <utility>

#include "match/MatchContext.h"

namespace Vorlane {
class Scene;
}

namespace Vorlane::Match::Runtime {

struct MatchLaunch {
    OpponentKind opponent = OpponentKind::Ai;
    int teamIdSlot0 = 0, teamIdSlot1 = 0;
    std::string teamNameSlot0, teamNameSlot1;
    std::string playerNameSlot0, playerNameSlot1;
    bool countsForProfile = false;
    std::string returnScene;  // after the match; empty when the end screen decides
    float returnDelay = 4;    // real seconds
    int localSlot = 0;
    std::string gameMode;  // empty: named after the opponent
    bool serverManaged = false;
};

class MatchLaunchRequest {
public:
    static void Set(MatchLaunch launch);
    /// Copies a waiting request into the context, once.
    static bool TryApply(MatchContext& context);
    /// The last launch waits again; false when there was none.
    static bool Repeat();
    /// Also forgets the last launch.
    static void CancelPending();

    static bool Pending() { return pending; }
    static bool HasLast() { return hasLast; }
    static const MatchLaunch& Last() { return last; }
    /// Where the player goes when the match is left.
    static std::string ReturnSceneOr(std::string otherwise) {
        return hasLast && !last.returnScene.empty() ? last.returnScene : std::move(otherwise);
    }
    static bool CountsForProfile() { return last.countsForProfile; }

    // These only pass through, from one scene to the next.
    static inline int TrainingDrillIndex = 0;
    static inline std::string TrainingShieldCardId;  // the card that lends its shield to a drill, if any
    static inline bool QueueRankedOnReturn = false;
    static bool TakeQueueRanked();

    /// Called with each scene that was launched with a way back, for those scenes that have no other.
    static inline std::function<void(Scene& scene, const MatchLaunch& launch)> PlaceWayBack;

private:
    static void AwaitScene();
    static void PlaceReturn(Scene& scene);

    static inline MatchLaunch last;
    static inline bool pending = false, hasLast = false;
};

}  // namespace Vorlane::Match::Runtime
