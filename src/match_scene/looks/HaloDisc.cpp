/*
 * Paints white shapes into square textures, texel by texel, and hands them out as materials, a
 * sprite and a flat quad. Each public function keeps its result in a local static, so the first
 * call does the painting and later calls return the same object. A change made to a returned
 * material therefore shows wherever that material is drawn, and a colour for one mark has to be
 * set on its renderer or its vertices.
 */
#include "match_scene/looks/HaloDisc.h"

#include <cmath>

namespace Vorlane::Match::Runtime {

namespace {

constexpr int Size = 128;

/// White everywhere; `alpha` returns the opacity at a distance from the middle, 1 being the edge.
template <class Alpha>
std::shared_ptr<Texture> Paint(const char* name, float half, float offset, Alpha alpha) {
    return Texture::Painted(name, Size, Size, {.mipmaps = true}, [=](Image32& image) {
        for (int y = 0; y < Size; ++y)
            for (int x = 0; x < Size; ++x) {
                // Corner texels lie at about 1.4, so every `alpha` must cope with distances above
                // 1.
                const float distance = std::hypot((float(x) + offset - half) / half, (float(y) + offset - half) / half);
                // The clamp comes before the cast because a float outside 0 to 255 has no defined
                // value as uint8_t.
                image.At(x, y) = {255, 255, 255, uint8_t(255 * Clamp01(alpha(distance)))};
            }
    });
}

template <class Alpha>
std::shared_ptr<Texture> Disc(Alpha alpha) {
    // Measured at texel centres: columns 0 and 127 both lie 63.5 / 64 from the middle, so the disc
    // is symmetrical. From 1 outwards all is clear, which hides the corners of the quad.
    return Paint("Lueur", Size / 2.0f, 0.5f, [alpha](float d) { return d < 1 ? alpha(d) : 0; });
}

const std::shared_ptr<Texture>& Halo() {
    constexpr float Ring = 0.575f;  // full up to here, then only a glow
    static const auto halo = Disc([](float d) {
        const float glow = 0.8f * std::pow(Clamp01((1 - d) / (1 - Ring)), 1.7f);
        // The larger of the two softens the step from the full disc to the glow, which starts at
        // 0.8. At d = 0.6 the glow of about 0.72 has already taken over.
        return d < Ring ? 1.0f : std::max(glow, SmoothStep((Ring + 0.05f - d) / 0.05f));
    });
    return halo;
}

/// Marks on the grass are drawn kind by kind, not piece by piece: each kind is then a single draw call.
enum GroundOrder { Shadows = -4, Halos, Rings, Gems };

// Null if the engine gives no material. The statics below then keep that null, so users have to
// test for it.
std::shared_ptr<Material> Make(const char* name, std::shared_ptr<Texture> texture, int order = 0) {
    auto material = Material::Make(name, "Sprites/Default");
    if (!material) return material;
    material->SetTexture(std::move(texture));
    material->order = order;
    return material;
}

}  // namespace

std::shared_ptr<Vorlane::Mesh> HaloDisc::Mesh() {
    static const auto mesh = [] {
        auto quad = std::make_shared<Vorlane::Mesh>("Halo");
        for (const Vec2 corner : {Vec2(0, 0), Vec2(1, 0), Vec2(0, 1), Vec2(1, 1)})
            quad->AddVertex({corner.x - 0.5f, 0, corner.y - 0.5f}, Up, corner);
        // Both triangles are wound so that the cross product of their edges points up, like the
        // normals.
        quad->AddTriangle(0, 2, 1);
        quad->AddTriangle(2, 3, 1);
        quad->Changed();
        return quad;
    }();
    return mesh;
}

std::shared_ptr<Vorlane::Material> HaloDisc::Material() {
    // With no offset the outermost columns lie at exactly 1, where the opacity reaches 0.
    constexpr float Middle = (Size - 1) / 2.0f;
    static const auto material =
        Make("Halo", Paint("Halo", Middle, 0, [](float d) { return std::pow(1 - std::min(d, 1.0f), 3.0f); }));
    return material;
}

std::shared_ptr<Vorlane::Material> HaloDisc::RingMaterial() {
    // Full from 0.775 to 0.865 and gone at 0.745 and 0.895, so the ring never touches the edge of
    // its quad.
    constexpr float Middle = 0.82f, Half = 0.045f, Soft = 0.03f;
    static const auto material =
        Make("Couronne", Disc([](float d) { return SmoothStep((Half + Soft - std::abs(d - Middle)) / Soft); }), Rings);
    return material;
}

std::shared_ptr<Vorlane::Material> HaloDisc::HaloMaterial() {
    static const auto material = Make("Anneau", Halo(), Halos);
    return material;
}

/// A gem: white, so that it takes a colour, within a dark edge that sets it off from any face.
static void PaintGem(Image32& image) {
    for (int y = 0; y < Size; ++y)
        for (int x = 0; x < Size; ++x) {
            constexpr float Middle = (Size - 1) / 2.0f, Face = 0.62f, Edge = 0.96f, Soft = 0.04f;
            // Adding the two distances instead of taking their hypotenuse makes a diamond.
            const float across = (std::abs(float(x) - Middle) + std::abs(float(y) - Middle)) / Middle;
            const float lit = SmoothStep((Face - across) / Soft), seen = SmoothStep((Edge - across) / Soft);
            // The edge keeps a shade of 15 out of 255. A tint multiplies the texture, so it
            // colours the face and leaves the edge nearly black.
            const auto shade = uint8_t(255 * std::max(lit, 0.06f));
            image.At(x, y) = {shade, shade, shade, uint8_t(255 * seen)};
        }
}

std::shared_ptr<Vorlane::Material> HaloDisc::GemMaterial() {
    static const auto material =
        Make("Gemme", Texture::Painted("Gemme", Size, Size, {.mipmaps = true}, PaintGem), Gems);
    return material;
}

// Solid up to 0.74, then fading to nothing at 1. The solid and shadow materials share it and
// differ in their draw order.
static std::shared_ptr<Texture> Spot() {
    static const auto texture = Disc([](float d) { return d <= 0.74f ? 1.0f : SmoothStep((1 - d) / 0.26f); });
    return texture;
}

std::shared_ptr<Vorlane::Material> HaloDisc::SolidMaterial() {
    static const auto material = Make("Tache", Spot());
    return material;
}

std::shared_ptr<Vorlane::Material> HaloDisc::ShadowMaterial() {
    static const auto material = Make("Ombre", Spot(), Shadows);
    return material;
}

std::shared_ptr<Sprite> HaloDisc::HaloSprite() {
    static const auto sprite = Sprite::Make("Anneau", Halo());
    return sprite;
}

}  // namespace Vorlane::Match::Runtime
