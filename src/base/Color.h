/*
 * Colors as four bytes or four floats, with conversions between them. Arithmetic on floats may
 * leave the range 0 to 1; only the conversion to bytes clamps.
 */
#pragma once
#include <algorithm>
#include <cstdint>

#include "base/Math.h"

namespace Vorlane {

struct Color32 {
    uint8_t r = 255, g = 255, b = 255, a = 255;
    bool operator==(const Color32&) const = default;
};

/// Red, green, blue and opacity from 0 to 1, as sRGB values (not linear light).
struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    constexpr Color() = default;
    constexpr Color(float r, float g, float b, float a = 1) : r(r), g(g), b(b), a(a) {}
    constexpr Color(Color32 c) : r(c.r / 255.0f), g(c.g / 255.0f), b(c.b / 255.0f), a(c.a / 255.0f) {}
    /// 0xRRGGBB
    static constexpr Color Hex(uint32_t rgb, float a = 1) {
        // 0xFF8000 gives red 1, green 128 / 255 = 0.502 and blue 0.
        return {((rgb >> 16) & 255) / 255.0f, ((rgb >> 8) & 255) / 255.0f, (rgb & 255) / 255.0f, a};
    }

    constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    constexpr Color operator*(const Color& o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
    // Scales the opacity too; to change only that, use `WithAlpha`.
    constexpr Color operator*(float k) const { return {r * k, g * k, b * k, a * k}; }
    constexpr Color operator+(const Color& o) const { return {r + o.r, g + o.g, b + o.b, a + o.a}; }
    constexpr Color operator-(const Color& o) const { return {r - o.r, g - o.g, b - o.b, a - o.a}; }
    bool operator==(const Color&) const = default;

    explicit operator Color32() const {
        // Clamps first, since casting a float outside the byte's range is undefined. Rounding
        // instead of truncating returns each byte of a converted `Color32` unchanged.
        auto byte = [](float v) { return uint8_t(std::nearbyint(std::clamp(v, 0.0f, 1.0f) * 255.0f)); };
        return {byte(r), byte(g), byte(b), byte(a)};
    }

    static const Color White, Black, Clear;
};

// Defined out here because `Color` is incomplete inside its own body.
inline constexpr Color Color::White{1, 1, 1, 1}, Color::Black{0, 0, 0, 1}, Color::Clear{0, 0, 0, 0};

}  // namespace Vorlane
