#pragma once
// The ball in a shell of rock. Once its caster has struck it, the ball pushes every piece aside and keeps its course.
// It breaks on stone walls, prison rocks and pieces bound by roots, and when a power stops the ball. BallView owns this
// object and calls it from its physics steps and contacts.

#include <vector>

#include "engine/Physics.h"
#include "match/AiBoard.h"
#include "match/Powers.h"
#include "match/ShotCommand.h"

namespace Vorlane::Match::Runtime {

class BallView;
class GoalTrigger;
class MatchRunner;
class PionView;

class RockSphereEffect {
public:
    explicit RockSphereEffect(BallView& ball) : ball(ball) {}

    Ref<MatchRunner> runner;
    int caster = -1;      // -1 while not armed
    int turn = -1;        // in which the caster's shot wraps the ball
    Vec3 incoming{0};     // the velocity that the ball keeps, whatever it meets
    bool broken = false;  // until BallView::TakeRockSphereBreak reads it

    bool Active() const { return active; }
    /// Call it before the shot. True if this is the caster's shot and aims into the goal; the ball is then steered a
    /// little towards it.
    bool PrepareAim(const ShotCommand& shot);
    /// Activates the sphere if this contact is the caster's shot.
    void Strike(PionView& pion);
    /// Whether the sphere would push this piece aside and keep its course.
    bool RollsOver(const Collider& other, const PionView& pion) const;
    /// Breaks the sphere or pushes the piece aside. True only if the ball keeps its course; `pion` is null for scenery.
    bool HandleContact(const Contact& contact, PionView* pion);
    void Step();
    void Animate();
    /// Shows what the other phone played.
    void Replay(bool shown, MatchRunner* match);
    void Clear();
    void Dispose();

private:
    struct IgnoredPair {
        Ref<Collider> ball, pion;
    };

    bool InItsTurn() const;
    GoalTrigger* AttackedGoal(int slot) const;
    bool IsCounter(const Collider& other, const PionView* pion) const;
    void Break();
    void Deflect(PionView& pion, Vec3 point);
    Vec3 WayAside(const PionView& pion, Vec3 way) const;
    void IgnoreContact(PionView& pion);
    void RestoreContacts(bool all);

    void SetActive(bool on);
    void Wrap(bool on);
    bool Waits() const;
    void BuildShell();
    void AddPlates(float radius);

    BallView& ball;  // which owns this
    bool active = false;
    bool wrapped = false;  // the shell is shown
    bool goalAim = false;
    std::vector<Ref<PionView>> deflected;  // each is pushed once
    std::vector<IgnoredPair> ignored;

    Ref<SceneObject> shell;
    float age = 0;
    float exitAge = -1;  // seconds, -1 while it isn't leaving
};

}  // namespace Vorlane::Match::Runtime
