#include "ui/Plate.h"

#include <algorithm>
#include <cmath>

#include "engine/Time.h"
#include "engine/ui/Canvas.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane {
namespace {

constexpr Color Line = Color::Hex(0x2A1320);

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

/// Rounded boxes, one on the other. Their rims fade over a pixel, so that they have no stairs.
class BoxPainter {
public:
    BoxPainter(UiMesh& mesh, float pixel, float largestRadius)
        : mesh(mesh), pixel(pixel), steps(std::clamp(int(largestRadius / 6), 4, 16)) {}

    void Add(Area area, float radius, std::span<const Stop> stops) {
        if (area.width <= pixel || area.height <= pixel) return;
        auto shade = [&](float y) { return ShadeAt(stops, (y - area.y) / area.height); };
        const float half = pixel / 2;
        AddSlices(Inset(area, half), radius - half, stops, shade);
        const int inner = AddLoop(Inset(area, half), radius - half, shade);
        Join(inner, AddLoop(Inset(area, -half), radius + half, [&](float y) { return shade(y).WithAlpha(0); }));
    }
    void Add(Area area, float radius, Color color) {
        const Stop plain[] = {{0, color}, {1, color}};
        Add(area, radius, plain);
    }

    /// Dark in the middle, nothing at its rim.
    void AddShadow(Area area, float radius, float strength) {
        constexpr float wide = 26;
        auto loop = [&](float out, float share) {
            const Color dark(0, 0, 0, strength * share);
            return AddLoop(Inset(area, -out), radius + out, [dark](float) { return dark; });
        };
        const int core = loop(-4, 1), half = loop(wide * 0.35f, 0.35f), rim = loop(wide, 0);
        for (int i = 1; i + 1 < 4 * (steps + 1); ++i) Triangle(core, core + i, core + i + 1);
        Join(core, half);
        Join(half, rim);
    }

private:
    void Triangle(int a, int b, int c) { mesh.Triangle(uint16_t(a), uint16_t(b), uint16_t(c)); }

    /// The points once around, counter-clockwise; returns the first.
    template <class F>
    int AddLoop(Area area, float radius, F shade) {
        const int first = int(mesh.vertices.size());
        radius = std::clamp(radius, 0.0f, std::min(area.width, area.height) / 2);
        const Vec2 low{area.x + radius, area.y + radius}, high{area.XMax() - radius, area.YMax() - radius};
        const Vec2 middles[] = {high, {low.x, high.y}, low, {high.x, low.y}};
        for (int corner = 0; corner < 4; ++corner)
            for (int i = 0; i <= steps; ++i) {
                const float turn = Pi / 2 * (float(corner) + float(i) / float(steps));
                const Vec2 at = middles[corner] + radius * Vec2(std::cos(turn), std::sin(turn));
                mesh.Vertex(at, Color32(shade(at.y)));
            }
        return first;
    }

    void Join(int inner, int outer) {
        const int count = 4 * (steps + 1);
        for (int i = 0; i < count; ++i) {
            const int next = (i + 1) % count;
            Triangle(inner + i, outer + i, outer + next);
            Triangle(inner + i, outer + next, inner + next);
        }
    }

    /// Level slices from the bottom up: a box may change its shade any number of times on the way.
    template <class F>
    void AddSlices(Area area, float radius, std::span<const Stop> stops, F shade) {
        radius = std::clamp(radius, 0.0f, std::min(area.width, area.height) / 2);
        const float middle = area.x + area.width / 2;
        int last = -1;
        auto slice = [&](float y, float inset) {
            const Color32 color(shade(y));
            const float reach = area.width / 2 - inset;
            const int left = mesh.Vertex({middle - reach, y}, color);
            const int right = mesh.Vertex({middle + reach, y}, color);
            if (last >= 0) Triangle(last, left, right), Triangle(last, right, last + 1);
            last = left;
        };
        auto corner = [&](int step) { return Pi / 2 * float(step) / float(steps); };
        for (int i = 0; i <= steps; ++i)
            slice(area.y + radius * (1 - std::cos(corner(i))), radius * (1 - std::sin(corner(i))));
        for (const Stop& stop : stops)
            if (const float y = stop.at * area.height; y > radius && y < area.height - radius) slice(area.y + y, 0);
        for (int i = steps; i >= 0; --i)
            slice(area.YMax() - radius * (1 - std::cos(corner(i))), radius * (1 - std::sin(corner(i))));
    }

    UiMesh& mesh;
    float pixel;
    int steps;  // of a round corner
};

}  // namespace

void Plate::SetLook(const PlateLook& to) {
    look = to;
    SetDirty();
}

void Plate::Fill(UiMesh& mesh) {
    const Area body = GetRect().Local();
    auto* canvas = Object().GetInParents<Canvas>();
    const float roundest = std::min({look.radius, body.width / 2, body.height / 2});
    BoxPainter boxes(mesh, canvas ? 1 / std::max(0.1f, canvas->Root().Scale()) : 1, roundest);
    if (look.shadow > 0) boxes.AddShadow({body.x, body.y - 15, body.width, body.height}, look.radius, look.shadow);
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

void Shade::Fill(UiMesh& mesh) {
    const Area area = GetRect().Local();
    const Stop stops[] = {{0, bottom}, {middleAt, middle.value_or(Lerp(bottom, top, middleAt))}, {1, top}};
    int last = -1;
    for (const Stop& stop : stops) {
        const float y = area.y + stop.at * area.height;
        const int left = mesh.Vertex({area.x, y}, Color32(stop.color));
        mesh.Vertex({area.XMax(), y}, Color32(stop.color));
        if (last >= 0) {
            mesh.Triangle(uint16_t(last), uint16_t(left), uint16_t(left + 1));
            mesh.Triangle(uint16_t(last), uint16_t(left + 1), uint16_t(last + 1));
        }
        last = left;
    }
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
