/*
 * Picks the computer's shot by brute force. For each free piece of the side, TryPlan generates
 * strikes at the ball and moves to a shooting position; Consider simulates each as a straight
 * slide, scores it as a hit or a move and keeps the best so far. The model stops at the first
 * contact and follows the ball up to its first obstacle, with no bounces. Directions must have
 * length 1, because distances are read straight from dot products.
 */
#include "match/TacticalShotPlanner.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Vorlane::Match {

namespace {

// Keeps the divisions by braking finite for a piece or ball that hardly slows down.
constexpr float LeastBraking = 0.01f;

float Clamp(float value, float minimum, float maximum) {
    return std::max(minimum, std::min(value, maximum));  // defined even if the limits cross
}

/// How far a disc travels before it touches a circle of the combined radius; -1 when it never does.
float HitDistance(AiPoint start, AiPoint direction, AiPoint centre, float radius) {
    const AiPoint away = centre - start;
    const float along = direction.Dot(away);
    // A circle whose centre lies behind is no hit, even if the discs already touch, so a piece can
    // leave a neighbor it rests against.
    if (along < 0) return -1;
    const float aside = away.Dot(away) - along * along;
    if (aside > radius * radius) return -1;
    // With the centre 5 ahead and 3 aside and a radius of 5, contact comes after 5 - 4 = 1. Discs
    // that already overlap give 0 rather than a negative distance, which would read as a miss.
    return std::max(0.0f, along - std::sqrt(std::max(0.0f, radius * radius - aside)));
}

/// Distance to the first piece in the way, or `range` + 1.
float NearestPiece(const AiBoard& board, AiPoint start, AiPoint direction, float radius, int excluded, float range) {
    // Starting beyond the range means that a clear path never looks blocked when callers compare
    // the result with the range.
    float limit = range + 1;
    for (const AiPiece& piece : board.pieces) {
        // The moving piece would otherwise count as an obstacle to itself.
        if (piece.id == excluded) continue;
        const float hit = HitDistance(start, direction, piece.position, piece.radius + radius);
        if (hit >= 0 && hit < limit) limit = hit;
    }
    return limit;
}

bool CrossesGoal(AiPoint start, AiPoint direction, float range, AiPoint goal, float halfWidth) {
    // A path almost parallel to the goal line would divide by nearly zero.
    if (std::abs(direction.x) < 0.0001f || halfWidth <= 0) return false;
    const float distance = (goal.x - start.x) / direction.x;
    // From x = 0 towards a goal line at x = 10, direction (0.8, 0.6) arrives after 12.5 with z
    // shifted by 7.5. Callers pass a half width less the ball's radius, so the whole ball has to
    // fit.
    return distance >= 0 && range >= distance && std::abs(start.z + direction.z * distance - goal.z) <= halfWidth;
}

/// Where a piece must stand to strike the ball at the goal, as far as the pitch allows.
AiPoint ShootingSpot(const AiBoard& board, const AiPiece& piece) {
    const AiPoint spot = board.ball - (board.goal - board.ball).Normalized() * (piece.radius + board.ballRadius + 0.4f);
    // Either goal may have the larger x, so the ends are sorted first.
    const auto [left, right] = std::minmax(board.goal.x, board.ownGoal.x);
    const float room = piece.radius + 0.1f;
    return {Clamp(spot.x, left + room, right - room), spot.z};
}

/// One shot, up to the first thing it meets.
struct SimulatedShot {
    // A reference into the board's pieces, so the shot mustn't outlive the board.
    const AiPiece& piece;
    AiPoint direction;
    float power;
    float speed;             // at launch
    float range;             // distance travelled when nothing stops it
    float ballDistance;      // -1 when it misses the ball
    float obstacleDistance;  // to the first piece in the way

