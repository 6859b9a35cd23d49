// Where an aimed shot would lead: up to the first piece or the ball, and once off a wall.

#include <algorithm>
#include <cmath>
#include <optional>

#include "match_scene/AimVisual.h"
#include "match_scene/BallView.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchQueries.h"
#include "match_scene/looks/FeedbackMaterial.h"

namespace Vorlane::Match::Runtime {

static constexpr Vec3 AboveGround{0, 0.06f, 0};

/// Lines begin at the piece's rim, so that its face stays clear.
static Vec3 Rim(const PionView& pion, Vec3 way) {
    return pion.Object().Position() + ClampLength(way, pion.VisualRadius()) + AboveGround;
}

/// The first thing in the way of a piece that slides from `from` along `way`. A veiled one passes through opponents.
static std::optional<CastHit> FirstHit(const PionView& pion, Vec3 from, Vec3 way, bool veiled) {
    constexpr float TouchingAlready = 0.001f;
    const auto* shape = pion.Get<Collider>();
    if (!shape) return {};
    std::optional<CastHit> first;
    for (const CastHit& hit : SphereObstacles(*shape, from, 0.85f * pion.VisualRadius(), way)) {
        const PionView* other = veiled ? PionOn(*hit.collider) : nullptr;
        if (other && other->ownerSlot != pion.ownerSlot) continue;
        if (hit.distance >= TouchingAlready && (!first || hit.distance < first->distance)) first = hit;
    }
    return first;
}

static bool StopsHere(const Collider& met) {
    return PionOn(met) || met.Object().GetInParents<BallView>();
}

void AimVisual::ShowPrediction(const PionView* pion, Vec3 direction, float power, float spreadDegrees, bool veiled) {
    if (!pion || glm::dot(direction, direction) < 0.001f) return;
    const Vec3 ahead = Normalize(Flat(direction));
    const float length = 2 + 5 * Clamp01(power);
    ShowSpread(*pion, ahead * length, spreadDegrees, veiled);
    LineRenderer& path = FaintLine(
        prediction, {"Trajectoire indicative", 0.12f, 0.07f, {1, 0.95f, 0.75f, 0.95f}, {1, 0.95f, 0.75f, 0.5f}});
    Trace(*pion, ahead, length, veiled, path.points);
    shownWay.insert(shownWay.end(), path.points.begin(), path.points.end());
}

void AimVisual::Trace(const PionView& pion, Vec3 ahead, float length, bool veiled, std::vector<Vec3>& path) const {
    constexpr float ShortestBounce = 0.1f, LongestBounce = 2.5f, OffTheWall = 0.03f;
    const Vec3 from = pion.Object().Position();
    const auto hit = FirstHit(pion, from, ahead * length, veiled);
    const float run = hit ? hit->distance : length;
    path = {Rim(pion, ahead * run), from + ahead * run + AboveGround};
    const float left = std::min(length - run, LongestBounce);
    if (!hit || left < ShortestBounce || StopsHere(*hit->collider)) return;

    const Vec3 bounced = Normalize(Flat(glm::reflect(ahead, hit->normal)));
    const Vec3 corner = from + ahead * run + hit->normal * OffTheWall;
    const auto next = FirstHit(pion, corner, bounced * left, veiled);
    path.push_back(corner + bounced * (next ? next->distance : left) + AboveGround);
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
