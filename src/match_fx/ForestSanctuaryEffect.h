#pragma once
// The looks of the two powers that cover the whole pitch, stone field and forest sanctuary: floor and borders change
// with the newest of them. Pieces that a sanctuary protects stand in living roots and a green ring; when the shield has
// stopped the ball, another ring bursts.

#include <array>

#include "match_fx/PitchTransformation.h"
#include "match_scene/looks/PowerMark.h"
#include "match_scene/looks/PowerVines.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;
class PionView;

class ForestSanctuaryEffect : public Component {
private:
    struct Shield {
        PowerVines vines;
        PowerMark ring;
        Ref<PionView> pion;
        float leaving = -1;  // seconds since it let go
    };
    struct Burst {
        PowerMark ring;
        float age = -1;  // seconds, -1 for none
    };

    void OnStarted() override;
    void OnLateFrame() override;

    PowerDomainScenery::Style NewestDomain() const;
    PionView* Protected(int slot) const;
    void SetProtected(Shield& shield, PionView* pion);
    void AnimateShield(Shield& shield);
    void Release(Shield& shield);
    void StartBurst(int slot, Vec3 point);
    void AnimateBurst(Burst& burst);

    Ref<MatchRunner> runner;
    PitchTransformation floor;
    PowerDomainScenery scenery;
    std::array<Shield, 2> shields;
    std::array<Burst, 2> bursts;
    bool built = false;
};

}  // namespace Vorlane::Match::Runtime