    bool HitsBall() const { return ballDistance >= 0 && ballDistance <= obstacleDistance && ballDistance <= range; }
};

SimulatedShot Simulate(const AiBoard& board, const AiPiece& piece, AiPoint direction, float power) {
    const float speed = piece.speed * power;
    // Distance under constant braking, v² / 2a: at speed 4 and braking 2 the piece slides 4. Half
    // the power gives a quarter of the range.
    const float range = speed * speed / (2 * std::max(LeastBraking, piece.braking));
    return {piece,
            direction,
            power,
            speed,
            range,
            HitDistance(piece.position, direction, board.ball, piece.radius + board.ballRadius),
            NearestPiece(board, piece.position, direction, piece.radius, piece.id, range)};
}

/// Where the ball goes after a hit.
struct BallRoll {
    AiPoint direction;
    float range;  // on a free pitch
    float travel;
    bool scores = false, ownGoal = false, stopped = false;
};

// Needs a shot for which HitsBall is true; the -1 of a miss would put the contact point behind the
// piece.
BallRoll Roll(const AiBoard& board, const SimulatedShot& shot) {
    const AiPiece& piece = shot.piece;
    const AiPoint contact = piece.position + shot.direction * shot.ballDistance;
    // The ball leaves along the line between the two centres, not along the shot. An off-centre
    // hit therefore turns it aside and, through the alignment below, passes on less speed.
    const AiPoint direction = (board.ball - contact).Normalized();
    const float braking = std::max(LeastBraking, piece.braking);
    // What is left of the launch speed after braking over the way to the ball: v² - 2as.
    const float atContact = std::sqrt(std::max(0.0f, shot.speed * shot.speed - 2 * braking * shot.ballDistance));
    const float alignment = std::max(0.0f, shot.direction.Dot(direction));
    const float speed = std::min(board.ballMaxSpeed, atContact * alignment * piece.strike * 1.8f * piece.mass /
                                                         std::max(0.01f, piece.mass + board.ballMass));
    const float range = speed * speed / (2 * std::max(LeastBraking, board.ballBraking));
    // The shooter is left out because the board still has it where it stood before the shot.
    const float obstacleDistance = NearestPiece(board, board.ball, direction, board.ballRadius, piece.id, range);

    BallRoll roll{direction, range, std::min(range, obstacleDistance)};
    roll.stopped = obstacleDistance < range;
    // Tested against the shortened travel, so a piece standing before the line prevents the goal.
    roll.scores = CrossesGoal(board.ball, direction, roll.travel, board.goal, board.goalHalfWidth - board.ballRadius);
    roll.ownGoal =
        CrossesGoal(board.ball, direction, roll.travel, board.ownGoal, board.ownGoalHalfWidth - board.ballRadius);
    // The roll ends at the goal line, so progress and end point don't count distance beyond it.
    // CrossesGoal has already ruled out a direction.x near zero.
    if (roll.scores)
        roll.travel = (board.goal.x - board.ball.x) / direction.x;
    else if (roll.ownGoal)
        roll.travel = (board.ownGoal.x - board.ball.x) / direction.x;
    return roll;
}

float ScoreHit(const AiBoard& board, const SimulatedShot& shot) {
    const BallRoll roll = Roll(board, shot);
    // Makes progress positive towards the opponent's goal whichever way the side plays.
    const float ahead = board.goal.x > board.ownGoal.x ? 1.0f : board.goal.x < board.ownGoal.x ? -1.0f : 0.0f;
    const float progress = ahead * roll.direction.x * roll.travel;
    // The strike bonus grows with the free roll and is full from a distance of 3 on.
    float score = 8 + board.strikeBonus * std::min(roll.range / 3, 1.0f) + 4 * board.attackWeight * progress;
    if (progress < -0.1f) score -= 35;
    if (roll.scores) score += 1000;
    // Costs more than a goal earns, so an own goal stays far below ordinary shots.
    if (roll.ownGoal) score -= 2500;
    if (roll.travel < 0.25f) score -= 45;

    // 1 with the ball at the own goal, 0.5 at a distance of 2.5 and 0 from 5 on. Below 0.25, that
    // is beyond 3.75, a hit that gains no ground is penalized.
    const float danger = std::max(0.0f, 1 - (board.ball - board.ownGoal).Length() / 5);
    if (danger < 0.25f && progress <= 0) score -= 20;
    score += 10 * board.defenseWeight * progress * danger;

    const AiPoint end = board.ball + roll.direction * roll.travel;
    if (std::abs(end.z) > board.pitchHalfWidth - board.ballRadius) score -= 25;
    if ((end - board.ownGoal).Length() < 3) score -= 70 * board.defenseWeight;
    if (roll.stopped) score -= 18;
    return score;
}

float ScoreMove(const AiBoard& board, const SimulatedShot& shot) {
    const AiPiece& piece = shot.piece;
    // Stops just short of the obstacle, as the slide isn't followed past a contact.
    const float travel = std::min(shot.range, std::max(0.0f, shot.obstacleDistance - 0.05f));
    const AiPoint end = piece.position + shot.direction * travel;
    const AiPoint spot = ShootingSpot(board, piece);
    const float nearer = (piece.position - spot).Length() - (end - spot).Length();
    // Starts at -12 where a hit starts at 8. At a weight of 1, coming from 6 to 2 away from the
    // spot scores 2 * 4 - 12 = -4.
    float score = 2 * board.repositionWeight * nearer - 12;
    if (shot.obstacleDistance < shot.range) score -= 35;
    const bool outside = std::abs(end.z) > board.pitchHalfWidth - piece.radius ||
                         end.x < std::min(board.goal.x, board.ownGoal.x) + piece.radius ||
                         end.x > std::max(board.goal.x, board.ownGoal.x) - piece.radius;
    if (outside) score -= 60;
    return score;
}

/// Breaks ties differently from turn to turn.
float Variation(const AiBoard& board, const SimulatedShot& shot) {
    const double phase = 3.7 * shot.power + 9.1 * shot.direction.z + 17.3 * shot.piece.id + 1.7 * board.variationSeed;
    // The sine keeps this within the board's variation either way. It depends on the shot and the
    // board alone, with no random state, so the same position gives the same choice.
    return board.variation * float(std::sin(phase));
}

void Consider(const AiBoard& board, const AiPiece& piece, AiPoint direction, float power, AiShotPlan& best) {
    const SimulatedShot shot = Simulate(board, piece, direction, power);
    const bool hits = shot.HitsBall();
    // The charge for power prefers the softer of two otherwise equal shots.
    const float score = (hits ? ScoreHit(board, shot) : ScoreMove(board, shot)) - 2 * power + Variation(board, shot);
    // Strictly greater, so the first of equal candidates stays; the order of pieces and candidates
    // is part of the result.
    if (score > best.score) best = {piece.id, direction, power, score, hits};
}

/// Points spread over the goal mouth, then one on each wing.
AiPoint Target(const AiBoard& board, int index, int goalTargets) {
    if (index >= goalTargets) {
        const float wing = index == goalTargets ? -0.75f : 0.75f;
        return {board.goal.x * 0.55f, board.pitchHalfWidth * wing};
    }
    // Runs from -1 to 1: three targets give -1, 0 and 1, five add the halves. It needs at least
    // two targets, or the divisor is zero.
    const float across = 2.0f * float(index) / float(goalTargets - 1) - 1;
    return {board.goal.x, board.goal.z + across * std::max(0.1f, board.goalHalfWidth - board.ballRadius) * 0.85f};
}

void ConsiderStrikes(const AiBoard& board, const AiPiece& piece, int breadth, AiShotPlan& best) {
    const float reach = piece.radius + board.ballRadius;
    // Targets times contact points times powers: 5 * 5 * 4 = 100 candidates at a breadth of 3, and
    // 7 * 5 * 6 = 210 at 5.
    for (int i = 0; i < breadth + 2; ++i) {
        const AiPoint aim = (Target(board, i, breadth) - board.ball).Normalized();
        const AiPoint aside{-aim.z, aim.x};
        for (int j = -2; j <= 2; ++j) {
            // The piece's centre heads for a point behind the ball as seen from the target. The
            // five sideways offsets vary the contact and with it the ball's direction; a candidate
            // that misses or is blocked is still scored, as a move.
            const AiPoint contact = board.ball - aim * (0.97f * reach) + aside * (0.24f * reach * float(j));
            const AiPoint direction = (contact - piece.position).Normalized();
            for (int k = 0; k <= breadth; ++k) {
                const float power = board.minPower + (board.maxPower - board.minPower) * float(k) / float(breadth);
                Consider(board, piece, direction, power, best);
            }
        }
    }
}

void ConsiderMoves(const AiBoard& board, const AiPiece& piece, AiShotPlan& best) {
    const AiPoint spot = ShootingSpot(board, piece);
    const float side = board.pitchHalfWidth - piece.radius;
    // The shooting spot itself and a point on either side of it, in case the direct way is
    // blocked.
    for (int i = -1; i <= 1; ++i) {
        const float aside = 2.5f * (piece.radius + board.ballRadius) * float(i);
        const AiPoint move = AiPoint{spot.x, Clamp(spot.z + aside, -side, side)} - piece.position;
        // The range formula solved for power: to slide 4 with braking 2 takes speed 4, so half
        // power for a piece whose speed is 8. The clamp to minimum power can make a short move
        // overshoot.
        const float stopsThere = std::sqrt(2 * move.Length() * std::max(LeastBraking, piece.braking)) / piece.speed;
        Consider(board, piece, move.Normalized(), Clamp(stopsThere, board.minPower, board.maxPower), best);
    }
}

}  // namespace

std::optional<AiShotPlan> TacticalShotPlanner::TryPlan(const AiBoard& board) {
    if (board.slot != 0 && board.slot != 1) return {};
    constexpr float None = -std::numeric_limits<float>::infinity();
    AiShotPlan best{.score = None};
    const int breadth = board.skill >= 0.6f ? 5 : 3;
    for (const AiPiece& piece : board.pieces) {
        // Written as a negation so that a NaN speed is skipped too. ConsiderMoves divides by the
        // speed and relies on this check.
        if (piece.slot != board.slot || piece.bound || !(piece.speed > 0)) continue;
        ConsiderStrikes(board, piece, breadth, best);
        ConsiderMoves(board, piece, best);
    }
    // Still minus infinity when no piece was eligible, which tells that case from a plan with a
    // poor score.
    return best.score > None ? std::optional(best) : std::nullopt;
}

}  // namespace Vorlane::Match
