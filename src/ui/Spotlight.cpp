/*
 * Draws a dark cover with a rounded hole around the framed elements, and decides which touches the
 * cover catches. Frame stores the elements and measures the hole; OnLateFrame measures again and
 * redraws only when the result differs. Fill and Hit both use that stored hole, so what is seen
 * and what can be touched agree. The cover and the border are built from loops of equal vertex
 * count, which Join connects into bands.
 */
#include "ui/Spotlight.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/World.h"
#include "engine/ui/QuickTaps.h"
#include "ui/Plate.h"

namespace Vorlane {
namespace {

constexpr Color Gold = Color::Hex(0xFFD84F);
constexpr int Steps = 10;  // of a round corner
constexpr float Radius = 34;

/// The hole's rounded outline, `out` units outside of it. Every loop has the same number of vertices.
uint16_t AddLoop(UiMesh& mesh, const Area& hole, float out, Color color) {
    const uint16_t first = uint16_t(mesh.vertices.size());
    // Limits the radius to half the shorter side, so that the corner centres never cross: a hole
    // of 100 by 40 gets an inset of 20 and becomes a pill.
    const float inset = std::min({Radius, hole.width / 2, hole.height / 2});
    const Vec2 low{hole.x + inset, hole.y + inset}, high{hole.XMax() - inset, hole.YMax() - inset};
    const Vec2 middles[] = {high, {low.x, high.y}, low, {high.x, low.y}};
    for (int corner = 0; corner < 4; ++corner)
        for (int i = 0; i <= Steps; ++i) {
            const float turn = Pi / 2 * (float(corner) + float(i) / Steps);
            mesh.Vertex(middles[corner] + (inset + out) * Vec2(std::cos(turn), std::sin(turn)), Color32(color));
        }
    return first;
}

// Fills the band between two loops. Both need 4 * 11 = 44 vertices in the same order round the
// hole, as AddLoop makes them; the modulo closes the band.
void Join(UiMesh& mesh, uint16_t inner, uint16_t outer) {
    constexpr int count = 4 * (Steps + 1);
    for (int i = 0; i < count; ++i) {
        const int next = (i + 1) % count;
        mesh.Triangle(uint16_t(inner + i), uint16_t(outer + i), uint16_t(outer + next));
        mesh.Triangle(uint16_t(inner + i), uint16_t(outer + next), uint16_t(inner + next));
    }
}

}  // namespace

void Spotlight::Frame(const std::vector<Rect*>& things) {
    framed.assign(things.begin(), things.end());
    hole = Framed();
    SetDirty();
}

std::optional<Area> Spotlight::Framed() const {
    if (framed.empty()) return {};
    Vec2 low(1e9f), high(-1e9f);
    for (const Ref<Rect>& thing : framed) {
        // One hidden or destroyed element is enough to give up the whole hole, and Fill then
        // covers everything.
        if (!thing || !thing->Object().Active()) return {};
        for (const Vec2 pixel : thing->Corners())
            if (const auto corner = GetRect().ToLocal(pixel))
                low = glm::min(low, *corner), high = glm::max(high, *corner);
    }
    constexpr float air = 6;
    return Area{low.x - air, low.y - air, high.x - low.x + 2 * air, high.y - low.y + 2 * air};
}

bool Spotlight::Lost() const {
    return std::ranges::any_of(framed, [](const Ref<Rect>& thing) { return !thing; });
}

// A touch that isn't hit here goes on to what lies below. The hole is tested first, so `touchable`
// wins over `catchesAll`.
bool Spotlight::Hit(Vec2 local) const {
    if (touchable && hole && hole->Contains(local)) return false;
    if (catchesAll) return true;
    const Vec2 pixel(GetRect().LocalToPixels() * Vec4(local, 0, 1));
    return std::ranges::any_of(Scenes::FindAll<DeliberateTaps>(),
                               [&](const DeliberateTaps* button) { return button->Get<Rect>()->Contains(pixel); });
}

void Spotlight::OnLateFrame() {
    const auto now = Framed();
    if (now == hole) return;
    hole = now;
    SetDirty();
}

void Spotlight::Fill(UiMesh& mesh) {
    const Area all = GetRect().Local();
    if (!hole) return mesh.Quad(all, {}, Color32(GetColor()));
    const uint16_t rim = AddLoop(mesh, *hole, 5, GetColor());
    const uint16_t edge = uint16_t(mesh.vertices.size());
    // Each corner of the cover is repeated 11 times, in AddLoop's order from the upper right, so
    // that Join can pair it with a rounded corner of the rim.
    const Vec2 corners[] = {{all.XMax(), all.YMax()}, {all.x, all.YMax()}, {all.x, all.y}, {all.XMax(), all.y}};
    for (const Vec2 corner : corners)
        for (int i = 0; i <= Steps; ++i) mesh.Vertex(corner, Color32(GetColor()));
    Join(mesh, rim, edge);

    // From the inside out: a soft edge one unit wide, gold, a line, then a glow that fades out at
    // 55. The gold from 0 to 10 hides the cover's inner edge, which lies at 5.
    const struct {
        float out;
        Color color;
    } rings[] = {{-1, Gold.WithAlpha(0)}, {0, Gold},         {10, Gold},
                 {11, Plate::Line},       {14, Plate::Line}, {15, Gold.WithAlpha(0.5f)},
                 {55, Gold.WithAlpha(0)}};
    uint16_t last = 0;
    for (const auto& ring : rings) {
        if (ring.out > 14 && !glows) break;
        const uint16_t loop = AddLoop(mesh, *hole, ring.out, ring.color);
        // 0 can stand for "no ring yet", as the rim and edge loops already take the first 88
        // vertices.
        if (last) Join(mesh, last, loop);
        last = loop;
    }
}

}  // namespace Vorlane
