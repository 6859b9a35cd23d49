#pragma once
#include <array>
#include <vector>

#include "engine/ui/Ui.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// Stacks the match's notices under the scoreboard, so that none covers another. They move off the ball and the pieces
/// of the side to play, and turn translucent while the player holds a piece.
class NoticeColumn : public Component {
public:
    /// Parent for notices; place each with Row(). Hidden notices take no space.
    static NoticeColumn& Here();
    static Place Row(Vec2 size) { return At(Anchor::Top, size); }
    /// Distance from the screen's upper edge to the end of the last visible notice.
    float Depth() const { return UnderScoreboard + used; }
    /// Keeps space for a side's emote bubble: notices that extend further than `reach` from the centre start `down`
    /// lower.
    void ReserveSpace(int slot, float reach, float down);

private:
    static constexpr float UnderScoreboard = 118;

    void OnStarted() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void FindWhatToShow();
    Vec2 ClearPlace(Vec2 size, float top) const;

    Ref<MatchRunner> runner;
    Ref<CanvasGroup> group;
    float used = 0;  // height of the visible notices
    struct Space {
        float reach = 0, down = 0;
    };
    std::array<Space, 2> reserved;
    struct Thing {    // on the pitch, to be kept visible
        Vec2 place;   // from the middle of the column's upper edge
        float space;  // around its centre
        bool IsCovered(Vec2 size, Vec2 notice) const;
    };
    std::vector<Thing> toShow;  // from top to bottom, as they came to rest
};

}  // namespace Vorlane::Match::Runtime
