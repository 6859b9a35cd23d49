#include "guide/PassAim.h"

#include <algorithm>
#include <cmath>

#include "match/Passes.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchQueries.h"

namespace Vorlane {

using namespace Match::Runtime;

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

/// The shot power that makes the ball roll the distance `far` in the direction `roll`; `run` is the passer's way to it.
float PowerFor(const MatchRunner& runner, const PionView& passer, Vec2 run, Vec2 roll, float far) {
    constexpr float Strike = 1.8f;  // as in the computer's planner
    constexpr float Spare = 1.2f;   // a little too hard is better than too short
    const BallView& ball = *runner.arena->Ball();
    const float mass = passer.EffectiveMass();
    const float ballPerPasserSpeed =
        Strike * passer.BallStrikeMultiplier() * mass / (mass + ball.mass) * glm::dot(run / Length(run), roll);
    const float atBall = std::sqrt(2 * ball.EffectiveDeceleration() * far * Spare) / ballPerPasserSpeed;
    const float launch = std::sqrt(atBall * atBall + 2 * passer.EffectiveDeceleration() * Length(run));
    return launch / passer.ShotSpeed(1);
}

/// The pass that makes the ball roll past the receiver's centre at `aside` times its reach. None when the passer would
/// only graze the ball, or when a piece is in the way.
std::optional<PassAim> Aim(const MatchRunner& runner, const PionView& passer, const PionView& receiver, float aside) {
    constexpr float LeastAlignment = 0.45f;  // glancing hits are too difficult for a first pass
    constexpr float FollowThrough = 0.5f;    // distance after the hit in which the passer must not touch another piece
    const ArenaSetup& arena = *runner.arena;
    const BallView& ball = *arena.Ball();
    const Vec2 from = OnPlane(ball), toReceiver = OnPlane(receiver) - from;
    const float reach = receiver.PassReceptionRadius() + ball.Radius(), distance = Length(toReceiver);
    if (distance < 1.2f * reach) return {};

    const float turn = std::asin(aside * reach / distance);
    const Vec2 straight = toReceiver / distance;
    const Vec2 roll{straight.x * std::cos(turn) - straight.y * std::sin(turn),
                    straight.x * std::sin(turn) + straight.y * std::cos(turn)};
    const float radius = FlatRadius(passer.Bounds());
    const Vec2 start = OnPlane(passer), contact = from - roll * (radius + ball.Radius()), run = contact - start;
    if (Length(run) < 0.1f || glm::dot(run, roll) < LeastAlignment * Length(run)) return {};

    const Vec2 direction = run / Length(run);
    if (!IsFree(arena, start, contact + direction * FollowThrough, radius, passer, passer)) return {};
    if (!IsFree(arena, from, from + roll * distance, ball.Radius(), passer, receiver)) return {};
    return PassAim{
        passer.pionId, receiver.pionId, {direction.x, 0, direction.y}, PowerFor(runner, passer, run, roll, distance)};
}

}  // namespace

std::optional<PassAim> PassAim::Find(const MatchRunner& runner, bool pullDown) {
    const auto team = runner.arena->OrderedTeam(runner.State().activeSlot);
    const float forwards = runner.State().activeSlot == 0 ? 1 : -1;  // never towards the own goal
    const auto cost = [pullDown](const PassAim& pass) {
        return std::pair((pass.direction.z > 0) != pullDown, pass.power);
    };
    std::optional<PassAim> best;
    for (const PionView* passer : team) {
        const bool behindBall = (OnPlane(*runner.arena->Ball()).x - OnPlane(*passer).x) * forwards > 0;
        if (!behindBall || passer->role == Match::PlayerRole::Gardien) continue;
        for (const PionView* receiver : team)
            for (const float aside : {0.0f, -0.4f, 0.4f, -0.75f, 0.75f}) {
                const auto pass = receiver != passer ? Aim(runner, *passer, *receiver, aside) : std::nullopt;
                if (!pass || pass->power >= Match::PassReception::MaximumPassPower) continue;
                if (!best || cost(*pass) < cost(*best)) best = pass;
            }
    }
    return best;
}

}  // namespace Vorlane
