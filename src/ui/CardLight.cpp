#include "ui/CardLight.h"

#include <algorithm>
#include <cmath>

#include "engine/Time.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane {
namespace {

constexpr Color Gold{1, 0.71f, 0.19f}, Ivory{1, 0.97f, 0.78f};

float Fraction(float value) {
    return value - std::floor(value);
}

Color Rainbow(float hue) {
    auto channel = [hue](float turn) {
        return 0.58f + 0.42f * Clamp01(std::abs(Fraction(hue + turn) * 6 - 3) - 1);  // pale colours
    };
    return {channel(0), channel(2 / 3.0f), channel(1 / 3.0f)};
}

/// A diamond, bright in the centre and fading to its four tips.
void AddFan(UiMesh& mesh, Vec2 middle, Vec2 half, Color core, Color rim) {
    const uint16_t first = mesh.Vertex(middle, Color32(core));
    for (Vec2 tip : {Vec2(-half.x, 0), Vec2(0, half.y), Vec2(half.x, 0), Vec2(0, -half.y)})
        mesh.Vertex(middle + tip, Color32(rim));
    for (int i = 0; i < 4; ++i) mesh.Triangle(first, uint16_t(first + 1 + i), uint16_t(first + 1 + (i + 1) % 4));
}

void AddStar(UiMesh& mesh, Vec2 at, float size, float alpha) {
    if (alpha < 0.02f) return;
    const Color rim = Gold.WithAlpha(0);
    AddFan(mesh, at, Vec2(2.3f * size), Gold.WithAlpha(0.24f * alpha), rim);
    AddFan(mesh, at, {size, 0.17f * size}, Ivory.WithAlpha(alpha), rim);
    AddFan(mesh, at, {0.17f * size, 1.35f * size}, Ivory.WithAlpha(alpha), rim);
}

}  // namespace

void CardLight::SetLean(Vec2 towards) {
    lean = towards;
    SetDirty();
}

void CardLight::OnFrame() {
    const bool reduced = UiExperiencePreferences::ReducedMotion();
    if (reduced != still) SetDirty();
    still = reduced;
    if (still || Time::RealNow() < nextAt) return;
    nextAt = Time::RealNow() + 1 / 30.0f;
    SetDirty();
}

Vec2 CardLight::At(Vec2 share) const {
    const Area area = GetRect().Local();
    return Vec2(area.x, area.y) + share * area.Size();
}

void CardLight::Fill(UiMesh& mesh) {
    constexpr double Hour = 3600;  // a float couldn't count days finely enough
    now = (still ? 0 : float(std::fmod(Time::RealNow(), Hour))) + 5 * phase;
    AddGleam(mesh);
    if (!legendary) return;
    AddFoil(mesh);
    if (!still) AddStars(mesh);
}

/// A highlight that runs over the metal frame every few seconds, or follows the finger.
void CardLight::AddGleam(UiMesh& mesh) const {
    constexpr float every = 4.5f, takes = 1.1f, wide = 0.1f, step = 1 / 18.0f;
    const bool held = lean != Vec2(0);
    if (still && !held) return;
    const float centre = held ? 0.5f + 0.35f * (lean.x + lean.y) : Fraction(now / every) * every / takes * 1.3f - 0.15f;
    if (centre > 1.2f) return;
    auto bright = [&](Vec2 at) { return 0.85f * Clamp01(1 - std::abs((at.x + at.y) / 2 - centre) / wide); };
    auto strip = [&](Vec2 from, Vec2 along, Vec2 across) {
        for (float t = 0; t < 0.999f; t += step) {
            const Vec2 a = from + along * t, b = from + along * std::min(1.0f, t + step);
            const float alphaA = bright(a), alphaB = bright(b);
            if (alphaA + alphaB <= 0) continue;
            const Color32 colorA(Color(1, 1, 1, alphaA)), colorB(Color(1, 1, 1, alphaB));
            const uint16_t first = mesh.Vertex(At(a), colorA);
            mesh.Vertex(At(a + across), colorA);
            mesh.Vertex(At(b + across), colorB);
            mesh.Vertex(At(b), colorB);
            mesh.Triangle(first, uint16_t(first + 1), uint16_t(first + 2));
            mesh.Triangle(first, uint16_t(first + 2), uint16_t(first + 3));
        }
    };
    const Vec2 thick{13 / 600.0f, 13 / 900.0f}, inset{8 / 600.0f, 8 / 900.0f};
    const Vec2 low = inset, high = Vec2(1) - inset;
    const float round = 0.06f;  // the corners are left out
    strip({low.x, round}, {0, 1 - 2 * round}, {thick.x, 0});
    strip({high.x - thick.x, round}, {0, 1 - 2 * round}, {thick.x, 0});
    strip({round, low.y}, {1 - 2 * round, 0}, {0, thick.y});
    strip({round, high.y - thick.y}, {1 - 2 * round, 0}, {0, thick.y});
}

/// Thin bands of changing colour over the picture.
void CardLight::AddFoil(UiMesh& mesh) const {
    constexpr int columns = 12, rows = 32;
    constexpr Vec2 from{0.045f, 0.28f}, to{0.955f, 0.92f};
    auto shine = [&](Vec2 at) {
        const float band =
            0.5f + 0.5f * std::sin(12 * (1.9f * at.x + 1.2f * at.y + 0.5f * lean.x + 0.3f * lean.y) - 0.65f * now);
        const Vec2 near = glm::min(at - from, to - at);
        const float rim = Clamp01(std::min(near.x, near.y) / 0.025f);
        const float hue = 0.07f * now + 0.9f * at.x + 0.65f * at.y + 0.45f * lean.x + 0.3f * lean.y;
        const Color tint = Lerp(Color(1, 0.88f, 0.52f), Rainbow(hue), 0.35f);
        return Color32(tint.WithAlpha(std::pow(band, 8.0f) * (lean == Vec2(0) ? 0.14f : 0.3f) * rim));
    };
    const int first = int(mesh.vertices.size());
    for (int row = 0; row <= rows; ++row)
        for (int column = 0; column <= columns; ++column) {
            const Vec2 at = from + (to - from) * Vec2(float(column) / columns, float(row) / rows);
            mesh.Vertex(At(at), shine(at));
        }
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            const int corner = first + row * (columns + 1) + column, above = corner + columns + 1;
            mesh.Triangle(uint16_t(corner), uint16_t(above), uint16_t(above + 1));
            mesh.Triangle(uint16_t(corner), uint16_t(above + 1), uint16_t(corner + 1));
        }
}

void CardLight::AddStars(UiMesh& mesh) const {
    const float unit = GetRect().Size().x / 600;
    for (float half : {0.0f, 0.5f}) {
        const float way = Fraction(now / 5.2f + half);
        AddStar(mesh, At({half > 0 ? 0.965f : 0.035f, 0.31f + 0.58f * way}), 34 * unit, std::sin(Pi * way));
    }
    for (int i = 0; i < 8; ++i) {
        const float way = Fraction(0.137f * float(i) + now * (0.105f + 0.009f * float(i % 3)));
        const float aside = 0.11f + 0.018f * std::sin(0.65f * now + 2.1f * float(i));
        const float glow = std::sin(Pi * way);
        AddStar(mesh, At({i % 2 ? 1 - aside : aside, 0.31f + 0.58f * way}), (i % 3 ? 12.0f : 22.0f) * unit,
                0.8f * glow * glow);
    }
    AddStar(mesh, At({0.5f, 0.966f}), 40 * unit, 0.25f + 0.75f * std::pow(0.5f + 0.5f * std::sin(1.1f * now), 6.0f));
}

}  // namespace Vorlane
