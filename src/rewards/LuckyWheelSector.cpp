/*
 * Draws the wheel's parts as triangle meshes with soft edges. Fill() builds the mesh for the
 * chosen shape: sectors, lamps and pointer go through AddShape(), the bands of the rim through
 * AddRing(). Both fade their edges over the width that Pixel() gives, and what is added later
 * covers what came before. SwapLamps() only flips a flag and asks for a redraw.
 */
#include "rewards/LuckyWheelSector.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/ui/Canvas.h"

namespace Vorlane {
namespace {

constexpr Color Line = Color::Hex(0x2A1320);

struct Corner {
    Vec2 at;
    Color color;
};

Vec2 Towards(float degrees) {
    return {std::cos(degrees * DegToRad), std::sin(degrees * DegToRad)};
}

/// A convex shape whose edge fades over one pixel, for antialiasing.
void AddShape(UiMesh& mesh, const std::vector<Corner>& corners, float pixel) {
    // Each corner becomes two vertices: a coloured one half a pixel towards the mean of the
    // corners, and a clear one half a pixel outwards. Corner i has the indices first + 2 * i and
    // the one after. A fan from corner 0 fills the inside, which is why the shape must be convex.
    // Four corners give 8 vertices, 2 triangles inside and 8 along the edge.
    Vec2 middle{0};
    for (const Corner& corner : corners) middle += corner.at / float(corners.size());
    const int first = int(mesh.vertices.size()), count = int(corners.size());
    for (const Corner& corner : corners) {
        const Vec2 out = Normalize(corner.at - middle) * pixel / 2.0f;
        mesh.Vertex(corner.at - out, Color32(corner.color));
        mesh.Vertex(corner.at + out, Color32(corner.color.WithAlpha(0)));
    }
    for (int i = 0; i < count; ++i) {
        const int here = first + 2 * i, next = first + 2 * ((i + 1) % count);
        if (i > 0 && i + 1 < count) mesh.Triangle(uint16_t(first), uint16_t(here), uint16_t(next));
        mesh.Triangle(uint16_t(here), uint16_t(here + 1), uint16_t(next + 1));
        mesh.Triangle(uint16_t(here), uint16_t(next + 1), uint16_t(next));
    }
}

void AddDisc(UiMesh& mesh, Vec2 middle, float radius, Color color, float pixel) {
    std::vector<Corner> corners;
    for (int i = 0; i < 20; ++i) corners.push_back({middle + radius * Towards(float(i) * 18), color});
    AddShape(mesh, corners, pixel);
}

struct RingColors {
    Color below, middle, above;  // colours at the bottom, centre and top of the ring

