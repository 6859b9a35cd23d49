#include "ui/Plate.h"

#include <algorithm>
#include <cmath>

#include "engine/Time.h"
#include "engine/ui/Canvas.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane {
namespace {

constexpr Color Line = Color::Hex(0x2A1320);
constexpr int Steps = 6;  // of a round corner
constexpr int LoopPoints = 4 * (Steps + 1);

struct Stop {
    float at;  // 0 below, 1 above
    Color color;
};

Area Inset(Area area, float by) {
    return {area.x + by, area.y + by, std::max(0.0f, area.width - 2 * by), std::max(0.0f, area.height - 2 * by)};
}

Color ShadeAt(std::span<const Stop> shades, float at) {
    for (size_t i = 1; i < shades.size(); ++i)
        if (at <= shades[i].at)
            return Lerp(shades[i - 1].color, shades[i].color,
                        (at - shades[i - 1].at) / std::max(1e-4f, shades[i].at - shades[i - 1].at));
    return shades.back().color;
}

/// The points of a rounded box, counter-clockwise. `shade` gives each its colour.
template <class F>
uint16_t AddLoop(UiMesh& mesh, Area area, float radius, F shade) {
    const int first = int(mesh.vertices.size());
    radius = std::clamp(radius, 0.0f, std::min(area.width, area.height) / 2);
    const Vec2 low{area.x + radius, area.y + radius}, high{area.XMax() - radius, area.YMax() - radius};
    const Vec2 middles[] = {high, {low.x, high.y}, low, {high.x, low.y}};
    for (int corner = 0; corner < 4; ++corner)
        for (int i = 0; i <= Steps; ++i) {
            const float turn = Pi / 2 * (float(corner) + float(i) / Steps);
            const Vec2 at = middles[corner] + radius * Vec2(std::cos(turn), std::sin(turn));
            mesh.Vertex(at, Color32(shade(at.y)));
        }
    return uint16_t(first);
}

void Join(UiMesh& mesh, uint16_t inner, uint16_t outer) {
    for (int i = 0; i < LoopPoints; ++i) {
        const int next = (i + 1) % LoopPoints;
        mesh.Triangle(uint16_t(inner + i), uint16_t(outer + i), uint16_t(outer + next));
        mesh.Triangle(uint16_t(inner + i), uint16_t(outer + next), uint16_t(inner + next));
    }
}

/// Rounded boxes, one on the other. Their rims fade over a pixel, so that they have no stairs.
class BoxPainter {
public:
    BoxPainter(UiMesh& mesh, float pixel) : mesh(mesh), pixel(pixel) {}

    void Add(Area area, float radius, std::span<const Stop> shades) {
        if (area.width <= pixel || area.height <= pixel) return;
        auto shade = [&](float y) { return ShadeAt(shades, (y - area.y) / area.height); };
        const float half = pixel / 2;
        AddSlices(Inset(area, half), radius - half, shades, shade);
        const uint16_t inner = AddLoop(mesh, Inset(area, half), radius - half, shade);
        const uint16_t outer =
            AddLoop(mesh, Inset(area, -half), radius + half, [&](float y) { return shade(y).WithAlpha(0); });
        Join(mesh, inner, outer);
    }
    void Add(Area area, float radius, Color color) {
        const Stop plain[] = {{0, color}, {1, color}};
        Add(area, radius, plain);
    }

private:
    /// Level slices from the bottom up: a box may change its shade any number of times on the way.
    template <class F>
    void AddSlices(Area area, float radius, std::span<const Stop> shades, F shade) {
        radius = std::clamp(radius, 0.0f, std::min(area.width, area.height) / 2);
        const float middle = area.x + area.width / 2;
        int last = -1;
        auto slice = [&](float y, float inset) {
            const Color32 color(shade(y));
            const float reach = area.width / 2 - inset;
            const uint16_t left = mesh.Vertex({middle - reach, y}, color);
            const uint16_t right = mesh.Vertex({middle + reach, y}, color);
            if (last >= 0) {
                mesh.Triangle(uint16_t(last), left, right);
                mesh.Triangle(uint16_t(last), right, uint16_t(last + 1));
            }
            last = left;
        };
        auto corner = [&](int step) { return Pi / 2 * float(step) / Steps; };
        for (int i = 0; i <= Steps; ++i)
            slice(area.y + radius * (1 - std::cos(corner(i))), radius * (1 - std::sin(corner(i))));
        for (const Stop& stop : shades)
            if (const float y = stop.at * area.height; y > radius && y < area.height - radius) slice(area.y + y, 0);
        for (int i = Steps; i >= 0; --i)
            slice(area.YMax() - radius * (1 - std::cos(corner(i))), radius * (1 - std::sin(corner(i))));
    }

