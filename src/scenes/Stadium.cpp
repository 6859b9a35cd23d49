/*
 * Draws the pitch and its frame: banded lawn, painted lines, wooden borders with stone corners,
 * and two goals with nets. BuildStadium runs the steps, and each collects its shapes in meshes of
 * its own before handing them to AddMesh, usually one mesh per material. The measures shared with
 * the match come from Match::Pitch and PitchModel, so what is seen follows them. Most helpers
 * build one side and are called with a sign of -1 or 1, which mirrors the positions along x or z.
 */
#include "scenes/Stadium.h"

#include <cmath>

#include "engine/Resources.h"
#include "match/Pitch.h"
#include "match_fx/PowerPitchSurface.h"
#include "match_scene/PitchModel.h"
#include "scenes/Scenery.h"
#include "scenes/Surroundings.h"

namespace Vorlane {

using Match::Runtime::PitchModel;
using namespace Shapes;

namespace {

constexpr float HalfLength = Match::Pitch::HalfLength, HalfWidth = Match::Pitch::HalfWidth;
constexpr float GoalHalfWidth = Match::Pitch::GoalHalfWidth, GoalDepth = Match::Pitch::GoalDepth;
constexpr float GoalHeight = PitchModel::BarHeight;
constexpr float CornerRadius = Match::Pitch::CornerRadius;
constexpr float WallThickness = PitchModel::WallThickness, WallHeight = 0.42f;
// LineHeight lifts the markings just above the lawn at y = 0; at equal height the two surfaces
// would flicker through each other.
constexpr float LineWidth = 0.09f, LineHeight = 0.012f, LineInset = 0.12f;

// --- the pitch ---

void AddLawn(Scene& scene) {
    constexpr int Bands = 10;
    constexpr Color32 Greens[]{{255, 255, 255, 255}, {219, 229, 210, 255}};
    constexpr float Width = 2 * HalfLength / Bands;
    auto lawn = std::make_shared<Mesh>("Terrain");
    for (int i = 0; i < Bands; ++i) {
        // Each stripe runs along z and is as wide as its band, so x is the middle of the band: the
        // first lies half a width inside the end of the pitch.
        const float x = -HalfLength + Width * (float(i) + 0.5f);
        AddStripe(*lawn, {x, -HalfWidth}, {x, HalfWidth}, Width, 0, Greens[i % 2]);
    }
    for (float side : {-1.0f, 1.0f})  // the goals' floor
        AddStripe(*lawn, {side * (HalfLength + GoalDepth / 2), -GoalHalfWidth},
                  {side * (HalfLength + GoalDepth / 2), GoalHalfWidth}, GoalDepth, 0, Greens[1]);
    // Texture coordinates are positions in units, so 0.25 tiles per unit repeats the picture every
    // four units, across bands and goal floors without a break.
    Renderer& floor =
        AddMesh(scene, lawn, MakeMaterial("Ground", "Ground 1", Color::Hex(0x86C84B), "stadium_ongola", 0.25f), false);
    floor.AddSibling<Match::Runtime::PowerPitchSurface>();
}

void AddEndLines(Mesh& lines, float side) {
    // Measures from the end line towards the centre, so the same numbers serve both ends.
    const auto at = [side](float fromEnd, float z) { return Vec2{side * (HalfLength - fromEnd), z}; };
    constexpr float Edge = LineWidth / 2;
    for (Vec2 box : {Vec2{3.2f, 3.3f}, Vec2{1.5f, 2.15f}}) {  // penalty area, goal area: depth and half width
        // The front line is longer by half a line width at both ends, to fill the corners where it
        // meets the side lines. For the half width 3.3 it reaches 3.345, the outer edge of those
        // lines.
        AddStripe(lines, at(box.x, -box.y - Edge), at(box.x, box.y + Edge), LineWidth, LineHeight);
        for (float end : {-1.0f, 1.0f})
            AddStripe(lines, at(0, end * box.y), at(box.x, end * box.y), LineWidth, LineHeight);
    }
    const float middle = side > 0 ? 180.0f : 0.0f;  // towards the centre
    // Centred on the front line of the penalty area, so this half circle bulges out towards the
    // centre.
    AddArc(lines, at(3.2f, 0), 1, LineWidth, middle - 90, middle + 90, LineHeight);
    // A width of twice the radius puts the inner edge at zero, which makes a filled spot instead
    // of a ring.
    AddArc(lines, at(2.35f, 0), 0.05f, 0.1f, 0, 360, LineHeight);
    for (float end : {-1.0f, 1.0f}) {
        // Picks the quarter that points to the corner: 0 to 90 degrees for +x and +z, 90 to 180
        // for -x and +z, 180 to 270 for -x and -z, and 270 to 360 for +x and -z.
        const float from = side > 0 ? (end > 0 ? 0.0f : 270.0f) : (end > 0 ? 90.0f : 180.0f);
        AddArc(lines, at(CornerRadius, end * (HalfWidth - CornerRadius)), CornerRadius - LineInset, LineWidth, from,
               from + 90, LineHeight);
    }
}

void AddLines(Scene& scene) {
    auto lines = std::make_shared<Mesh>("Lignes");
    constexpr float X = HalfLength - LineInset, Z = HalfWidth - LineInset;
    // The straight lines stop where the corner arcs begin. Those arcs have the radius CornerRadius
    // - LineInset, so they meet the lines exactly at X and Z.
    constexpr float StraightX = HalfLength - CornerRadius, StraightZ = HalfWidth - CornerRadius;
    for (float side : {-1.0f, 1.0f}) {
        AddStripe(*lines, {-StraightX, side * Z}, {StraightX, side * Z}, LineWidth, LineHeight);
        AddStripe(*lines, {side * X, -StraightZ}, {side * X, StraightZ}, LineWidth, LineHeight);
        AddEndLines(*lines, side);
    }
    AddStripe(*lines, {0, -Z}, {0, Z}, LineWidth, LineHeight);
    AddArc(*lines, {0, 0}, 1.75f, LineWidth, 0, 360, LineHeight);
    AddArc(*lines, {0, 0}, 0.08f, 0.16f, 0, 360, LineHeight);
    AddMesh(scene, lines, MakeMaterial("Ground", "Lignes", Color::Hex(0xF8FBEF)), false);
}

/// Fills a corner of the pitch outside the quarter circle along which the ball rolls.
void AddRoundCorner(Mesh& stone, float side, float end) {
    constexpr int Cuts = 12;
    // Slightly higher than the wooden walls, so that the two tops don't lie in one plane where
    // they overlap.
    constexpr float Height = WallHeight + 0.03f;
    const auto panel = [&](Vec3 a, Vec3 b, Vec3 c, Vec3 d, Vec3 normal) {
        const uint32_t first = stone.AddVertex(a, normal);
        stone.AddVertex(b, normal), stone.AddVertex(c, normal), stone.AddVertex(d, normal);
        // One mirrored axis reverses the winding and two cancel out, so the product of the signs
        // decides.
        if (side * end > 0)  // mirrored corners need the opposite winding
            stone.AddQuad(first, first + 1, first + 2, first + 3);
        else
            stone.AddQuad(first, first + 3, first + 2, first + 1);
    };
    // Cut 0 lies on the end line and cut 12 on the long side, in steps of 7.5 degrees.
    const auto onArc = [&](int cut, float y) {
        const float angle = Pi / 2 * float(cut) / Cuts;
        return Vec3{side * (HalfLength - CornerRadius * (1 - std::cos(angle))), y,
                    end * (HalfWidth - CornerRadius * (1 - std::sin(angle)))};
    };
    const Vec3 corner{side * (HalfLength + 0.1f), Height, end * (HalfWidth + 0.1f)};
    const Vec3 middle{side * (HalfLength - CornerRadius), 0, end * (HalfWidth - CornerRadius)};
    for (int i = 0; i < Cuts; ++i) {
        const Vec3 a = onArc(i, 0), b = onArc(i + 1, 0), up{0, Height, 0};
        // The wall faces the centre of the arc, towards the pitch.
        panel(a, b, b + up, a + up, Normalize(middle - (a + b) / 2.0f));
        // Passing the corner twice reduces the panel to a triangle; together they form a fan that
        // covers the top.
        panel(a + up, b + up, corner, corner, Up);
    }
}

void AddBorders(Scene& scene) {
    auto wood = std::make_shared<Mesh>("Bandes de bois");
    auto stone = std::make_shared<Mesh>("Bornes de pierre");
    constexpr float Bevel = 0.1f, Half = WallThickness / 2;
    // The end walls fill only the stretch between goal and corner, which leaves the mouth of the
    // goal open.
    constexpr float Beside = HalfWidth - GoalHalfWidth;
    for (float side : {-1.0f, 1.0f}) {
        // Here `side` is the sign of z, for the long walls; in the inner loop it is the sign of x.
        // The offset by Half puts the inner face on the edge of the pitch.
        AddBlock(*wood, {0, 0, side * (HalfWidth + Half)}, {2 * HalfLength, WallHeight, WallThickness}, Bevel);
        for (float end : {-1.0f, 1.0f}) {
            AddBlock(*wood, {side * (HalfLength + Half), 0, end * (GoalHalfWidth + Beside / 2)},
                     {WallThickness, WallHeight, Beside}, Bevel);
            AddRoundCorner(*stone, side, end);
            const Vec3 corner{side * (HalfLength + Half), 0, end * (HalfWidth + Half)};
            AddColumn(*stone, corner, 0.52f, 0.48f, 0.5f, 20);
            // A cap on the column: it starts with that column's upper radius 0.48 and narrows,
            // ending at a height of 0.58.
            AddColumn(*stone, corner + Vec3{0, 0.5f, 0}, 0.48f, 0.36f, 0.08f, 20);
        }
    }
    AddMesh(scene, wood, MakeMaterial("Lit", "Bois", Color::Hex(0xF2C08A), "wood", 1), true);
    AddMesh(scene, stone, MakeMaterial("Matte", "Pierre", Color::Hex(0xD8C9AF)), true);
}

/// A piece of net with enough vertices to ripple.
void AddNet(Mesh& net, Vec3 a, Vec3 b, Vec3 c, Vec3 d) {
    constexpr int Cuts = 6;
    const Vec3 normal = Normalize(glm::cross(b - a, c - a));
    const auto first = uint32_t(net.vertices.size());
    for (int i = 0; i <= Cuts; ++i)
        for (int j = 0; j <= Cuts; ++j) {
            const float u = float(i) / Cuts, v = float(j) / Cuts;
            net.AddVertex(glm::mix(glm::mix(a, b, u), glm::mix(d, c, u), v), normal);
        }
    for (uint32_t i = 0; i < Cuts; ++i)
        for (uint32_t j = 0; j < Cuts; ++j) {
            const uint32_t corner = first + i * (Cuts + 1) + j;
            net.AddQuad(corner, corner + Cuts + 1, corner + Cuts + 2, corner + 1);
        }
}

/// Posts, bar and net of one goal; `side` is the sign of its x.
void AddGoalFrame(Scene& scene, float side) {
    // W sets the posts outwards by their radius, so that the full goal width stays free between
    // them.
    constexpr float Post = PitchModel::PostRadius, BackHeight = PitchModel::BackBarHeight, W = GoalHalfWidth + Post;
    const float mouth = side * HalfLength, back = side * (HalfLength + GoalDepth);
    auto frame = std::make_shared<Mesh>("Poteaux");
    for (float end : {-1.0f, 1.0f}) AddColumn(*frame, {mouth, 0, end * W}, Post, Post, GoalHeight, 10);
    // Starts one radius below GoalHeight and is two high, so the bar is centred on the tops of the
    // posts and reaches their outer sides.
    AddBlock(*frame, {mouth, GoalHeight - Post, 0}, {2 * Post, 2 * Post, 2 * (W + Post)}, 0.04f);
    for (float end : {-1.0f, 1.0f}) AddBush(*frame, {mouth, GoalHeight, end * W}, 0.14f, {255, 198, 46, 255});
    for (float end : {-1.0f, 1.0f}) AddColumn(*frame, {back, 0, end * W}, 0.05f, 0.05f, BackHeight, 8);
    AddBlock(*frame, {back, BackHeight - 0.04f, 0}, {0.09f, 0.09f, 2 * W + 0.1f}, 0.02f);
    auto paint = MakeMaterial("Lit", "Poteaux", Color::Hex(0xFFFDF6));
    paint->Set("_Smoothness", 0.35f);
    AddMesh(scene, frame, paint, true);

    auto net = std::make_shared<Mesh>("Plane");
    // The roof slopes from the bar down to the back bar; the back and the two sides follow.
    AddNet(*net, {mouth, GoalHeight, -W}, {mouth, GoalHeight, W}, {back, BackHeight, W}, {back, BackHeight, -W});
    AddNet(*net, {back, 0, -W}, {back, 0, W}, {back, BackHeight, W}, {back, BackHeight, -W});
    for (float end : {-1.0f, 1.0f})
        AddNet(*net, {mouth, 0, end * W}, {back, 0, end * W}, {back, BackHeight, end * W},
               {mouth, GoalHeight, end * W});
    AddMesh(scene, net, Resources::Load<Material>("Effects/modern_goal_net"), false);
}

}  // namespace

void BuildStadium(Scene& scene) {
    AddLawn(scene);
    AddLines(scene);
    AddBorders(scene);
    for (float side : {-1.0f, 1.0f}) AddGoalFrame(scene, side);
    BuildSurroundings(scene);
}

}  // namespace Vorlane
