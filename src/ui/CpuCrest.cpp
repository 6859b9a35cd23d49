/*
 * Finds a crest by team id: a stored picture for the first ids, otherwise a flower painted pixel
 * by pixel from the id alone, so a team looks the same each time. Painted sprites are shared
 * through weak references and painted again once nobody holds them.
 */
#include "ui/CpuCrest.h"

#include <cmath>
#include <map>

#include "base/Format.h"
#include "engine/Resources.h"

namespace Vorlane {
namespace {

constexpr int Size = 128;
constexpr Color Gold(1, 0.79f, 0.28f), InnerRing(0.025f, 0.08f, 0.055f);

/// A bright colour; `hue` is 0 to 1.
Color OfHue(float hue) {
    constexpr float saturation = 0.65f, value = 0.85f;
    // Converts hue, saturation and value to one channel without branching on the sector. For hue 0
    // the shifts 5, 3 and 1 give 0.85, 0.2975 and 0.2975, a red.
    const auto channel = [&](float shift) {
        const float k = std::fmod(shift + hue * 6, 6.0f);
        return value - value * saturation * Clamp01(std::min(k, 4 - k));
    };
    return {channel(5), channel(3), channel(1)};
}

Color ColorAt(Vec2 at, int number) {
    const float hue = float(number) * 0.137f, radius = Length(at), angle = std::atan2(at.y, at.x);
    const Color base = OfHue(hue - std::floor(hue));
    // The lobes run from 3 to 5, and the absolute cosine doubles them to 6, 8 or 10 petals. They
    // must be whole numbers, or the outline would break where atan2 jumps from pi to -pi.
    const float lobes = float(number % 3 + 3), phase = float(number % 4) * Pi / 8;
    const float petals = 0.44f + 0.19f * std::pow(std::abs(std::cos((angle + phase) * lobes)), 5.0f);
    // The tests run from the centre outwards and the first match wins, so their order matters.
    if (std::abs(at.x) + std::abs(at.y) < 0.16f) return Color::White;
    if (radius < 0.27f) return base;
    if (radius < petals || radius > 0.87f) return Gold;
    if (radius > 0.81f) return InnerRing;
    return {base.r * 0.35f, base.g * 0.35f, base.b * 0.35f};
}

Image32 Paint(int number) {
    Image32 picture(Size, Size);
    for (int y = 0; y < Size; ++y)
        for (int x = 0; x < Size; ++x) {
            // Takes the pixel's middle and maps the picture to -1 to 1, with the origin at its
            // centre.
            const Vec2 at = (Vec2(float(x), float(y)) + 0.5f - Size / 2.0f) / (Size / 2.0f);
            // Alpha falls from 1 to 0 over 1/128 of the radius, half a pixel, which softens the
            // rim.
            const float alpha = Clamp01((0.96f - Length(at)) * Size);
            if (alpha > 0) picture.At(x, y) = Color32(ColorAt(at, number).WithAlpha(alpha));
        }
    return picture;
}

}  // namespace

std::shared_ptr<Sprite> CpuCrest::Get(int teamId) {
    constexpr int First = -1001, Drawn = 15;
    // Id -1001 gives index 0 and -1015 index 14; -1016 is the first to be painted, as number 16.
    if (const int index = First - teamId; index >= 0 && index < Drawn)
        return Resources::Load<Sprite>(Format("Crests/cup_{0:00}", {index}));
    static std::map<int, std::weak_ptr<Sprite>> crests;
    auto& known = crests[teamId];
    if (auto crest = known.lock()) return crest;
    const int number = std::abs(teamId + 1000);
    const std::string name = "Exhibition crest " + std::to_string(number);
    const auto crest = Sprite::Make(name, Texture::FromImage(name, Paint(number)));
    known = crest;
    return crest;
}

}  // namespace Vorlane
