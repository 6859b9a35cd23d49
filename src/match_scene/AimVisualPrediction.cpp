// Where an aimed shot would lead: up to the first piece, the ball or a corner, and once off a straight wall.

#include <algorithm>
#include <cmath>
#include <optional>

#include "match_scene/AimVisual.h"
#include "match_scene/BallView.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchModel.h"
#include "match_scene/PitchQueries.h"
#include "match_scene/VorlPhysics.h"
#include "match_scene/looks/FeedbackMaterial.h"

namespace Vorlane::Match::Runtime {

static constexpr Vec3 AboveGround{0, 0.06f, 0};

/// Lines begin at the piece's rim, so that its face stays clear.
static Vec3 Rim(const PionView& pion, Vec3 way) {
    return pion.Object().Position() + ClampLength(way, pion.VisualRadius()) + AboveGround;
}

/// The first thing that a piece touches which slides from `from` along `way`. A veiled one passes through opponents.
static std::optional<CastHit> FirstHit(const PionView& pion, Vec3 from, Vec3 way, bool veiled) {
    const auto* shape = pion.Get<Collider>();
    if (!shape) return {};
    std::optional<CastHit> first;
    for (CastHit hit : SphereObstacles(*shape, from, FlatRadius(shape), way)) {
        const PionView* other = veiled ? PionOn(*hit.collider) : nullptr;
        if (other && other->ownerSlot != pion.ownerSlot) continue;
        if (hit.distance == 0) hit.normal = Normalize(Flat(from - hit.collider->ClosestPoint(from)));
        const bool leaves = glm::dot(hit.normal, way) >= 0;  // it only leans against it
        if (!leaves && (!first || hit.distance < first->distance)) first = hit;
    }
    return first;
}

static bool StopsHere(const Collider& met) {
    return PionOn(met) || met.Object().GetInParents<BallView>();
}

void AimVisual::ShowPrediction(const PionView* pion, Vec3 direction, float power, float spreadDegrees, bool veiled) {
    if (!pion || glm::dot(direction, direction) < 0.001f) return;
    const Vec3 ahead = Normalize(Flat(direction));
    const float speed = pion->ShotSpeed(Clamp01(power));
    const float length = std::min(2 + 5 * Clamp01(power), pion->RunAt(speed));
    ShowSpread(*pion, ahead * length, spreadDegrees, veiled);
    LineRenderer& path = FaintLine(
        prediction, {"Trajectoire indicative", 0.12f, 0.07f, {1, 0.95f, 0.75f, 0.95f}, {1, 0.95f, 0.75f, 0.5f}});
    Trace(*pion, ahead * speed, length, veiled, path.points);
    shownWay.insert(shownWay.end(), path.points.begin(), path.points.end());
}

void AimVisual::Trace(const PionView& pion, Vec3 velocity, float length, bool veiled, std::vector<Vec3>& path) const {
    constexpr float ShortestBounce = 0.1f, LongestBounce = 2.5f, OffTheWall = 0.03f;
    const Vec3 from = pion.Object().Position(), ahead = Normalize(velocity);
    const auto hit = FirstHit(pion, from, ahead * length, veiled);
    const float run = hit ? hit->distance : length;
    path = {Rim(pion, ahead * run), from + ahead * run + AboveGround};
    if (!hit || StopsHere(*hit->collider)) return;
    if (PitchModel::IsInCorner(path.back())) return;  // it may touch two of the corner's short walls at once

    const float braked = 2 * pion.EffectiveDeceleration() * run;
    const float atWall = std::sqrt(std::max(0.0f, glm::dot(velocity, velocity) - braked));
    const Vec3 bounced = VorlPhysics::Bounce(ahead * atWall, Normalize(Flat(hit->normal)));
    const float left = std::min({length - run, LongestBounce, pion.RunAt(Length(bounced))});
    if (left < ShortestBounce) return;
    const Vec3 corner = from + ahead * run + hit->normal * OffTheWall, way = Normalize(bounced);
    const auto next = FirstHit(pion, corner, way * left, veiled);
    path.push_back(corner + way * (next ? next->distance : left) + AboveGround);
}

/// Draws how far the shot may stray to either side, up to the first obstacle straight ahead.
void AimVisual::ShowSpread(const PionView& pion, Vec3 way, float degrees, bool veiled) {
    constexpr float Precise = 0.05f;
    if (degrees < Precise) {
        if (spread) spread->SetEnabled(false);
        return;
    }
    LineRenderer& fan =
        FaintLine(spread, {"Marge de précision", 0, 0, {1, 0.86f, 0.4f, 0.55f}, {1, 0.86f, 0.4f, 0.3f}});
    const Vec3 from = pion.Object().Position();
    const auto hit = FirstHit(pion, from, way, veiled);
    const Vec3 run = hit ? Normalize(way) * hit->distance : way;
    const float opening = 2 * std::tan(degrees * DegToRad);
    fan.points = {Rim(pion, run), from + run + AboveGround};
    fan.width = {{0, opening * Distance(from, fan.points[0])}, {1, opening * Length(run)}};
}

LineRenderer& AimVisual::FaintLine(Ref<LineRenderer>& kept, const LineLook& looks) {
    if (!kept) {
        kept = Object().AddChild(looks.name).Add<LineRenderer>();
        kept->materials = {FeedbackMaterial::Resolve(line->MainMaterial())};
        kept->castShadows = kept->receiveShadows = false;
        kept->widthScale = 1;
        kept->width = {{0, looks.startWidth}, {1, looks.endWidth}};
        kept->startColor = looks.startColor;
        kept->endColor = looks.endColor;
        kept->points.reserve(3);
    }
    kept->SetEnabled(true);
    return *kept;
}

}  // namespace Vorlane::Match::Runtime
