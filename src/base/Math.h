#pragma once
// Math types and conventions: left-handed space, y up, x along the pitch between the goals, z across it. A positive
// turn about y takes +z towards +x. Angles are degrees unless a name says radians.

#ifndef GLM_FORCE_LEFT_HANDED
#define GLM_FORCE_LEFT_HANDED
#endif
#define GLM_FORCE_XYZW_ONLY
#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

namespace Vorlane {

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Quat = glm::quat;
using Mat4 = glm::mat4;

inline constexpr float Pi = 3.14159265358979323846f;
inline constexpr float DegToRad = Pi / 180.0f;
inline constexpr float RadToDeg = 180.0f / Pi;
inline constexpr Vec3 Up{0, 1, 0}, Right{1, 0, 0}, Forward{0, 0, 1};
inline constexpr Quat NoTurn{1, 0, 0, 0};

/// NaN passes through.
inline float Clamp01(float v) {
    return v < 0 ? 0 : v > 1 ? 1 : v;
}
template <class T>
T Lerp(const T& a, const T& b, float t) {
    return a + (b - a) * Clamp01(t);
}
template <class T>
T LerpUnclamped(const T& a, const T& b, float t) {
    return a + (b - a) * t;
}
inline float InverseLerp(float a, float b, float v) {
    return a == b ? 0 : Clamp01((v - a) / (b - a));
}
/// Rounds the time down to a step (`steps` per second or cycle): slow movements are then redrawn less often.
inline float InSteps(float time, float steps) {
    return std::floor(time * steps) / steps;
}
inline float SmoothStep(float t) {
    t = Clamp01(t);
    return t * t * (3 - 2 * t);
}
float SmoothStep(float from, float to, float t);  // from..to with soft ends
float MoveTowards(float current, float target, float maxDelta);
/// Critically damped approach; `velocity` is kept by the caller between frames.
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float dt, float maxSpeed = 1e9f);
float Repeat(float t, float length);  // t wrapped into [0, length)

/// A vector of length 1, or zero when `v` is no longer than 1e-5.
Vec3 Normalize(Vec3 v);
Vec2 Normalize(Vec2 v);
float Length(Vec3 v);
float Length(Vec2 v);
float Distance(Vec3 a, Vec3 b);
Vec3 ClampLength(Vec3 v, float most);
inline Vec3 Flat(Vec3 v) {
    return {v.x, 0, v.z};
}

/// |a − b| < max(1e-6 · max(|a|, |b|), 8 · the smallest positive float).
bool Approximately(float a, float b);
bool IsFinite(float v);
bool IsFinite(Vec3 v);

int RoundHalfEven(double v);
int RoundHalfAway(double v);

/// x' = x cos + z sin, z' = −x sin + z cos.
Vec3 TurnAboutY(Vec3 v, float degrees);
/// Turns about z first, then x, then y.
Quat Euler(float xDegrees, float yDegrees, float zDegrees);
Quat AngleAxis(float degrees, Vec3 axis);
/// The turn that takes forward (+z) to `forward` and keeps `up` upwards; no turn for a zero vector.
Quat LookAlong(Vec3 forward, Vec3 up = Up);

/// A box along the axes.
struct Bounds {
    Vec3 centre{0}, extents{0};  // half sizes

    Vec3 Min() const { return centre - extents; }
    Vec3 Max() const { return centre + extents; }
    bool Intersects(const Bounds& other) const;  // touching counts
    void Encapsulate(const Bounds& other);
    void Encapsulate(Vec3 point);
};

/// A rectangle of the screen or of an interface: lower left corner and size, y upwards.
struct Area {
    float x = 0, y = 0, width = 0, height = 0;

    float XMax() const { return x + width; }
    float YMax() const { return y + height; }
    Vec2 Centre() const { return {x + width / 2, y + height / 2}; }
    Vec2 Size() const { return {width, height}; }
    bool Contains(Vec2 p) const { return p.x >= x && p.y >= y && p.x < XMax() && p.y < YMax(); }
    bool operator==(const Area&) const = default;
};

}  // namespace Vorlane
