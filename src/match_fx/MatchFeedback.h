#pragma once
// Makes hard hits felt: shock rings on the ground, a shaking picture, and a very short stop of time after a strong hit
// on the ball.

#include "engine/Renderers.h"
#include "engine/Time.h"
#include "match_fx/ImpactBurst.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;
struct MatchImpact;

class MatchFeedback : public Component {
public:
    // --- a scene may set these; strengths run from 0 to 1 ---
    Ref<MatchRunner> runner;  // looked up when missing
    Ref<Camera> shakeCamera;  // the main one when missing

    float goalShakeStrength = 1, goalShakeDuration = 0.5f;  // seconds, as all times here
    int goalBurstCount = 3;
    float goalBurstInterval = 0.2f;

    bool ballContactsOnly = true;  // for shakes and stops; rings also show others
    float effectThreshold = 0.8f;  // weaker contacts neither shake nor stop
    float shakeAmplitude = 0.18f;  // units
    float shakeDuration = 0.22f;
    float hitStopThreshold = 0.7f, hitStopMax = 0.12f;

    float burstThreshold = 0.45f;
    float pionBurstScale = 0.55f;  // of rings without the ball
    std::shared_ptr<Material> burstMaterial;
    Color burstColor{1, 0.96f, 0.85f, 0.9f};
    float burstRadius = 2.4f, burstWidth = 0.18f, burstDuration = 0.5f;
    int burstCount = 8;

private:
    struct Hit {
        float strength = -1;  // none
        Vec3 point{0};
        bool ball = false;
    };
    struct Shake {
        float strength = 0, duration = 0, left = 0;
    };
    struct GoalRings {
        Vec3 point{0};
        int left = 0;
        float wait = 0;
    };

    void OnCreated() override;
    void OnStarted() override;
    void OnLateFrame() override;

    void HandleImpact(const MatchImpact& impact);
    void HandleGoal();
    void ShowHits();
    void ArmShake(float strength, float seconds);
    void ArmHitStop(float strength);
    void AdvanceHitStop();
    void AdvanceGoalRings();
    void AdvanceShake();
    void ShiftPicture(Vec3 offset, float reach);
    void ReleaseTime();

    Hit strongest;  // of this frame
    float strongestOnBall = -1;
    ImpactBurst burst;
    Shake shake;
    GoalRings goalRings;
    TimeScale::Holder stoppedTime;
    float hitStopLeft = 0;
};

}  // namespace Vorlane::Match::Runtime
