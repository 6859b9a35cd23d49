#pragma once
// One goal: tells the runner when the ball is in, finds pieces that stand in the way of the next goal, and lets its net
// ripple after a goal.

#include <vector>

#include "engine/Physics.h"
#include "engine/Renderers.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

class GoalTrigger : public Component {
public:
    static constexpr int CreationOrder = -30;

    int scoringSlot = 0;      // the side that scores here; the other one defends it
    Ref<MatchRunner> runner;  // looked up when missing
    Ref<Collider> volume;     // the space between the posts, behind the line; if empty, the one on the same object

    /// The middle of the goal line.
    Vec3 Line() const;
    bool Touches(const Bounds& piece) const;
    /// How far along x a piece must move to stand `share` of the way from this goal to the centre line.
    Vec3 EvictionOffset(const Bounds& piece, float share) const;

private:
    void OnCreated() override;
    void OnStarted() override;
    void OnFixedStep() override;
    void OnFrame() override;

    void DressNets();
    bool IsNet(const MeshRenderer& renderer) const;
    void WatchScore();
    void UpdateNet(float pulse);

    std::vector<Ref<MeshRenderer>> nets;
    float pulseAge = -1;  // seconds, -1 while the net hangs still
    int observedScore = -1, observedScoringSlot = -1;
};

}  // namespace Vorlane::Match::Runtime
