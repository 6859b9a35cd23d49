#include "scenes/Surroundings.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/Random.h"
#include "match/Pitch.h"
#include "match_fx/Crowd.h"
#include "scenes/Scenery.h"

namespace Vorlane {

using Match::Runtime::Crowd;
using namespace Shapes;

namespace {

// The stands are steps around the pitch, each a rounded rectangle a little wider and higher than the one before.
constexpr Vec2 BowlHalf{12.7f, 7.9f};
constexpr float BowlCorner = 2, StepDepth = 0.95f, StepHeight = 0.42f, FenceHeight = 0.75f;
constexpr int Steps = 5;  // more would be outside the widest phone's view

constexpr Vec3 Unlit{0};  // zero normal: not lit by the sun

/// Darkens a colour by its distance from the pitch. Stands aren't lit, so the vertex colours hold the shade.
Color32 Darken(Color32 color, int step) {
    constexpr Vec3 Night{15, 33, 46};
    const float dark = std::min(0.48f + 0.13f * float(step), 0.92f);
    const Vec3 lit(color.r, color.g, color.b);
    const Vec3 c = glm::mix(lit, Night, dark);
    return {uint8_t(c.x), uint8_t(c.y), uint8_t(c.z), 255};
}

struct BowlPoint {
    Vec2 place, outwards;
};

/// The rounded rectangle of the innermost step, widened by `wider`.
std::vector<BowlPoint> BowlOutline(float wider) {
    constexpr int CornerSteps = 8;
    constexpr Vec2 Signs[]{{1, 1}, {-1, 1}, {-1, -1}, {1, -1}};
    std::vector<BowlPoint> outline;
    for (int corner = 0; corner < 4; ++corner)
        for (int i = 0; i <= CornerSteps; ++i) {
            const float angle = (float(corner) + float(i) / CornerSteps) * Pi / 2;
            const Vec2 out{std::cos(angle), std::sin(angle)};
            outline.push_back({Signs[corner] * (BowlHalf - BowlCorner) + out * (BowlCorner + wider), out});
        }
    outline.push_back(outline.front());
    return outline;
}

/// A strip of quads between two outlines with equally many points; visible from above and from inside.
void AddBand(Mesh& mesh, const std::vector<BowlPoint>& inner, float innerY, const std::vector<BowlPoint>& outer,
             float outerY, Color32 innerColor, Color32 outerColor) {
    const auto first = uint32_t(mesh.vertices.size());
    for (size_t i = 0; i < inner.size(); ++i) {
        mesh.AddVertex({inner[i].place.x, innerY, inner[i].place.y}, Unlit, inner[i].place, innerColor);
        mesh.AddVertex({outer[i].place.x, outerY, outer[i].place.y}, Unlit, outer[i].place, outerColor);
    }
    for (uint32_t i = first; i + 3 < mesh.vertices.size(); i += 2) mesh.AddQuad(i, i + 2, i + 3, i + 1);
}

float StepTop(int step) {
    return FenceHeight - 0.2f + StepHeight * float(step);
}

void AddSteps(Mesh& stands) {
    constexpr Color32 Tread{150, 112, 112, 255}, Riser{84, 56, 66, 255};
    for (int i = 0; i < Steps; ++i) {
        const auto inner = BowlOutline(StepDepth * float(i)), outer = BowlOutline(StepDepth * float(i + 1));
        const float y = StepTop(i);
        AddBand(stands, inner, i ? StepTop(i - 1) : 0, inner, y, Darken(Riser, i + 1), Darken(Riser, i));
        AddBand(stands, inner, y, outer, y, Darken(Tread, i), Darken(Tread, i + 1));
    }
}

/// Painted panels between the lawn and the stands, in the colours of the kingdoms.
void AddFence(Mesh& stands) {
    constexpr Color32 Panels[]{{232, 84, 62, 255},   {250, 244, 228, 255}, {38, 132, 140, 255},
                               {250, 244, 228, 255}, {245, 178, 52, 255},  {250, 244, 228, 255}};
    const auto outline = BowlOutline(-0.12f);
    int panel = 0;
    for (size_t i = 0; i + 1 < outline.size(); ++i) {
        const Vec2 from = outline[i].place, to = outline[i + 1].place;
        const int pieces = std::max(1, int(glm::distance(from, to) / 1.5f + 0.5f));
        for (int p = 0; p < pieces; ++p) {
            const BowlPoint a{glm::mix(from, to, float(p) / float(pieces)), outline[i].outwards};
            const BowlPoint b{glm::mix(from, to, float(p + 1) / float(pieces)), outline[i + 1].outwards};
            const Color32 paint = Panels[size_t(pieces > 1 ? panel++ : int(i / 3)) % std::size(Panels)];
            AddBand(stands, {a, b}, 0, {a, b}, FenceHeight, Darken(paint, 3), Darken(paint, 1));
            const auto behind = [](BowlPoint q) { return BowlPoint{q.place + q.outwards * 0.14f, q.outwards}; };
            AddBand(stands, {a, b}, FenceHeight, {behind(a), behind(b)}, FenceHeight, Darken(paint, 0),
                    Darken(paint, 0));
        }
    }
}

// --- spectators: flat ellipses that face the camera, whose direction never changes ---

constexpr Vec3 ToCamera{0, 0.907f, -0.421f}, Upright{0, 0.421f, 0.907f};

/// An ellipse, lighter in its middle so that it looks like a ball.
void AddRound(Mesh& mesh, Vec3 centre, Vec2 half, Color32 color) {
    constexpr int Sides = 8;
    const auto shaded = [color](float share) {
        return Color32{uint8_t(float(color.r) * share), uint8_t(float(color.g) * share),
                       uint8_t(float(color.b) * share), 255};
    };
    const Vec3 lightest = centre + Upright * (half.y * 0.3f) - Right * (half.x * 0.25f);
    const uint32_t middle = mesh.AddVertex(lightest, Unlit, Vec2(0), shaded(1));
    for (int i = 0; i < Sides; ++i) {
        const float angle = 2 * Pi * (float(i) + 0.5f) / Sides;
        const Vec3 out = Right * (half.x * std::cos(angle)) + Upright * (half.y * std::sin(angle));
        mesh.AddVertex(centre + out, Unlit, Vec2(0), shaded(0.66f + 0.14f * std::sin(angle)));
    }
    for (uint32_t i = 0; i < Sides; ++i) mesh.AddTriangle(middle, middle + 1 + (i + 1) % Sides, middle + 1 + i);
}

void AddSpectator(Mesh& crowd, Vec3 feet, int step, Random& random) {
    constexpr Color32 Shirts[]{{232, 84, 62, 255},  {245, 178, 52, 255}, {38, 132, 140, 255}, {250, 240, 220, 255},
                               {104, 72, 150, 255}, {70, 150, 84, 255},  {236, 120, 60, 255}, {52, 92, 160, 255}};
    constexpr Color32 Skins[]{{92, 56, 40, 255}, {128, 82, 56, 255}, {168, 112, 76, 255}, {214, 164, 122, 255}};
    const Color32 shirt = Shirts[random.Range(0, int(std::size(Shirts)))];
    const Color32 skin = Skins[random.Range(0, int(std::size(Skins)))];
    const float size = random.Range(0.9f, 1.1f);
    const Vec3 shoulders = feet + ToCamera * 0.3f;
    AddRound(crowd, shoulders, Vec2{0.27f, 0.2f} * size, Darken(shirt, step));
    AddRound(crowd, shoulders + ToCamera * 0.1f + Upright * (0.15f * size), Vec2(0.155f * size), Darken(skin, step));
}

constexpr size_t Stands = 4;

/// 0 left, 1 right, 2 near, 3 far.
size_t StandAt(Vec2 place) {
    if (std::abs(place.x) > BowlHalf.x - BowlCorner) return place.x < 0 ? 0 : 1;
    return place.y < 0 ? 2 : 3;
}

/// Each spectator belongs to a random group, so that neighbours rarely jump together. Each stand has its own meshes: a
/// jump then redraws only that stand, and the long sides are off screen on most phones.
void AddCrowd(Scene& scene) {
    Random random(20);  // fixed seed: the same crowd in every match
    std::array<std::shared_ptr<Mesh>, Stands * Crowd::Groups> groups;
    for (auto& group : groups) group = std::make_shared<Mesh>("Public");
    for (int step = 0; step < Steps; ++step) {
        const auto outline = BowlOutline(StepDepth * (float(step) + 0.5f));
        // Along the row: where this side begins, and where the next spectator sits.
        float passed = 0, next = random.Range(0.2f, 0.6f);
        for (size_t i = 0; i + 1 < outline.size(); ++i) {
            const Vec2 from = outline[i].place, side = outline[i + 1].place - from;
            const float length = glm::length(side);
            for (; next < passed + length; next += random.Range(0.5f, 0.64f)) {
                const Vec2 place = from + side * ((next - passed) / length);
                const bool aisle = std::abs(std::remainder(place.x, 6.5f)) < 0.35f && std::abs(place.y) > BowlHalf.y;
                if (aisle || random.Value() < 0.06f) continue;
                const size_t group = StandAt(place) * Crowd::Groups + size_t(random.Range(0, int(Crowd::Groups)));
                AddSpectator(*groups[group], {place.x, StepTop(step), place.y}, step, random);
            }
            passed += length;
        }
    }
    const auto paint = Material::Make("Public", "Matte");
    auto& crowd = scene.Add("Foule").Add<Crowd>();
    for (const auto& group : groups) crowd.people.push_back(AddMesh(scene, group, paint, false).Object());
}

// --- between pitch and stands ---

/// A ring: the pitch covers the middle.
void AddFlagstones(Scene& scene) {
    constexpr Vec2 Inside{Match::Pitch::HalfLength + 0.3f, Match::Pitch::HalfWidth + 0.3f};
    const auto outer = BowlOutline(0);
    auto inner = outer;
    for (BowlPoint& point : inner) point.place = glm::clamp(point.place, -Inside, Inside);
    auto ground = std::make_shared<Mesh>("TerrainBG");
    AddBand(*ground, inner, -0.02f, outer, -0.02f, {236, 232, 226, 255}, {118, 124, 134, 255});
    AddMesh(scene, ground, MakeMaterial("Ground", "Dalles", Color::Hex(0xFFE2B8), "flagstones", 0.42f), false);
}

void AddBushes(Scene& scene) {
    auto bushes = std::make_shared<Mesh>("Buissons");
    Random random(7);
    constexpr Color32 Leaves[]{{62, 118, 58, 255}, {80, 138, 62, 255}, {48, 98, 60, 255}};
    for (float side : {-1.0f, 1.0f})
        for (float end : {-1.0f, 1.0f})
            for (int i = 0; i < 4; ++i) {
                const Vec3 place{side * random.Range(11.3f, 12.1f), random.Range(0.1f, 0.3f),
                                 end * random.Range(4.6f, 6.8f)};
                AddBush(*bushes, place, random.Range(0.3f, 0.5f), Leaves[random.Range(0, 3)]);
            }
    AddMesh(scene, bushes, Material::Make("Buissons", "Matte"), true);
}

}  // namespace

void BuildSurroundings(Scene& scene) {
    AddFlagstones(scene);
    AddBushes(scene);
    auto stands = std::make_shared<Mesh>("Tribunes");
    AddFence(*stands);
    AddSteps(*stands);
    AddMesh(scene, stands, Material::Make("Tribunes", "Matte"), false);
    AddCrowd(scene);
}

}  // namespace Vorlane
