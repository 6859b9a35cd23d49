/*
 * Fills the meshes of three UI shapes: plates, gradients and turning rays. Plate::Fill turns its
 * look into a list of nested boxes, from the outside in, and BoxPainter draws them in that order,
 * after the shadow and before the gloss. All outlines made for one box have the same number of
 * points in the same order, and Join relies on this to connect them by index. SetLook marks the
 * plate dirty after a change, and Rays does the same in each frame while it turns.
 */
#include "ui/Plate.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <ranges>
#include <span>

#include "engine/Time.h"
#include "engine/ui/Canvas.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane {
namespace {

// A gradient needs at least two stops, sorted upwards from 0 to 1, because Box::At takes the first
// one that isn't below the point.
struct Stop {
    float at;  // 0 bottom, 1 top
    Color color;
};

constexpr Stop Gold[] = {
    {0, Color::Hex(0xA5571A)}, {0.25f, Color::Hex(0xE8962A)}, {0.75f, Color::Hex(0xFFD15C)}, {1, Color::Hex(0xFFF0B0)}};

// A negative `by` enlarges the area; the outer edges of boxes and shadows use this. A size never
// falls below 0.
Area Inset(Area area, float by) {
    return {area.x + by, area.y + by, std::max(0.0f, area.width - 2 * by), std::max(0.0f, area.height - 2 * by)};
}

/// A rounded box with a vertical gradient. A plate consists of several, stacked.
struct Box {
    Area area;
    float radius;
    std::span<const Stop> stops;

    // Needs a height above 0. Halfway up a Gold box, the point lies between the stops at 0.25 and
    // 0.75 and gets an even mixture of them. Above the box the last stop's colour counts.
    Color At(float y) const {
        const float at = (y - area.y) / area.height;
        for (size_t i = 1; i < stops.size(); ++i)
            if (at <= stops[i].at)
                return Lerp(stops[i - 1].color, stops[i].color,
                            (at - stops[i - 1].at) / std::max(1e-4f, stops[i].at - stops[i - 1].at));
        return stops.back().color;
    }
};

/// Draws rounded boxes whose edges fade over one pixel, for antialiasing.
class BoxPainter {
public:
    // `pixel` is the size of a screen pixel in the mesh's units. Corners get a step for every 6
    // units of radius: 48 gives 8, while a radius of 10 still gets 4.
    BoxPainter(UiMesh& mesh, float pixel, float largestRadius)
        : mesh(mesh), pixel(pixel), steps(std::clamp(int(largestRadius / 6), 4, 16)) {}

    /// `cover` is the box drawn on top of this one: only the ring around it is drawn, unless the cover is less than
    /// half as high.
    void Add(const Box& box, const Box* cover) {
        // Too thin to take off half a pixel on each side.
        if (box.area.width <= pixel || box.area.height <= pixel) return;
        const float half = pixel / 2;
        const bool ring = cover && cover->area.width > 3 * pixel && cover->area.height > box.area.height / 2;
        if (!ring) AddSlices(Inset(box.area, half), box.radius - half, box);
        const int inner = AddLoop(Inset(box.area, half), box.radius - half, box);
        // The ring reaches one pixel under the cover, so that the cover's fading edge blends with
        // this box and not with what lies behind.
        if (ring) Join(AddLoop(Inset(cover->area, pixel), cover->radius - pixel, box), inner, box);
        // Alpha falls to 0 from half a pixel inside the true edge to half a pixel outside.
        Join(inner, AddLoop(Inset(box.area, -half), box.radius + half, box, 0), box);
    }

