/*
 * Reports goals for one side, pushes pieces out of the goal area and makes the net ripple. The
 * goal is decided in the fixed step by the ball's position, while the ripple follows the score in
 * OnFrame, so the two are linked only through the match state. The collider volume tells where the
 * goal is; without it no net is dressed, and the queries about pieces find nothing.
 */
#include "match_scene/GoalTrigger.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string_view>

#include "base/Log.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "match/Pitch.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/MatchRunner.h"

namespace Vorlane::Match::Runtime {

void GoalTrigger::OnCreated() {
    if (!volume) volume = Get<Collider>();
    if (volume && !volume->IsTrigger())
        LogWarning("[GoalTrigger] Le collider de " + Object().name +
                   " doit être en mode trigger pour détecter les buts.");
}

void GoalTrigger::OnStarted() {
    if (!runner) runner = Scenes::FindFirst<MatchRunner>(Include::Inactive);
    DressNets();
}

/// The ball's place decides, not a contact with the volume: that begins with the ball's edge, and only once.
void GoalTrigger::OnFixedStep() {
    const BallView* ball = runner && runner->arena ? runner->arena->Ball() : nullptr;
    if (!ball) return;
    const Vec3 centre = ball->Object().Position();
    // The product is positive only if the ball is on this goal's half, since InGoal alone does not
    // tell which goal. The report is repeated in every step while the ball stays inside.
    if (Pitch::InGoal(centre.x, centre.z) && centre.x * Line().x > 0) runner->Shot().ReportGoal(scoringSlot);
}

Vec3 GoalTrigger::Line() const {
    const Vec3 here = Object().Position();
    return {std::copysign(Pitch::HalfLength, here.x), here.y, here.z};
}

bool GoalTrigger::Touches(const Bounds& piece) const {
    return volume && volume->WorldBounds().Intersects(piece);
}

Vec3 GoalTrigger::EvictionOffset(const Bounds& piece, float share) const {
    if (!volume) return Vec3(0);
    const Bounds goal = volume->WorldBounds();
    const float inwards = goal.centre.x < 0 ? 1.0f : -1.0f;
    const float line = goal.centre.x + inwards * (goal.extents.x + Clamp01(share) * std::abs(goal.centre.x));
    return {line - (piece.centre.x - inwards * piece.extents.x), 0, 0};
}

// ---- The net

void GoalTrigger::DressNets() {
    const auto material = Resources::Load<Material>("Effects/modern_goal_net");
    if (!material || !volume) return;
    for (MeshRenderer* net : Scenes::FindAll<MeshRenderer>()) {
        if (!IsNet(*net)) continue;
        const auto own = net->MainMaterial();  // a net that was bought has its own colour already
        if (!own || own->name != material->name) std::ranges::fill(net->materials, material);
        net->castShadows = false;
        net->receiveShadows = true;
        nets.push_back(net);
    }
    UpdateNet(0);
}

/// The stadium's model contains both goals' nets as plain meshes: they are recognised by name and position.
bool GoalTrigger::IsNet(const MeshRenderer& renderer) const {
    constexpr std::array<std::string_view, 8> Names{"Plane",     "Plane.002", "Plane.003", "Plane.004",
                                                    "Plane.005", "Plane.006", "Plane.007", "Plane.008"};
    constexpr float Farthest = 4;
    if (!renderer.mesh || std::ranges::find(Names, renderer.mesh->name) == Names.end()) return false;
    const float netX = renderer.WorldBounds().centre.x, goalX = volume->WorldBounds().centre.x;
    // Both goals' nets have such names, so each trigger takes only those on its own side and near
    // its volume.
    return (netX >= 0) == (goalX >= 0) && std::abs(netX - goalX) <= Farthest;
}

void GoalTrigger::OnFrame() {
    constexpr float PulseSeconds = 1.3f;
    if (nets.empty()) return;
    // Advanced before WatchScore, so that a new ripple is drawn from age 0.
    if (pulseAge >= 0) pulseAge += Time::RealDelta();
    WatchScore();
    if (pulseAge < 0) return;
    const bool over = pulseAge >= PulseSeconds;
    // A fading swing, at its strongest about 0.13 after 0.09 seconds. By 1.3 seconds it has shrunk
    // to almost nothing, so the final 0 causes no visible jump.
    UpdateNet(over ? 0 : std::sin(17 * pulseAge) * std::exp(-3.8f * pulseAge) * 0.18f);
    if (over) pulseAge = -1;
}

/// The score triggers the ripple, not the ball, so that goals reported by the other phone show it too.
void GoalTrigger::WatchScore() {
    if (!runner) return;
    const int score = runner->State().GetScore(scoringSlot);
    // The first reading and a change of slot are only recorded; otherwise a score that already
    // stood would set off a ripple.
    if (scoringSlot == observedScoringSlot && observedScore >= 0 && score > observedScore) pulseAge = 0;
    observedScore = score;
    observedScoringSlot = scoringSlot;
}

void GoalTrigger::UpdateNet(float pulse) {
    std::erase_if(nets, [](const Ref<MeshRenderer>& net) { return !net; });
    if (nets.empty() || !volume) return;
    // One box around all the parts, so that they ripple together as a single net.
    Bounds all = nets.front()->WorldBounds();
    for (const MeshRenderer* net : nets) all.Encapsulate(net->WorldBounds());
    const float outwards = volume->WorldBounds().centre.x >= 0 ? 1.0f : -1.0f;
    const float mouth = all.centre.x - outwards * all.extents.x;
    // Mouth, depth, bottom and height. The lower limit of 0.01 keeps a flat net from giving the
    // shader a size of zero.
    const Vec4 bounds{mouth, std::max(2 * all.extents.x, 0.01f), all.Min().y, std::max(2 * all.extents.y, 0.01f)};
    for (MeshRenderer* net : nets) {
        net->Properties().Set("_NetBounds", bounds);
        net->Properties().Set("_NetWidth", Vec4{all.centre.z, std::max(all.extents.z, 0.01f), outwards, pulse});
    }
}

}  // namespace Vorlane::Match::Runtime
