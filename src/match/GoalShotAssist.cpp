/*
 * Turns a ball's velocity slightly towards the middle of the goal if its straight path already
 * leads into the mouth. The crossing point gives a target, the target an angle, and a limited
 * share of that angle is applied as a rotation, which keeps the speed.
 */
#include "match/GoalShotAssist.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Vorlane::Match {

bool GoalShotAssist::AimedAtGoal(AiPoint origin, AiPoint direction, AiPoint goal, float halfWidth, float margin) {
    // A path almost parallel to the goal line would make the division below explode.
    if (halfWidth <= 0 || std::abs(direction.x) < 0.0001f) return false;
    const float steps = (goal.x - origin.x) / direction.x;  // until it crosses the goal line
    // Zero or less means that the goal line isn't ahead of the ball.
    return steps > 0 && std::isfinite(steps) &&
           std::abs(origin.z + direction.z * steps - goal.z) <= halfWidth + std::max(0.0f, margin);
}

AiPoint GoalShotAssist::CorrectVelocity(AiPoint origin, AiPoint velocity, AiPoint goal, float halfWidth,
                                        float ballRadius) {
    if (!AimedAtGoal(origin, velocity, goal, halfWidth, ballRadius)) return velocity;
    using std::numbers::pi;
    const double depth = double(goal.x) - origin.x;
    const double crossing = origin.z + velocity.z * (depth / velocity.x);
    // Never negative, since `clamp` needs its lower bound first.
    const double mouth = std::max(0.0, double(halfWidth) - ballRadius - 0.08);
    const double inside = std::clamp(crossing, goal.z - mouth, goal.z + mouth);
    // A tenth of the way to the middle: a crossing 1.0 off aims for 0.9 off.
    const double target = inside + 0.1 * (goal.z - inside);

    // Takes the short way round: from 179 to -179 degrees is 2, not -358.
    const double missing = std::remainder(
        std::atan2(target - origin.z, depth) - std::atan2(double(velocity.z), double(velocity.x)), 2 * pi);
    const double most = MaxCorrectionDegrees * pi / 180;
    // 5 missing degrees turn the ball by 1; from 10 on it stays at 2.
    const double turn = std::clamp(missing * AccuracyShare, -most, most);
    const double c = std::cos(turn), s = std::sin(turn);
    return {float(velocity.x * c - velocity.z * s), float(velocity.x * s + velocity.z * c)};
}

}  // namespace Vorlane::Match
