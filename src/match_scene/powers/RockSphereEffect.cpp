/*
 * Lets the ball plough through pieces by putting its own velocity back after each contact. Others
 * arm it by setting caster, turn and runner; PrepareAim then looks at the shot, and Strike
 * activates the sphere on the caster's contact. While it is active, Step notes the velocity in
 * `incoming` and HandleContact restores it, ignoring the piece's colliders until the ball is past.
 * Clear disarms it and gives the contacts back, whichever way it ends. The shell is only a
 * picture, which Animate shows or hides to match.
 */
#include "match_scene/powers/RockSphereEffect.h"

#include <algorithm>
#include <cmath>

#include "engine/Renderers.h"
#include "engine/Time.h"
#include "match/GoalShotAssist.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/GoalTrigger.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchQueries.h"
#include "match_scene/looks/CartoonEffects.h"
#include "match_scene/powers/RockPrisonEffect.h"
#include "match_scene/powers/StoneFieldEffect.h"

namespace Vorlane::Match::Runtime {

bool RockSphereEffect::InItsTurn() const {
    return runner && runner->State().turnIndex == turn && runner->State().phase == MatchPhase::Resolving;
}

// ---- The caster's shot

GoalTrigger* RockSphereEffect::AttackedGoal(int slot) const {
    // Null without a match or an arena. PrepareAim then reports no aim, and Strike leaves the
    // velocity uncorrected.
    return runner && runner->arena ? runner->arena->GoalOf(slot) : nullptr;
}

bool RockSphereEffect::PrepareAim(const ShotCommand& shot) {
    // Reset before the early returns, so that the aim of an earlier shot can't steer this one.
    goalAim = false;
    if (active || shot.pionId != caster || shot.turnIndex != turn) return false;
    const GoalTrigger* goal = AttackedGoal(shot.playerSlot);
    if (!goal) return false;
    goalAim = GoalShotAssist::AimedAtGoal(OnPlane(ball.Object().Position()), {shot.dirX, shot.dirZ},
                                          OnPlane(goal->Line()), Pitch::GoalHalfWidth, ball.Radius());
    return goalAim;
}

void RockSphereEffect::Strike(PionView& pion) {
    if (active || pion.pionId != caster || !InItsTurn() || runner->Shot().Shooter() != caster) return;
    RigidBody* body = ball.Body();
    if (!body || body->Kinematic()) return;
    const float slowest = ball.EffectiveStopSpeed();
    // Both the piece before the contact and the ball after it must be faster than the stop speed;
    // a mere touch leaves the sphere armed.
    if (Length(pion.VelocityBeforeContact()) <= slowest || Length(body->Velocity()) <= slowest) return;
    // A caster bound by roots loses the sphere instead of starting it.
    if (runner->State().IsBound(caster)) return Clear();

    incoming = ClampLength(body->Velocity(), ball.EffectiveMaxSpeed());
    if (const GoalTrigger* goal = goalAim ? AttackedGoal(pion.ownerSlot) : nullptr) {
        const AiPoint aimed =
            GoalShotAssist::CorrectVelocity(OnPlane(ball.Object().Position()), OnPlane(incoming), OnPlane(goal->Line()),
                                            Pitch::GoalHalfWidth, ball.Radius());
        // Only the course over the pitch is corrected; the vertical speed stays.
        incoming = {aimed.x, incoming.y, aimed.z};
    }
    body->SetVelocity(incoming);
    SetActive(true);
    // The ball starts out touching its caster, and a second contact would only slow it.
    IgnoreContact(pion);
}

// ---- On its way

bool RockSphereEffect::IsCounter(const Collider& other, const PionView* pion) const {
    // The stone's colliders sit on children of the effects, so the search goes up through the
    // parents.
    return other.Object().GetInParents<StoneFieldEffect>() || other.Object().GetInParents<RockPrisonEffect>() ||
           (pion && runner && runner->State().IsBound(pion->pionId));
}

bool RockSphereEffect::RollsOver(const Collider& other, const PionView& pion) const {
    return active && ball.Body() && !ball.Body()->Kinematic() && !IsCounter(other, &pion);
}

// False leaves the physics' own bounce in place. After a bounce off scenery, Step takes the new
// velocity as the course to keep.
bool RockSphereEffect::HandleContact(const Contact& contact, PionView* pion) {
    RigidBody* body = ball.Body();
    if (!active || !body || body->Kinematic()) return false;
    if (IsCounter(*contact.other, pion)) {
        Break();
        return false;
    }
    if (!pion) return false;
    // The contact has already changed the ball's velocity. Putting it back undoes that, and
    // ignoring the piece prevents another contact in the next step.
    body->SetVelocity(incoming);
    IgnoreContact(*pion);
    // The ball may pass through its own caster, but doesn't push it.
    if (pion->pionId != caster)
        Deflect(*pion, contact.points.empty() ? pion->Object().Position() : contact.points[0].point);
    return true;
}

/// Mostly towards the side of the ball's line that the piece is on; exactly on the line, its id decides.
Vec3 RockSphereEffect::WayAside(const PionView& pion, Vec3 way) const {
    // Perpendicular to the way, in the plane of the pitch. For a ball rolling along (0, 0, 1) this
    // is (1, 0, 0), so a piece at greater x is pushed towards +x, about 12° forward of square.
    const Vec3 across{way.z, 0, -way.x};
    const float beside = glm::dot(across, pion.Object().Position() - ball.Object().Position());
    const bool positive = std::abs(beside) > 0.001f ? beside > 0 : pion.pionId % 2 == 0;
    return Normalize(0.22f * way + (positive ? across : -across));
}

void RockSphereEffect::Deflect(PionView& pion, Vec3 point) {
    RigidBody* body = pion.Body();
    // The list lasts until Clear, so a piece met again after a rebound is passed through but not
    // pushed again.
    if (!body || body->Kinematic() || std::find(deflected.begin(), deflected.end(), &pion) != deflected.end()) return;
    deflected.push_back(pion);
    const float speed = Length(Flat(incoming));
    if (speed <= ball.EffectiveStopSpeed()) return;

    const Vec3 aside = WayAside(pion, Flat(incoming) / speed);
    const Vec3 half = pion.Bounds().extents;
    const float size = std::max({2 * half.x, 2 * half.z, 0.1f});
    // From v² = 2 a s with s = 2 sizes. Size 1 and deceleration 4 give a speed of 4, which is used
    // up after 16 / 8 = 2.
    const float fastest = std::sqrt(4 * size * std::max(0.1f, pion.EffectiveDeceleration()));  // stops after two sizes
    // Half the ball's speed, less for heavy pieces. With the cap of 4 above, a ball at 6 pushes a
    // piece of mass 1 at 3, a strength of 0.75.
    const float push = std::min(0.5f * speed / std::sqrt(std::max(0.5f, body->Mass())), fastest);
    const float strength = Clamp01(push / std::max(fastest, 0.1f));
    body->SetVelocity(aside * push);
    pion.BounceFromImpact(-aside, strength);
    if (runner) runner->Shot().RecordImpact(pion.pionId, point, -aside, strength, true, false);
    CartoonEffects::Puff(point, 0.22f * size, CartoonEffects::Dust, 5);
}

void RockSphereEffect::IgnoreContact(PionView& pion) {
    for (Collider* mine : ball.Object().GetAllInChildren<Collider>())
        for (Collider* theirs : pion.Object().GetAllInChildren<Collider>()) {
            // Triggers keep working. Pairs that are ignored already aren't listed, so
            // RestoreContacts doesn't switch on what something else switched off.
            if (mine->IsTrigger() || theirs->IsTrigger() || Physics::Ignored(*mine, *theirs)) continue;
            Physics::SetIgnored(*mine, *theirs, true);
            ignored.push_back({mine, theirs});
        }
}

/// Makes ignored pieces collide with the ball again. Unless `all`, only those that the ball has passed: the contact
/// itself has pushed it back a little.
void RockSphereEffect::RestoreContacts(bool all) {
    const auto passed = [this](const Bounds& mine, const Bounds& theirs) {
        // The boxes must be apart and the piece no longer ahead. Without the second test, a ball
        // pushed back by the contact would collide with the same piece again.
        return !mine.Intersects(theirs) && glm::dot(theirs.centre - mine.centre, incoming) <= 0;
    };
    std::erase_if(ignored, [&](const IgnoredPair& pair) {
        // A pair with a destroyed collider has nothing to restore.
        if (!pair.ball || !pair.pion) return true;
        if (!all && !passed(pair.ball->WorldBounds(), pair.pion->WorldBounds())) return false;
        Physics::SetIgnored(*pair.ball, *pair.pion, false);
        return true;
    });
}

void RockSphereEffect::Step() {
    if (!active) return;
    const RigidBody* body = ball.Body();
    if (!body || !InItsTurn() || Length(body->Velocity()) <= ball.EffectiveStopSpeed()) return Clear();
    // Comes before RestoreContacts, which judges by this direction which pieces lie behind.
    incoming = body->Velocity();
    RestoreContacts(false);
}

// ---- The end

void RockSphereEffect::Break() {
    // Clear doesn't reset this flag, so it outlasts the sphere until it is read.
    broken = true;
    if (runner) runner->Shot().ReportSphereBroken(ball.Object().Position());
    Clear();
}

// Ends the sphere and disarms it: with caster at -1, Waits is false and the shell goes as well.
void RockSphereEffect::Clear() {
    RestoreContacts(true);
    deflected.clear();
    caster = turn = -1;
    goalAim = false;
    incoming = Vec3(0);
    SetActive(false);
}

void RockSphereEffect::Dispose() {
    if (shell) shell->Destroy();
    Clear();
}

void RockSphereEffect::Replay(bool shown, MatchRunner* match) {
    // Only a kinematic ball is replayed; one that the physics moves here keeps its own sphere.
    if (!ball.Body() || !ball.Body()->Kinematic()) return;
    runner = match;
    if (active == shown) return;
    // Leaves caster at -1, for which Animate skips its comparison of turns.
    Clear();
    SetActive(shown);
}

// ---- The shell

void RockSphereEffect::SetActive(bool on) {
    active = on;
    Wrap(on);
}

/// The shell already shows while the power waits for its shot, as a warning.
void RockSphereEffect::Wrap(bool on) {
    // Animate asks in each frame; only a change may restart the animation or raise dust.
    if (std::exchange(wrapped, on) == on) return;
    if (on) {
        if (!shell) BuildShell();
        exitAge = -1;
    } else if (shell) {
        exitAge = 0;
        CartoonEffects::Puff(ball.Object().Position(), 2 * ball.Radius(), CartoonEffects::Dust, 9);
    }
    age = 0;
    // Stays switched on while it shrinks; Animate hides it at the end.
    if (shell) shell->SetActive(wrapped || exitAge >= 0);
}

/// Armed, but its caster hasn't struck the ball yet. Another piece's shot goes without it.
bool RockSphereEffect::Waits() const {
    if (!runner || caster < 0) return false;
    const MatchState& state = runner->State();
    const bool othersShot = state.phase == MatchPhase::Resolving && runner->Shot().Shooter() != caster;
    return state.turnIndex == turn && state.BallInPlay() && !othersShot;
}

void RockSphereEffect::BuildShell() {
    if (!ball.visualRoot) return;
    shell = ball.visualRoot->AddChild("Sphère de roche");
    CartoonEffects::Puff(ball.Object().Position(), 1.7f * ball.Radius(), CartoonEffects::Dust, 8);
    // The plates hang under the ball's visual root, so their radius is in its local units.
    AddPlates(ball.Radius() / ball.VisualScale());
}

/// Spread evenly over the sphere, along a golden spiral.
void RockSphereEffect::AddPlates(float radius) {
    constexpr int Plates = 24;
    constexpr float GoldenAngle = 2.3999631f;
    const auto material = CartoonEffects::VolumeMaterial();
    if (!material) return;
    for (int i = 0; i < Plates; ++i) {
        // Equal steps in height cover equal areas of a sphere. With 24 plates, `up` runs from
        // 0.958 to -0.958 in steps of 1/12, and the first plate sits 0.286 from the axis.
        const float around = GoldenAngle * float(i), up = 1 - float(2 * i + 1) / Plates, out = std::sqrt(1 - up * up);
        const Vec3 direction{out * std::cos(around), up, out * std::sin(around)};
        SceneObject& plate = shell->AddChild("Plaque de roche");
        plate.SetLocalPosition(0.88f * radius * direction);
        // Turns the plate's thin side, its local y, to face outwards.
        plate.SetLocalRotation(Quat(Up, direction));
        plate.SetLocalScale(radius * Vec3{0.86f, 0.32f, 0.86f});
        plate.Add<MeshRenderer>(CartoonEffects::RockMesh(), material)
            .Properties()
            .Set("_BaseColor", CartoonEffects::StoneTint(float(i % 5) * 0.25f));
    }
}

void RockSphereEffect::Animate() {
    if (active && runner) {
        const MatchState& state = runner->State();
        // Ends a sphere whose shot is over. The shell starts to shrink in the next call.
        if (state.phase != MatchPhase::Resolving || (caster >= 0 && state.turnIndex != turn)) return Clear();
    }
    if (!active) Wrap(Waits());
    if (!shell) return;
    if (wrapped) {
        age += Time::RealDelta();
        shell->SetLocalScale(1.55f - 0.55f * SmoothStep(age / 0.22f));
    } else if (exitAge >= 0) {
        exitAge += Time::RealDelta();
        const float gone = Clamp01(exitAge / 0.3f);
        // Swells while it vanishes: halfway the factors are 1.35 and 0.75, so it is still about
        // full size, then it drops to 0.
        shell->SetLocalScale((1 + 0.35f * std::sin(Pi * gone)) * (1 - gone * gone));
        if (gone < 1) return;
        shell->SetActive(false);
        exitAge = -1;
    }
}

}  // namespace Vorlane::Match::Runtime
