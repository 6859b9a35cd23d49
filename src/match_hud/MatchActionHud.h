#pragma once
// Both sides' energy for powers, as ten units each in the scoreboard, and the line that praises a useful action. It
// only reads the runner on the same object. All timing is real time.

#include <array>
#include <string>

#include "engine/ui/Ui.h"
#include "match/Powers.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

class MatchActionHud : public Component {
public:
    /// One for each essence that a side can hold.
    static constexpr int Units = PowerEssenceCosts::Capacity / PowerEssenceCosts::PointsPerEssence;

    void Show(const std::string& message);

private:
    struct Unit {
        Ref<Image> charge;
        float amount = 0;         // as shown now
        double eventTime = -100;  // real time at which its last change starts to show
        bool gaining = false, resting = false;
    };
    struct TeamGauge {
        std::array<Unit, Units> units;
        int energy = -1;  // in points; below 0: not read yet
        Color color;
    };

    void OnStarted() override;
    void OnLateFrame() override;

    void BuildFeedback();
    void BuildGauge(Canvas& hud, int slot);
    void SetEnergy(TeamGauge& gauge, int energy);
    void Animate(const TeamGauge& gauge, Unit& unit, float wanted);

    Ref<MatchRunner> runner;
    std::array<TeamGauge, 2> teams;
    Ref<Rect> notice;
    Ref<CanvasGroup> noticeGroup;
    Ref<Label> feedback;
    double until = 0;         // real time at which the line has faded out
    double counteredAt = -1;  // real time at which a power was last countered
};

}  // namespace Vorlane::Match::Runtime
