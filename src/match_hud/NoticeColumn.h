#pragma once
#include <optional>
#include <vector>

#include "engine/ui/Ui.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// Stacks the match's notices under the scoreboard, so that none covers another. They turn translucent while the player
/// holds a piece.
class NoticeColumn : public Component {
public:
    /// Parent for notices; place each with Row(). Hidden notices take no space.
    static NoticeColumn& Here();
    static Place Row(Vec2 size) { return At(Anchor::Top, size); }
    /// For notices that stay for long: while the ball lies under this one, it stands a little aside.
    void KeepOffBall(Rect& notice) { lasting.push_back(notice); }
    /// Distance from the screen's upper edge to the end of the last visible notice.
    float Depth() const { return UnderScoreboard + used; }
    /// The same for notices that extend further than `reach` from the centre; 0 without one.
    float DepthBeyond(float reach) const;

private:
    static constexpr float UnderScoreboard = 118, Gap = 6;

    void OnStarted() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void FindBall();
    Vec2 BesideBall(Vec2 size, float top) const;
    bool Lasts(const Rect& row) const;
    void Insert(SceneObject& notice);

    Ref<MatchRunner> runner;
    Ref<CanvasGroup> group;
    int visible = 0;
    float used = 0;  // height of the visible notices
    std::vector<Ref<const Rect>> lasting;
    std::optional<Vec2> ball;  // from the middle of the column's upper edge, where it last came to rest
};

}  // namespace Vorlane::Match::Runtime
