// Where an aimed shot would lead: up to the first piece or the ball, and once off a wall.

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/PhysicsWorld.h"
#include "engine/Time.h"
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

/// What a piece touches that slides from `from` along `way`, the first one in front. A veiled piece passes through
/// opponents.
static std::vector<CastHit> Hits(const PionView& pion, Vec3 from, Vec3 way, bool veiled) {
    constexpr float Parallel = 0.001f;
    std::vector<CastHit> hits;
    const auto* shape = pion.Get<Collider>();
    if (!shape) return hits;
    for (CastHit hit : SphereObstacles(*shape, from, FlatRadius(shape), way)) {
        const PionView* other = veiled ? PionOn(*hit.collider) : nullptr;
        if (other && other->ownerSlot != pion.ownerSlot) continue;
        if (hit.distance == 0) hit.normal = Normalize(Flat(from - hit.collider->ClosestPoint(from)));
        const bool leaves = glm::dot(hit.normal, way) > -Parallel * Length(way);  // it only leans against it
        if (!leaves) hits.push_back(hit);
    }
    std::ranges::stable_sort(hits, {}, &CastHit::distance);
    return hits;
}

static bool StopsHere(const Collider& met) {
    return PionOn(met) || met.Object().GetInParents<BallView>();
}

void AimVisual::ShowPrediction(const PionView& pion, Vec3 direction, float power, float spreadDegrees, bool veiled) {
    const Vec3 ahead = Normalize(Flat(direction));
    const float speed = pion.ShotSpeed(power);
    const float length = std::min(2 + 5 * power, pion.RunAt(speed));
    ShowSpread(pion, ahead * length, spreadDegrees, veiled);
    LineRenderer& path = FaintLine(
        prediction, {"Trajectoire indicative", 0.12f, 0.07f, {1, 0.95f, 0.75f, 0.95f}, {1, 0.95f, 0.75f, 0.5f}});
    Trace(pion, ahead * speed, length, veiled, path.points);
    shownWay.insert(shownWay.end(), path.points.begin(), path.points.end());
}

namespace {

/// Follows a sliding piece through the physics' steps. What it touches within one inner step counts as touched at once,
/// so near the joints of a round corner's short walls, its way depends on where these steps end.
struct Slide {
    float speed, braking;
    float rest = 0;  // seconds left of the current inner step
    int inner = 0;

    /// Goes on for that distance. Returns how much further the piece gets in the same inner step.
    float Pass(float distance) {
        constexpr float Inner = Time::FixedStep / PhysicsWorld::InnerSteps, Slowest = 0.1f;
        float left = distance - speed * rest;
        while (left > 0) {
            if (inner++ % PhysicsWorld::InnerSteps == 0) speed = std::max(Slowest, speed - braking * Time::FixedStep);
            left -= speed * Inner;
        }
        return -left;
    }
};

}  // namespace

void AimVisual::Trace(const PionView& pion, Vec3 velocity, float length, bool veiled, std::vector<Vec3>& path) const {
    constexpr float ShortestBounce = 0.1f, LongestBounce = 2.5f;
    constexpr int MostBounces = 4;
    constexpr float LongestStep = 1;  // more than a piece moves in one inner step
    Vec3 from = pion.Object().Position(), ahead = Normalize(velocity);
    Slide slide{Length(velocity), pion.EffectiveDeceleration()};
    path.clear();
    // A round corner consists of short straight walls, and a piece may bounce off several of them.
    for (int bounces = 0; bounces < MostBounces; ++bounces) {
        const auto hits = Hits(pion, from, ahead * (length + LongestStep), veiled);
        const bool meets = !hits.empty() && hits[0].distance < length;
        const float run = meets ? hits[0].distance : length;
        from += ahead * run;
        if (path.empty()) path.push_back(Rim(pion, ahead * run));
        path.push_back(from + AboveGround);
        if (!meets || StopsHere(*hits[0].collider) || (bounces > 0 && !PitchModel::IsInCorner(from))) return;

        const float beyond = slide.Pass(run);
        std::vector<Vec3> walls;
        for (const CastHit& hit : hits)
            if (hit.distance <= run + beyond && !StopsHere(*hit.collider)) walls.push_back(Normalize(Flat(hit.normal)));
        const Vec3 away = VorlPhysics::Bounce(ahead * slide.speed, walls);
        slide.rest = beyond / slide.speed;
        slide.speed = Length(away);
        length = std::min({length - run, LongestBounce, pion.RunAt(slide.speed)});
        if (length < ShortestBounce) return;
        ahead = Normalize(away);
    }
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
    const auto hits = Hits(pion, from, way, veiled);
    const Vec3 run = hits.empty() ? way : Normalize(way) * hits[0].distance;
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
