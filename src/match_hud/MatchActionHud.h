#pragma once
// What both sides have saved up for their powers, as ten little flames each, and the line that praises a useful action.
// It only reads the runner beside it. Real time throughout.

#include <array>
#include <string>

#include "engine/ui/Ui.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

class MatchActionHud : public Component {
public:
    static constexpr int Units = 10;
    static constexpr float Spacing = 29;

    void Show(const std::string& message);

private:
    struct Unit {
        std::array<Ref<Rect>, 3> layers;  // halo, flame, sparks: each of one picture, for all units together
        Ref<Image> fill, core, glow, ring;
        std::array<Ref<Image>, 2> sparks;
        float amount = 0;        // as shown now
        float eventTime = -100;  // when its last change begins to show
        bool gaining = false;
    };
    struct TeamGauge {
        Ref<Rect> root;
        std::array<Unit, Units> units;
        int energy = -1;  // not read yet
        Color color, coreColor;
    };
    /// How a flame flickers in this frame.
    struct Flicker;

    void OnStarted() override;
    void OnLateFrame() override;
    void OnDestroyed() override;

    void BuildFeedback(Canvas& hud);
    void BuildGauge(Canvas& hud, int slot);
    void BuildUnit(TeamGauge& gauge, int index, const std::array<Ref<Rect>, 3>& layers);

    void Follow(TeamGauge& gauge, int energy);
    void Animate(TeamGauge& gauge, int slot, int index);
    void AnimateFlame(const TeamGauge& gauge, Unit& unit, const Flicker& now);
    void AnimateSparks(const TeamGauge& gauge, Unit& unit, const Flicker& now, float drift);

    Ref<MatchRunner> runner;
    std::array<TeamGauge, 2> teams;
    Ref<Label> feedback;
    float until = 0;  // when the line has faded out
};

}  // namespace Vorlane::Match::Runtime
