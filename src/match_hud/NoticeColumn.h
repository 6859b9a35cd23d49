#pragma once
#include <array>

#include "engine/ui/Ui.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// The match's notices, one below another right under the scoreboard: none hides another, and together they hide as
/// little of the pitch as can be. Who holds a piece sees through them.
class NoticeColumn : public Component {
public:
    /// Build notices into it, `Row`s high. They keep their sizes, and those that are unseen take no room.
    static NoticeColumn& Here();
    static Place Row(Vec2 size) { return At(Anchor::Top, size); }
    /// From the screen's upper edge down to below the last notice that is seen.
    float Depth() const { return UnderScoreboard + used; }
    /// Notices that reach further than `reach` from the middle begin `down` lower, for what a player says there.
    void MakeRoom(int slot, float reach, float down);

private:
    static constexpr float UnderScoreboard = 118;

    void OnStarted() override;
    void OnFrame() override;
    void OnLateFrame() override;

    Ref<MatchRunner> runner;
    Ref<CanvasGroup> group;
    float used = 0;  // by what is seen
    struct Room {
        float reach = 0, down = 0;
    };
    std::array<Room, 2> taken;
};

}  // namespace Vorlane::Match::Runtime