    /// A soft shadow that fades out towards its edge.
    void AddShadow(const Box& box, const Box* cover) {
        constexpr float wide = 26, dark = 4;
        auto loop = [&](float out, float share) {
            return AddLoop(Inset(box.area, -out), box.radius + out, box, share);
        };
        // The shadow is full 4 units inside the edge, has 35 % left at 26 * 0.35 = 9.1 outside,
        // and ends at 26. The loop between makes it fall quickly first and slowly after.
        const int core = loop(-dark, 1), half = loop(wide * 0.35f, 0.35f), rim = loop(wide, 0);
        const float under = dark + pixel;  // smaller than the core, so that the triangles don't overlap
        // A large cover hides the middle, which is then left out. Otherwise a fan from the first
        // point fills the core; this works because the outline is convex.
        if (cover && std::min(cover->area.width, cover->area.height) > 40)
            Join(AddLoop(Inset(cover->area, under), cover->radius - under, box), core, box);
        else
            for (int i = 1; i + 1 < LoopSize(box); ++i) Triangle(core, core + i, core + i + 1);
        Join(core, half, box);
        Join(half, rim, box);
    }

private:
    // Indices are cut to 16 bits, so one mesh must stay within 65536 vertices.
    void Triangle(int a, int b, int c) { mesh.Triangle(uint16_t(a), uint16_t(b), uint16_t(c)); }

    // Must match what AddLoop adds: the corner points, and each inner stop once on the left and
    // once on the right. With 8 steps and Gold's 4 stops that is 4 * 9 + 2 * 2 = 40.
    int LoopSize(const Box& box) const { return 4 * (steps + 1) + 2 * int(box.stops.size() - 2); }

    /// Adds the outline's vertices, counter-clockwise, in the box's colours; returns the first index.
    int AddLoop(Area area, float radius, const Box& box, float alpha = 1) {
        const int first = int(mesh.vertices.size());
        // Insets can make the radius negative, and a look can ask for too much. Half of the
        // shorter side gives fully round ends.
        radius = std::clamp(radius, 0.0f, std::min(area.width, area.height) / 2);
        const Vec2 low{area.x + radius, area.y + radius}, high{area.XMax() - radius, area.YMax() - radius};
        auto add = [&](Vec2 at) {
            const Color color = box.At(at.y);
            mesh.Vertex(at, Color32(color.WithAlpha(color.a * alpha)));
        };
        auto addSide = [&](float x, const Stop& stop) {
            // The height comes from the box, not from this loop, so that a stop lies level in all
            // loops. One that falls into a corner moves to the corner's end instead of being
            // dropped, which keeps the number of points equal.
            add({x, std::clamp(box.area.y + stop.at * box.area.height, low.y, high.y)});
        };
        const auto between = box.stops.subspan(1, box.stops.size() - 2);
        // Starts at the upper right, where the angles 0 to 90 degrees belong, and goes on
        // counter-clockwise.
        const Vec2 middles[] = {high, {low.x, high.y}, low, {high.x, low.y}};
        for (int corner = 0; corner < 4; ++corner) {
            for (int i = 0; i <= steps; ++i) {
                const float turn = Pi / 2 * (float(corner) + float(i) / float(steps));
                add(middles[corner] + radius * Vec2(std::cos(turn), std::sin(turn)));
            }
            // After the upper left corner the outline runs down, so the stops come in reverse.
            // After the lower right corner it runs up.
            if (corner == 1)
                for (const Stop& stop : std::views::reverse(between)) addSide(area.x, stop);
            if (corner == 3)
                for (const Stop& stop : between) addSide(area.XMax(), stop);
        }
        return first;
    }

    void Join(int inner, int outer, const Box& box) {
        const int count = LoopSize(box);
        for (int i = 0; i < count; ++i) {
            // The last point connects back to the first and closes the ring.
            const int next = (i + 1) % count;
            Triangle(inner + i, outer + i, outer + next);
            Triangle(inner + i, outer + next, inner + next);
        }
    }

