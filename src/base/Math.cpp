/*
 * Provides the arithmetic for movement, vectors, turns and boxes. Turns are built on Normalize,
 * whose zero result for very short vectors tells AngleAxis and LookAlong that there is no
 * direction to use. Both roundings to int go through Saturated.
 */
#include "base/Math.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Vorlane {
namespace {

// Converting a double outside the range of int is undefined, so it is clamped first: 3e9 gives
// 2147483647. NaN would pass through the clamp and is handled before it.
int Saturated(double whole) {
    if (std::isnan(whole)) return 0;
    return int(std::clamp<double>(whole, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

template <class V>
V Normalized(V v) {
    const float length = Length(v);
    return length > 1e-5f ? v / length : V(0);
}

}  // namespace

float SmoothStep(float from, float to, float t) {
    return LerpUnclamped(from, to, SmoothStep(t));
}

float MoveTowards(float current, float target, float maxDelta) {
    // Returns the target itself, so the last step can't overshoot: from 9 to 10 with a maxDelta of
    // 3 gives 10.
    if (std::abs(target - current) <= maxDelta) return target;
    return target > current ? current + maxDelta : current - maxDelta;
}

float SmoothDamp(float current, float target, float& velocity, float smoothTime, float dt, float maxSpeed) {
    if (dt <= 0) return current;
    const float time = std::max(0.0001f, smoothTime);
    const float omega = 2 / time;
    const float x = omega * dt;
    // Approximates exp(-x), about 0.368 for x = 1. It stays between 0 and 1 for any positive x, so
    // a long frame doesn't make the movement blow up.
    const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);

    // Limits the speed by limiting the distance that is taken into account. When that cuts the
    // distance, `aim` is a nearer point than the target.
    const float most = std::max(0.0f, maxSpeed) * time;
    const float change = std::clamp(current - target, -most, most);
    const float aim = change == current - target ? target : current - change;
    const float step = (velocity + omega * change) * dt;
    velocity = (velocity - omega * step) * decay;
    const float value = aim + (change + step) * decay;

    // A step beyond the target ends on it, and without velocity, or the next call would carry on
    // past it.
    const bool passed = (current < target && value > target) || (current > target && value < target);
    if (!passed) return value;
    velocity = 0;
    return target;
}

float Repeat(float t, float length) {
    if (!(length > 0)) return 0;
    // floor, unlike a remainder, also wraps negative values upwards: -1 with a length of 5 gives
    // 4.
    const float wrapped = t - std::floor(t / length) * length;
    return wrapped >= 0 && wrapped < length ? wrapped : 0;  // rounding may land on the end itself
}

Vec3 Normalize(Vec3 v) {
    return Normalized(v);
}
Vec2 Normalize(Vec2 v) {
    return Normalized(v);
}
float Length(Vec3 v) {
    return std::sqrt(v.x * v.x + v.y * v.y + v.z * v.z);
}
float Length(Vec2 v) {
    return std::sqrt(v.x * v.x + v.y * v.y);
}
float Distance(Vec3 a, Vec3 b) {
    return Length(a - b);
}

Vec3 ClampLength(Vec3 v, float most) {
    const float length = Length(v);
    return length > most ? v / length * std::max(0.0f, most) : v;
}

bool Approximately(float a, float b) {
    constexpr float smallest = std::numeric_limits<float>::denorm_min();
    // The second limit matters near zero: without it, 0 and 0 would differ, as 0 < 0 is false.
    return std::abs(a - b) < std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 8 * smallest);
}

bool IsFinite(float v) {
    return std::isfinite(v);
}
bool IsFinite(Vec3 v) {
    return IsFinite(v.x) && IsFinite(v.y) && IsFinite(v.z);
}

int RoundHalfEven(double v) {
    // With the default rounding mode, 2.5 gives 2 and 3.5 gives 4.
    return Saturated(std::nearbyint(v));
}
int RoundHalfAway(double v) {
    // 2.5 gives 3 and -2.5 gives -3.
    return Saturated(std::round(v));
}

Vec3 TurnAboutY(Vec3 v, float degrees) {
    const float c = std::cos(degrees * DegToRad), s = std::sin(degrees * DegToRad);
    return {v.x * c + v.z * s, v.y, -v.x * s + v.z * c};
}

Quat Euler(float xDegrees, float yDegrees, float zDegrees) {
    return AngleAxis(yDegrees, Up) * AngleAxis(xDegrees, Right) * AngleAxis(zDegrees, Forward);
}

Quat AngleAxis(float degrees, Vec3 axis) {
    const Vec3 unit = Normalize(axis);
    if (unit == Vec3(0)) return NoTurn;
    const float half = degrees * DegToRad / 2;
    return Quat(std::cos(half), unit * std::sin(half));
}

Quat LookAlong(Vec3 forward, Vec3 up) {
    const Vec3 ahead = Normalize(forward);
    if (ahead == Vec3(0)) return NoTurn;
    Vec3 right = Normalize(glm::cross(up, ahead));
    if (right == Vec3(0)) {  // looking straight along `up`: only tilt about x
        const bool upright = std::abs(ahead.y) > 0.9f;
        // Looking straight up or down, this keeps `right` at +x, so the turn has no part about y.
        // A zero `up` also ends here.
        right = Normalize(glm::cross(upright ? Forward * (ahead.y > 0 ? -1.0f : 1.0f) : Up, ahead));
    }
    // The second axis is computed anew, since `up` needn't be at a right angle to `ahead`.
    return glm::normalize(glm::quat_cast(glm::mat3(right, glm::cross(ahead, right), ahead)));
}

bool Bounds::Intersects(const Bounds& other) const {
    return glm::all(glm::lessThanEqual(Min(), other.Max())) && glm::all(glm::lessThanEqual(other.Min(), Max()));
}

// A default Bounds is a point at the origin, so growing one from there includes the origin. Start
// from the first point or box instead.
void Bounds::Encapsulate(const Bounds& other) {
    const Vec3 low = glm::min(Min(), other.Min()), high = glm::max(Max(), other.Max());
    centre = (low + high) * 0.5f;
    extents = (high - low) * 0.5f;
}

void Bounds::Encapsulate(Vec3 point) {
    Encapsulate(Bounds{point, Vec3(0)});
}

}  // namespace Vorlane
