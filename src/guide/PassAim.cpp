#include "guide/PassAim.h"

#include <algorithm>
#include <cmath>

#include "match/MatchConfig.h"
#include "match/Passes.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchQueries.h"

namespace Vorlane {

using namespace Match::Runtime;
using Match::MatchPace;

namespace {

Vec2 OnPlane(const Component& thing) {
    const Vec3 place = thing.Object().Position();
    return {place.x, place.z};
}

/// Whether a disc can slide from one point to the other without touching any piece but `one` and `other`.
bool IsFree(const ArenaSetup& arena, Vec2 from, Vec2 to, float radius, const PionView& one, const PionView& other) {
    return std::ranges::none_of(Living(arena.pions), [&](const PionView& pion) {
        if (&pion == &one || &pion == &other || !pion.Object().Active()) return false;
        const Vec2 way = to - from, away = OnPlane(pion) - from;
        const float along = Clamp01(glm::dot(away, way) / std::max(0.001f, glm::dot(way, way)));
        return Length(away - way * along) < radius + FlatRadius(pion.Bounds());
    });
}

/// The shot power that makes the ball roll the distance `far` in the direction `roll`.
float PowerFor(const MatchRunner& runner, const PionView& passer, Vec2 run, Vec2 roll, float far) {
    constexpr float Strike = 1.8f, Spare = 1.2f;
    const BallView& ball = *runner.arena->Ball();
    const float mass = passer.EffectiveMass();
    const float given =
        Strike * passer.BallStrikeMultiplier() * mass / (mass + ball.mass) * glm::dot(run / Length(run), roll);
    const float atBall = std::sqrt(2 * ball.EffectiveDeceleration() * far * Spare) / given;
    const float launch = std::sqrt(atBall * atBall + 2 * passer.EffectiveDeceleration() * Length(run));
    return launch / (MatchPace::Speed(runner.Config().maxShotSpeed) * passer.ShotSpeedMultiplier());
}

}  // namespace

std::optional<PassAim> PassAim::Find(const MatchRunner& runner) {
    constexpr float LeastAlignment = 0.45f;  // skip glancing hits: too difficult for a first pass
    constexpr float FollowThrough = 0.5f;    // distance after the hit in which the passer must not touch another piece
    const ArenaSetup& arena = *runner.arena;
    const BallView& ball = *arena.Ball();
    const Vec2 from = OnPlane(ball);
    const float forwards = runner.State().activeSlot == 0 ? 1 : -1;  // never towards the own goal
    PassAim best{.power = Match::PassReception::MaximumPassPower};
    for (const PionView* passer : arena.OrderedTeam(runner.State().activeSlot))
        for (const PionView* mate : arena.OrderedTeam(runner.State().activeSlot)) {
            const Vec2 toMate = OnPlane(*mate) - from;
            const float reach = mate->PassReceptionRadius() + ball.Radius(), distance = Length(toMate);
            const bool behind = (from.x - OnPlane(*passer).x) * forwards > 0;
            if (passer == mate || !behind || passer->role == Match::PlayerRole::Gardien || distance < 1.2f * reach)
                continue;
            for (const float edge : {0.0f, -0.4f, 0.4f, -0.75f, 0.75f}) {  // offset from the receiver's middle
                const float turn = std::asin(edge * reach / distance);
                const Vec2 straight = toMate / distance;
                const Vec2 roll{straight.x * std::cos(turn) - straight.y * std::sin(turn),
                                straight.x * std::sin(turn) + straight.y * std::cos(turn)};
                const float radius = FlatRadius(passer->Bounds());
                const Vec2 contact = from - roll * (radius + ball.Radius()), run = contact - OnPlane(*passer);
                if (Length(run) < 0.1f || glm::dot(run, roll) < LeastAlignment * Length(run)) continue;
                const float power = PowerFor(runner, *passer, run, roll, distance);
                if (power >= best.power ||
                    !IsFree(arena, OnPlane(*passer), contact + run / Length(run) * FollowThrough, radius, *passer,
                            *passer) ||
                    !IsFree(arena, from, from + roll * distance, ball.Radius(), *passer, *mate))
                    continue;
                best = {passer->pionId, mate->pionId, Vec3{run.x, 0, run.y} / Length(run), power};
            }
        }
    if (best.direction == Vec3(0)) return {};
    return best;
}

}  // namespace Vorlane
