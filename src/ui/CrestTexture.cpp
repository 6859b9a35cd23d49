/*
 * Renders a logo centred on a plain colour into a square texture and shares it between callers
 * with the same logo, padding and colour. Get looks in a map of weak references first, and Paint
 * fills a texture that is new or has lost its contents.
 */
#include "ui/CrestTexture.h"

#include <algorithm>
#include <map>
#include <tuple>

namespace Vorlane {

static uint32_t Packed(Color color) {
    const Color32 c(color);
    // The casts come before the shifts, because a red of 128 or more shifted by 24 as an int would
    // reach the sign bit.
    return uint32_t(c.r) << 24 | uint32_t(c.g) << 16 | uint32_t(c.b) << 8 | c.a;
}

static void Paint(RenderTexture& crest, const Sprite& logo, float padding, Color background) {
    const float aspect = logo.pixels.width / std::max(1.0f, logo.pixels.height);
    // Fits the longer side and keeps the proportions: a 200 by 100 logo with padding 0.1 covers
    // 0.8 by 0.4 of the texture.
    const Vec2 size = (1 - 2 * padding) * Vec2(std::min(aspect, 1.0f), 1 / std::max(aspect, 1.0f));
    Painter painter(crest);
    painter.Clear(background);
    painter.Quad({0.5f - size.x / 2, 0.5f - size.y / 2, size.x, size.y}, logo.texture.get(), Color::White, logo.Uv());
}

std::shared_ptr<Texture> CrestTexture::Get(const std::shared_ptr<Sprite>& logo, float padding, Color background) {
    if (!logo || !logo->texture) return nullptr;
    // Weak references: a player meets more teams than a phone's memory can hold.
    static std::map<std::tuple<uint64_t, int, uint32_t>, std::weak_ptr<RenderTexture>> crests;
    // Padding is compared in thousandths, so that tiny float differences don't make a second
    // texture.
    auto& known = crests[{logo->id, RoundHalfEven(padding * 1000), Packed(background)}];
    auto crest = known.lock();
    if (crest && !crest->ContentsLost()) return crest;
    // A texture that only lost its contents is kept and repainted in place, so those who already
    // hold it get the picture back.
    if (!crest) known = crest = RenderTexture::Make("Ecusson " + logo->name, Size, Size);
    // At most 0.45 on each side leaves a tenth of the width for the logo; from 0.5 on, its size
    // would be zero or negative.
    Paint(*crest, *logo, std::clamp(padding, 0.0f, 0.45f), background);
    return crest;
}

}  // namespace Vorlane
