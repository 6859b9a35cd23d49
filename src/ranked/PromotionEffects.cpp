/*
 * Builds the meshes of a promotion: a ring of light that closes and bursts, and confetti with
 * fireworks. No particle is stored. Place, turn and alpha are worked out afresh from the time and
 * a fixed pseudo-random number, so a jump to a later time gives the same picture as playing up to
 * it. SetTime marks the graphic dirty, and Fill then draws that one moment.
 */
#include "ranked/PromotionEffects.h"

#include <algorithm>
#include <cmath>

#include "ui/MotionAndSound.h"

namespace Vorlane {
namespace {

constexpr Color Warm = Color::Hex(0xFFE08A), Cream = Color::Hex(0xFFF3C4);
constexpr Color Papers[] = {Color::Hex(0xFF7A61), Color::Hex(0xFFD15C), Color::Hex(0x8FF0E4),
                            Color::Hex(0x5AA9FF), Color::Hex(0x9ADB4B), Color::White};

/// A pseudo-random value between 0 and 1 that depends on the number only.
float Chance(int number) {
    // The + 1 keeps number 0 away from sin(0), which would give exactly 0.
    const float mixed = std::sin(float(number + 1) * 127.1f) * 43758.547f;
    return mixed - std::floor(mixed);
}

// `along` must have length 1: it is scaled to half the length and, turned by a quarter, to half
// the width.
void AddStroke(UiMesh& mesh, Vec2 middle, Vec2 along, float length, float width, Color color) {
    const Vec2 half = along * length / 2.0f, side = Vec2(-along.y, along.x) * width / 2.0f;
    const Color32 ink(color);
    const uint16_t a = mesh.Vertex(middle - half - side, ink), b = mesh.Vertex(middle - half + side, ink),
                   c = mesh.Vertex(middle + half + side, ink), d = mesh.Vertex(middle + half - side, ink);
    mesh.Triangle(a, b, c);
    mesh.Triangle(a, c, d);
}

Vec2 Towards(float turns) {
    return {std::cos(2 * Pi * turns), std::sin(2 * Pi * turns)};
}

}  // namespace

void TimedGraphic::SetTime(float seconds) {
    // An unchanged time keeps the mesh, for instance with reduced motion, when the window sends
    // the same time on every frame.
    if (seconds == time) return;
    time = seconds;
    SetDirty();
}

// --- the ring ---

void LightRing::AddArc(UiMesh& mesh, float radius, float half, float share, Color color) const {
    constexpr int whole = 96;
    const Vec2 middle = GetRect().Local().Centre();
    // A full circle has 96 steps. A share of 0.505 gives 48.48, so 49 steps, and the min() below
    // ends the last one at 0.505 instead of 49/96. At least one step is made, even for share 0.
    const int steps = std::max(1, int(std::ceil(share * whole)));
    const Color32 ink(color), faded(color.WithAlpha(0));
    int last = -1;
    for (int i = 0; i <= steps; ++i) {
        const Vec2 out = Towards(-0.25f - std::min(share, float(i) / whole));
        const float soft = 2.5f;  // width of the antialiased rims
        const int first = mesh.Vertex(middle + (radius - half - soft) * out, faded);
        mesh.Vertex(middle + (radius - half) * out, ink);
        mesh.Vertex(middle + (radius + half) * out, ink);
        mesh.Vertex(middle + (radius + half + soft) * out, faded);
        // Joins this spoke's four vertices to the last spoke's by three bands: soft rim, solid
        // middle, soft rim. The first spoke has nothing to join, so `last` starts at -1.
        for (int side = 0; last >= 0 && side < 3; ++side) {
            mesh.Triangle(uint16_t(last + side), uint16_t(last + side + 1), uint16_t(first + side + 1));
            mesh.Triangle(uint16_t(last + side), uint16_t(first + side + 1), uint16_t(first + side));
        }
        last = first;
    }
}

void LightRing::Fill(UiMesh& mesh) {
    constexpr float radius = 335, shockSeconds = 0.8f;
    if (time < Closed) {
        AddArc(mesh, radius, 9, 1, Color(1, 1, 1, 0.16f));
        return AddArc(mesh, radius, 10, time / Closed, Warm);
    }
    // Halfway, at 1.85 s, the wave has radius 545, half width 12 and alpha 0.475.
    const float out = (time - Closed) / shockSeconds;
    if (out < 1) AddArc(mesh, radius + 420 * out, 20 - 16 * out, 1, Cream.WithAlpha(0.95f * (1 - out)));
}

// --- confetti and fireworks ---

void Celebration::Fill(UiMesh& mesh) {
    if (time <= 0) return;
    AddConfetti(mesh);
    for (int i = 0; i < 4; ++i) AddFirework(mesh, i);
}

/// It bursts out of the middle, then falls in an endless loop.
void Celebration::AddConfetti(UiMesh& mesh) const {
    constexpr int count = 90;
    const Area area = GetRect().Local();
    const Vec2 middle = area.Centre() + Vec2(0, 0.11f * area.height);
    const bool still = ReducedMotion();
    const float left = std::max(0.0f, 1 - time / 1.1f), spread = still ? 1 : 1 - left * left * left;
    for (int i = 0; i < count; ++i) {
        // Each paper owns the five numbers from 5 * i on, so its place, speed, size and turn don't
        // depend on one another.
        const float speed = 46 + 50 * Chance(5 * i + 2), sunk = still ? 0 : time * speed / area.height;
        float high = Chance(5 * i + 1) - sunk;
        // Wraps a paper that has sunk below the bottom back to the top: 0.2 - 0.5 = -0.3 becomes
        // 0.7.
        high -= std::floor(high);
        const float sway = still ? 0 : 26 * std::sin(1.4f * time + float(i));
        const Vec2 place{area.x + Chance(5 * i) * area.width + sway, area.y + high * area.height};
        const float turn = Chance(5 * i + 3) + (still ? 0 : 0.35f * time * (i % 2 ? 1 : -1));
        const float size = 17 + 9 * Chance(5 * i + 4);
        AddStroke(mesh, middle + spread * (place - middle), Towards(turn), size * 1.25f, size,
                  Papers[size_t(i) % std::size(Papers)].WithAlpha(Clamp01(8 * time)));
    }
}

void Celebration::AddFirework(UiMesh& mesh, int number) const {
    constexpr struct {
        Vec2 place;  // offset from the middle, as shares of the size
        float radius, start;
        Color color;
    } all[] = {{{-0.355f, 0.255f}, 140, 0.45f, Color::Hex(0xFF8A66)},
               {{0.352f, 0.252f}, 140, 0.8f, Color::Hex(0x8FF0E4)},
               {{-0.27f, 0.04f}, 100, 1.0f, Color::Hex(0xC79BFF)},
               {{0.28f, 0.07f}, 105, 1.25f, Color::Hex(0xFFB547)}};
    constexpr float again = 3.4f, life = 2.4f;  // seconds
    constexpr int strokes = 14;
    const auto& [place, radius, start, color] = all[number];
    const bool still = ReducedMotion();
    // Each burst lasts 2.4 s of a 3.4 s round, so a second of darkness follows. With reduced
    // motion the time stands at 0.9 s, when the burst is fully open and not yet fading.
    const float since = still ? 0.9f : std::fmod(time - start, again);
    if ((!still && time < start) || since > life) return;
    // Opens fast, then slows: after 0.35 s `left` is 0.5 and `open` already 0.875.
    const float left = 1 - std::min(1.0f, since / 0.7f), open = 1 - left * left * left;
    const float alpha = Clamp01((life - since) / 0.8f);
    const Area area = GetRect().Local();
    const Vec2 middle = area.Centre() + place * area.Size();
    for (int i = 0; i < strokes; ++i) {
        const Vec2 out = Towards(float(i) / strokes + 0.03f * float(number));
        AddStroke(mesh, middle + out * radius * open, out, 32 * open, 13, (i % 2 ? color : Cream).WithAlpha(alpha));
    }
}

}  // namespace Vorlane