    Color At(float height) const { return height < 0 ? Lerp(middle, below, -height) : Lerp(middle, above, height); }
};

void AddRing(UiMesh& mesh, Vec2 middle, float inner, float outer, const RingColors& colors, float pixel) {
    constexpr int steps = 96;
    const int first = int(mesh.vertices.size());
    // Includes the last step, which repeats the first column, so the loop below needs no
    // wrap-around. A column has four vertices, from the clear inner edge to the clear outer one;
    // here + 4 is the same radius in the next column.
    for (int i = 0; i <= steps; ++i) {
        const Vec2 way = Towards(360.0f * float(i) / steps);
        const Color color = colors.At(way.y);
        const float half = pixel / 2;
        for (auto [radius, alpha] :
             {std::pair{inner - half, 0.0f}, {inner + half, 1.0f}, {outer - half, 1.0f}, {outer + half, 0.0f}})
            mesh.Vertex(middle + radius * way, Color32(color.WithAlpha(alpha * color.a)));
    }
    for (int i = 0; i < steps; ++i)
        for (int band = 0; band < 3; ++band) {
            const int here = first + 4 * i + band;
            mesh.Triangle(uint16_t(here), uint16_t(here + 1), uint16_t(here + 5));
            mesh.Triangle(uint16_t(here), uint16_t(here + 5), uint16_t(here + 4));
        }
}

}  // namespace

void LuckyWheelSector::SwapLamps() {
    swapped = !swapped;
    SetDirty();
}

// The size of a screen pixel in the mesh's units: 0.5 at a canvas scale of 2. The lower limit for
// the scale keeps it at 10 or less.
float LuckyWheelSector::Pixel() const {
    auto* canvas = Object().GetInParents<Canvas>();
    return canvas ? 1 / std::max(0.1f, canvas->Root().Scale()) : 1;
}

void LuckyWheelSector::Fill(UiMesh& mesh) {
    switch (shape) {
        case Shape::Sector: return AddSector(mesh);
        case Shape::Rim: return AddRim(mesh);
        case Shape::Pointer: return AddPointer(mesh);
    }
}

/// Leaves a gap, so that a dark line separates the sectors.
void LuckyWheelSector::AddSector(UiMesh& mesh) const {
    constexpr int steps = 12;
    constexpr float half = 22.5f, gap = 4;
    const Area area = GetRect().Local();
    const float radius = std::min(area.width, area.height) / 2, centre = 90 - 45 * float(segment);
    const Color bright = Lerp(GetColor(), Color::White, 0.06f), deep = Lerp(GetColor(), Color::Black, 0.4f);
    // The tip and both ends of the arc stay 4 units away from the sector's borders, so the line
    // between two sectors is 8 units wide all along. At radius 300, asin gives about 0.76 degrees,
    // and spread is 21.74. The radius must not be below gap, or asin has no result.
    const float spread = half - std::asin(gap / radius) / DegToRad;
    std::vector<Corner> corners{{area.Centre() + gap / std::sin(half * DegToRad) * Towards(centre), deep}};
    for (int i = 0; i <= steps; ++i)
        corners.push_back({area.Centre() + radius * Towards(centre - spread + 2 * spread * float(i) / steps), bright});
    AddShape(mesh, corners, Pixel());
}

void LuckyWheelSector::AddRim(UiMesh& mesh) const {
    const Area area = GetRect().Local();
    const Vec2 middle = area.Centre();
    const float radius = std::min(area.width, area.height) / 2, wide = radius * RimShare, line = 7, pixel = Pixel();
    AddRing(mesh, middle, radius - wide, radius, {Line, Line, Line}, pixel);
    AddRing(mesh, middle, radius - wide + line, radius - line,
            {Color::Hex(0xB35A17), Color::Hex(0xFFBE2E), Color::Hex(0xFFF0B0)}, pixel);
    AddRing(mesh, middle, radius - wide + line, radius - wide + line + 6,
            {Color::Hex(0x8A4313), Color::Hex(0xD98722), Color::Hex(0xFFC93C)}, pixel);
    constexpr int lamps = 16;
    for (int i = 0; i < lamps; ++i) {
        // The half step puts lamps 11.25 degrees to either side of the top, where the pointer is.
        // The number of lamps must stay even, or two equal ones would meet where the circle
        // closes.
        const Vec2 at = middle + (radius - wide / 2) * Towards(360.0f * (float(i) + 0.5f) / lamps);
        const bool lit = (i % 2 == 0) != swapped;
        AddDisc(mesh, at, wide * 0.27f, Line, pixel);
        AddDisc(mesh, at, wide * 0.18f, lit ? Color::Hex(0xFFF7DC) : Color::Hex(0xFF7A63), pixel);
    }
}

void LuckyWheelSector::AddPointer(UiMesh& mesh) const {
    const Area area = GetRect().Local();
    const auto add = [&](float inset, Color above, Color below) {
        // The inset counts more at the narrow tip: 9 units raise it by 19.8, but take 13.5 off
        // each side and 9 off the top. The dark shape drawn first thus shows as an outline.
        const float low = area.y + 2.2f * inset, high = area.YMax() - inset, middle = area.Centre().x;
        const float reach = area.width / 2 - 1.5f * inset;
        AddShape(mesh,
                 {{{middle - 7, low + 6}, below},
                  {{middle, low}, below},
                  {{middle + 7, low + 6}, below},
                  {{middle + reach, high - 12}, above},
                  {{middle + reach - 12, high}, above},
                  {{middle - reach + 12, high}, above},
                  {{middle - reach, high - 12}, above}},
                 Pixel());
    };
    add(0, Line, Line);
    add(9, Color::Hex(0xFF6A52), Color::Hex(0xC9261F));
}

}  // namespace Vorlane