    /// Fills the box with horizontal slices, so that the gradient can have any number of stops.
    void AddSlices(Area area, float radius, const Box& box) {
        radius = std::clamp(radius, 0.0f, std::min(area.width, area.height) / 2);
        const float middle = area.x + area.width / 2;
        int last = -1;
        auto slice = [&](float y, float inset) {
            const Color32 color(box.At(y));
            const float reach = area.width / 2 - inset;
            const int left = mesh.Vertex({middle - reach, y}, color);
            const int right = mesh.Vertex({middle + reach, y}, color);
            // Each slice adds its left and right vertex in a row, so `last + 1` is the right end
            // of the slice below.
            if (last >= 0) Triangle(last, left, right), Triangle(last, right, last + 1);
            last = left;
        };
        auto corner = [&](int step) { return Pi / 2 * float(step) / float(steps); };
        // Step 0 is the bottom edge, shortened by the radius at both ends; the last step is one
        // radius higher at full width.
        for (int i = 0; i <= steps; ++i)
            slice(area.y + radius * (1 - std::cos(corner(i))), radius * (1 - std::sin(corner(i))));
        // Stops within the corners' height get no slice of their own: slices must come in rising
        // order, and here they have the full width.
        for (const Stop& stop : box.stops)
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
    const Stop line[] = {{0, Line}, {1, Line}}, edge[] = {{0, look.edge}, {1, look.edge}},
               face[] = {{0, look.bottom}, {1, look.top}};
    // At most five: line, gold, second line, edge and face.
    std::array<Box, 5> boxes;
    size_t count = 0;
    Area inner = body;
    float radius = look.radius;
    auto add = [&](std::span<const Stop> stops) { boxes[count++] = {inner, radius, stops}; };
    // The radius shrinks along with the area, so that the corners keep a common centre and the
    // border an even width.
    auto shrink = [&](float by) { inner = Inset(inner, by), radius -= by; };
    if (look.line > 0) add(line);
    shrink(look.line);
    if (look.golden) {
        add(Gold);
        shrink(10);
        add(line);
        shrink(4);
    }
    if (look.depth > 0) add(edge);
    // The face starts higher than the edge, which stays visible below it as a strip of `depth`. If
    // no height is left, the painter skips the face.
    inner.y += look.depth;
    inner.height -= look.depth;
    add(face);

    auto* canvas = Object().GetInParents<Canvas>();
    const float roundest = std::min({look.radius, body.width / 2, body.height / 2});
    // At a canvas scale of 2, a pixel is 0.5 units.
    BoxPainter painter(mesh, canvas ? 1 / std::max(0.1f, canvas->Root().Scale()) : 1, roundest);
    // Hidden parts may be left out only when everything above is opaque; otherwise the gaps would
    // show through.
    const bool covers = !Faded() && std::min({GetColor().a, look.edge.a, look.bottom.a, look.top.a}) >= 1;
    if (look.shadow > 0) {
        const Color dark(0, 0, 0, look.shadow);
        const Stop shadow[] = {{0, dark}, {1, dark}};
        painter.AddShadow({{body.x, body.y - 15, body.width, body.height}, look.radius, shadow},
                          covers ? &boxes[0] : nullptr);
    }
    for (size_t i = 0; i < count; ++i) painter.Add(boxes[i], covers && i + 1 < count ? &boxes[i + 1] : nullptr);
    const float margin = std::max(10.0f, radius * 0.75f);
    if (look.gloss > 0 && inner.width > 3 * margin) {
        const Color light(1, 1, 1, look.gloss);
        const Stop gloss[] = {{0, light}, {1, light}};
        // A strip 5 high with round ends, 4 below the face's upper edge. The margin keeps it clear
        // of the corners: a face radius of 40 gives 30 on each side.
        painter.Add({{inner.x + margin, inner.YMax() - 9, inner.width - 2 * margin, 5}, 2.5f, gloss}, nullptr);
    }
    if (GetColor() == Color::White) return;
    // The tint applies to the finished mesh, so it also colours the shadow and the gloss.
    for (UiVertex& vertex : mesh.vertices) vertex.color = Color32(Color(vertex.color) * GetColor());
}

void Shade::Fill(UiMesh& mesh) {
    const Area area = GetRect().Local();
    // Without a middle colour, the mixture at that height is used, which makes one even gradient
    // from bottom to top.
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
    // Rays and gaps are equally wide: 12 rays give 15 degrees each. The tips lie on the circle
    // through the rectangle's corners.
    const float reach = Length(GetRect().Size()) / 2, wide = Pi / float(count);
    const bool still = UiExperiencePreferences::ReducedMotion();
    // Reduced to a single turn before the conversion to float, which would be too coarse for large
    // angles.
    const float turn = still ? 0 : float(std::fmod(Time::RealNow() * turning, 360.0)) * DegToRad;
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
    // Rays that stand still keep their mesh.
    if (turning != 0 && !UiExperiencePreferences::ReducedMotion()) SetDirty();
}

}  // namespace Vorlane
