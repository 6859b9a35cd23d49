#pragma once
// Sparks where things collide and around powers, the sound of a hit post, and a crowd that gasps when the ball flies
// towards a goal.

#include "engine/Audio.h"
#include "engine/Particles.h"
#include "match/MatchSimulation.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;
struct MatchImpact;

class MatchDynamics : public Component {
public:
    /// Plays the crowd's reaction, unless one was played just before.
    void PlayCrowdReaction();

private:
    struct Spray {
        int count;
        float speed, lifetime;
    };

    void OnStarted() override;
    void OnFrame() override;
    void BuildSparks();
    void EmitSparks(Vec3 point, Color color, Spray spray);

    void HandleImpact(const MatchImpact& impact);
    void CheckPostHit(const MatchImpact& impact);
    void ShowPower(const PowerCommand& command);
    void Celebrate(int scoringSlot);
    void CheckNearMiss(Vec3 ball, Vec3 velocity);
    Vec3 BallPosition() const;

    Ref<MatchRunner> runner;
    Ref<ParticleSystem> sparks;
    std::shared_ptr<AudioClip> post;
    Vec3 ballBefore{0};
    bool nearMissSeen = false;                 // in this shot
    double lastImpact = -10, lastCrowd = -10;  // real seconds
};

}  // namespace Vorlane::Match::Runtime
