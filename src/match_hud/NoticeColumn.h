#pragma once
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

private:
    void OnStarted() override;
    void OnFrame() override;
    void OnLateFrame() override;

    Ref<MatchRunner> runner;
    Ref<CanvasGroup> group;
};

}  // namespace Vorlane::Match::Runtime
