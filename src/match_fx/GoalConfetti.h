#pragma once
#include "engine/Particles.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// Confetti in the scorers' colours, shot out of the net that they hit. It flutters down over the pitch.
class GoalConfetti : public Component {
private:
    void OnStarted() override;
    void OnFrame() override;
    void Celebrate(int scoringSlot);
    void Burst();

    Ref<MatchRunner> runner;
    Ref<ParticleSystem> paper;
    Vec3 net{0};
    Color kit;
    int burstsLeft = 0;
    float wait = 0;  // real seconds to the next burst
};

}  // namespace Vorlane::Match::Runtime
