#pragma once
// What both sides have saved up for their powers, as ten cells each in the scoreboard, and the line that praises a
// useful action. It only reads the runner beside it. Real time throughout.

#include <array>
#include <string>

#include "engine/ui/Ui.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

class MatchActionHud : public Component {
public:
    static constexpr int Units = 10;

    void Show(const std::string& message);

private:
    struct Unit {
        Ref<Image> charge;
        float amount = 0;        // as shown now
        float eventTime = -100;  // when its last change begins to show
        bool gaining = false, resting = false;
    };
    struct TeamGauge {
        Ref<Rect> root;
        std::array<Unit, Units> units;
        int energy = -1;  // not read yet
        Color color;
    };

    void OnStarted() override;
    void OnLateFrame() override;
    void OnDestroyed() override;

    void BuildFeedback();
    void BuildGauge(Canvas& hud, int slot);
    void Follow(TeamGauge& gauge, int energy);
    void Animate(const TeamGauge& gauge, Unit& unit, float share);

    Ref<MatchRunner> runner;
    std::array<TeamGauge, 2> teams;
    Ref<Rect> notice;
    Ref<CanvasGroup> noticeGroup;
    Ref<Label> feedback;
    float until = 0;         // when the line has faded out
    float counteredAt = -1;  // when a power was last stopped
};

}  // namespace Vorlane::Match::Runtime
