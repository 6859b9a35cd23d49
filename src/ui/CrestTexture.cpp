#include "ui/CrestTexture.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>

namespace Vorlane {

namespace {

constexpr int Segments = 96;  // of a full circle

/// Kept only as long as somebody shows the picture: a player meets more faces than a phone can hold.
template <class Key, class Paint>
std::shared_ptr<Texture> Painted(std::map<Key, std::weak_ptr<RenderTexture>>& cache, const Key& key,
                                 const std::string& name, Paint paint) {
    std::weak_ptr<RenderTexture>& known = cache[key];
    auto texture = known.lock();
    if (texture && !texture->ContentsLost()) return texture;
    if (!texture) known = texture = RenderTexture::Make(name, CrestTexture::Size, CrestTexture::Size);
    Painter painter(*texture);
    paint(painter);
    return texture;
}

uint32_t Packed(Color color) {
    const Color32 c(color);
    return uint32_t(c.r) << 24 | uint32_t(c.g) << 16 | uint32_t(c.b) << 8 | c.a;
}

Vec2 OnCircle(int segment) {
    const float angle = 2 * Pi * float(segment) / Segments;
    return {std::sin(angle), std::cos(angle)};  // from the top clockwise
}

void PaintLogo(Painter& painter, const Sprite& logo, float padding) {
    const float aspect = logo.pixels.width / std::max(1.0f, logo.pixels.height);
    const Vec2 size = (1 - 2 * padding) * Vec2(std::min(aspect, 1.0f), 1 / std::max(aspect, 1.0f));
    painter.Quad({0.5f - size.x / 2, 0.5f - size.y / 2, size.x, size.y}, logo.texture.get(), Color::White, logo.Uv());
}

/// The top of the card's picture, where the head is.
void PaintPortrait(Painter& painter, const Sprite& art) {
    constexpr float Radius = 0.387f;
    const Vec2 texture(art.texture->Width(), art.texture->Height());
    const float half = std::min(art.pixels.width, art.pixels.height) / 2;
    const Vec2 middle{art.pixels.x + art.pixels.width / 2, art.pixels.YMax() - half};
    std::vector<Vec2> points, uvs;
    for (int k = 0; k < Segments; ++k)
        for (const Vec2 corner : {Vec2(0), OnCircle(k), OnCircle(k + 1)}) {
            points.push_back(Vec2(0.5f) + Radius * corner);
            uvs.push_back((middle + half * corner) / texture);
        }
    painter.Triangles(points, uvs, *art.texture);
}

void PaintArc(Painter& painter, Color color, float share) {
    constexpr float Inner = 0.405f, Outer = 0.485f;
    const int end = std::clamp(RoundHalfEven(share * Segments), 0, Segments);
    const Vec2 middle(0.5f);
    std::vector<Vec2> points;
    for (int k = 0; k < end; ++k) {
        const Vec2 a = OnCircle(k), b = OnCircle(k + 1);
        points.insert(points.end(), {middle + Inner * a, middle + Outer * a, middle + Outer * b, middle + Inner * a,
                                     middle + Outer * b, middle + Inner * b});
    }
    const Color32 painted(color);
    painter.Triangles(points, std::span(&painted, 1));
}

}  // namespace

std::shared_ptr<Texture> CrestTexture::Get(const std::shared_ptr<Sprite>& logo, float padding, Color background) {
    if (!logo || !logo->texture) return nullptr;
    static std::map<std::tuple<uint64_t, int, uint32_t>, std::weak_ptr<RenderTexture>> crests;
    const auto key = std::tuple(logo->id, RoundHalfEven(padding * 1000), Packed(background));
    return Painted(crests, key, "Ecusson " + logo->name, [&](Painter& painter) {
        painter.Clear(background);
        PaintLogo(painter, *logo, std::clamp(padding, 0.0f, 0.45f));
    });
}

std::shared_ptr<Texture> CrestTexture::Face(const std::shared_ptr<Sprite>& art, Color background, Color role,
                                            float share) {
    if (!art || !art->texture) return nullptr;
    static std::map<std::tuple<uint64_t, uint32_t, uint32_t, int>, std::weak_ptr<RenderTexture>> faces;
    const auto key = std::tuple(art->id, Packed(background), Packed(role), RoundHalfEven(double(Clamp01(share)) * 100));
    return Painted(faces, key, "Face " + art->name, [&](Painter& painter) {
        painter.Clear(background);
        PaintPortrait(painter, *art);
        PaintArc(painter, role.WithAlpha(0.85f), 1);
        PaintArc(painter, role, Clamp01(share));
    });
}

}  // namespace Vorlane