    UiMesh& mesh;
    float pixel;
};

}  // namespace

void Plate::SetLook(const PlateLook& to) {
    look = to;
    SetDirty();
}

void Plate::Fill(UiMesh& mesh) {
    const Area body = GetRect().Local();
    auto* canvas = Object().GetInParents<Canvas>();
    BoxPainter boxes(mesh, canvas ? 1 / std::max(0.1f, canvas->Root().Scale()) : 1);
    if (look.shadow > 0) AddShadow(mesh, body);
    if (look.line > 0) boxes.Add(body, look.radius, Line);
    Area inner = Inset(body, look.line);
    float radius = look.radius - look.line;
    if (look.golden) {
        const Stop gold[] = {{0, Color::Hex(0xA5571A)},
                              {0.25f, Color::Hex(0xE8962A)},
                              {0.75f, Color::Hex(0xFFD15C)},
                              {1, Color::Hex(0xFFF0B0)}};
        boxes.Add(inner, radius, gold);
        boxes.Add(Inset(inner, 10), radius - 10, Line);
        inner = Inset(inner, 14);
        radius -= 14;
    }
    if (look.depth > 0) boxes.Add(inner, radius, look.edge);
    inner.y += look.depth;
    inner.height -= look.depth;
    const Stop face[] = {{0, look.bottom}, {1, look.top}};
    boxes.Add(inner, radius, face);
    const float margin = std::max(10.0f, radius * 0.75f);
    if (look.gloss > 0 && inner.width > 3 * margin)
        boxes.Add({inner.x + margin, inner.YMax() - 9, inner.width - 2 * margin, 5}, 2.5f, Color(1, 1, 1, look.gloss));
    if (GetColor() == Color::White) return;
    for (UiVertex& vertex : mesh.vertices) vertex.color = Color32(Color(vertex.color) * GetColor());
}

void Plate::AddShadow(UiMesh& mesh, Area body) const {
    constexpr float wide = 26, down = 15;
    body.y -= down;
    auto loop = [&](float out, float share) {
        const Color dark(0, 0, 0, look.shadow * share);
        return AddLoop(mesh, Inset(body, -out), look.radius + out, [dark](float) { return dark; });
    };
    const uint16_t core = loop(-4, 1), half = loop(wide * 0.35f, 0.35f), rim = loop(wide, 0);
    for (int i = 1; i + 1 < LoopPoints; ++i) mesh.Triangle(core, uint16_t(core + i), uint16_t(core + i + 1));
    Join(mesh, core, half);
    Join(mesh, half, rim);
}

void Shade::Fill(UiMesh& mesh) {
    const Area area = GetRect().Local();
    const uint16_t first = mesh.Vertex({area.x, area.y}, Color32(bottom));
    mesh.Vertex({area.x, area.YMax()}, Color32(top));
    mesh.Vertex({area.XMax(), area.YMax()}, Color32(top));
    mesh.Vertex({area.XMax(), area.y}, Color32(bottom));
    mesh.Triangle(first, uint16_t(first + 1), uint16_t(first + 2));
    mesh.Triangle(first, uint16_t(first + 2), uint16_t(first + 3));
}

void Rays::Fill(UiMesh& mesh) {
    const Vec2 middle = GetRect().Local().Centre();
    const float reach = Length(GetRect().Size()) / 2, wide = Pi / float(count);
    const float turn = UiExperiencePreferences::ReducedMotion() ? 0 : Time::RealNow() * turning * DegToRad;
    const Color32 bright(GetColor()), faded(GetColor().WithAlpha(0));
    for (int i = 0; i < count; ++i) {
        const float at = turn + 2 * wide * float(i);
        const uint16_t centre = mesh.Vertex(middle, bright);
        const uint16_t left = mesh.Vertex(middle + reach * Vec2(std::cos(at), std::sin(at)), faded);
        const uint16_t right = mesh.Vertex(middle + reach * Vec2(std::cos(at + wide), std::sin(at + wide)), faded);
        mesh.Triangle(centre, right, left);
    }
}

void Rays::OnFrame() {
    if (turning != 0 && !UiExperiencePreferences::ReducedMotion()) SetDirty();
}

}  // namespace Vorlane
