#include "scenes/Stadium.h"

#include <array>
#include <cmath>

#include "base/Files.h"
#include "base/Random.h"
#include "engine/Renderers.h"
#include "engine/Resources.h"
#include "match_scene/PitchModel.h"
#include "scenes/Shapes.h"

namespace Vorlane {

using Match::Runtime::PitchModel;
using namespace Shapes;

namespace {

constexpr float HalfLength = PitchModel::HalfLength, HalfWidth = PitchModel::HalfWidth;
constexpr float GoalHalfWidth = PitchModel::GoalHalfWidth, GoalDepth = PitchModel::GoalDepth, GoalHeight = 0.95f;
constexpr float CornerRadius = PitchModel::CornerRadius;
constexpr float WallThickness = PitchModel::WallThickness, WallHeight = 0.42f;
constexpr float LineWidth = 0.09f, LineHeight = 0.012f, LineInset = 0.12f;

std::shared_ptr<Texture> Tile(const std::string& path) {
    auto file = Files::ReadBytes(Resources::Folder() / (path + ".png"));
    if (!file) return nullptr;
    return Texture::FromFile(path, std::move(*file), {.mipmaps = true, .wrap = Texture::Wrap::Repeat});
}

std::shared_ptr<Material> Surface(const char* name, Color color, const char* tile = nullptr, float tilesAUnit = 1) {
    auto material = Material::Make(name, "Lit");
    material->SetColor(color);
    if (!tile) return material;
    if (auto texture = Tile(tile)) material->SetTexture(texture);
    material->Set("_BaseMap_ST", Vec4(tilesAUnit, tilesAUnit, 0, 0));
    return material;
}

MeshRenderer& Show(Scene& scene, std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material, bool castsShadows) {
    mesh->Changed();
    auto& renderer = scene.Add(mesh->name).Add<MeshRenderer>(mesh, std::move(material));
    renderer.castShadows = castsShadows;
    return renderer;
}

// --- the pitch ---

void AddLawn(Scene& scene) {
    constexpr int Bands = 10;
    constexpr Color32 Greens[]{{255, 255, 255, 255}, {219, 229, 210, 255}};
    constexpr float Width = 2 * HalfLength / Bands;
    auto lawn = std::make_shared<Mesh>("Terrain");
    for (int i = 0; i < Bands; ++i) {
        const float x = -HalfLength + Width * (float(i) + 0.5f);
        AddStripe(*lawn, {x, -HalfWidth}, {x, HalfWidth}, Width, 0, Greens[i % 2]);
    }
    for (float side : {-1.0f, 1.0f})  // the goals' floor
        AddStripe(*lawn, {side * (HalfLength + GoalDepth / 2), -GoalHalfWidth},
                  {side * (HalfLength + GoalDepth / 2), GoalHalfWidth}, GoalDepth, 0, Greens[1]);
    Show(scene, lawn, Surface("Ground 1", Color::Hex(0x86C84B), "Match/grass", 0.25f), false);
}

void AddEndLines(Mesh& lines, float side) {
    const auto at = [side](float fromEnd, float z) { return Vec2{side * (HalfLength - fromEnd), z}; };
    constexpr float Edge = LineWidth / 2;
    for (Vec2 box : {Vec2{3.2f, 3.3f}, Vec2{1.5f, 2.15f}}) {  // penalty area, goal area: depth and half width
        AddStripe(lines, at(box.x, -box.y - Edge), at(box.x, box.y + Edge), LineWidth, LineHeight);
        for (float end : {-1.0f, 1.0f})
            AddStripe(lines, at(0, end * box.y), at(box.x, end * box.y), LineWidth, LineHeight);
    }
    const float middle = side > 0 ? 180.0f : 0.0f;  // towards the centre
    AddArc(lines, at(3.2f, 0), 1, LineWidth, middle - 90, middle + 90, LineHeight);
    AddArc(lines, at(2.35f, 0), 0.05f, 0.1f, 0, 360, LineHeight);
    for (float end : {-1.0f, 1.0f}) {
        const float from = side > 0 ? (end > 0 ? 0.0f : 270.0f) : (end > 0 ? 90.0f : 180.0f);
        AddArc(lines, at(CornerRadius, end * (HalfWidth - CornerRadius)), CornerRadius - LineInset, LineWidth, from,
               from + 90, LineHeight);
    }
}

void AddLines(Scene& scene) {
    auto lines = std::make_shared<Mesh>("Lignes");
    constexpr float X = HalfLength - LineInset, Z = HalfWidth - LineInset;
    constexpr float StraightX = HalfLength - CornerRadius, StraightZ = HalfWidth - CornerRadius;
    for (float side : {-1.0f, 1.0f}) {
        AddStripe(*lines, {-StraightX, side * Z}, {StraightX, side * Z}, LineWidth, LineHeight);
        AddStripe(*lines, {side * X, -StraightZ}, {side * X, StraightZ}, LineWidth, LineHeight);
        AddEndLines(*lines, side);
    }
    AddStripe(*lines, {0, -Z}, {0, Z}, LineWidth, LineHeight);
    AddArc(*lines, {0, 0}, 1.75f, LineWidth, 0, 360, LineHeight);
    AddArc(*lines, {0, 0}, 0.08f, 0.16f, 0, 360, LineHeight);
    Show(scene, lines, Surface("Lignes", Color::Hex(0xF8FBEF)), false);
}

/// Fills a corner of the pitch up to the quarter circle along which the ball rolls.
void AddRoundCorner(Mesh& stone, float side, float end) {
    constexpr int Cuts = 12;
    constexpr float Height = WallHeight + 0.03f;
    const auto panel = [&](Vec3 a, Vec3 b, Vec3 c, Vec3 d, Vec3 normal) {
        const uint32_t first = stone.AddVertex(a, normal);
        stone.AddVertex(b, normal), stone.AddVertex(c, normal), stone.AddVertex(d, normal);
        if (side * end > 0)  // the other corners are mirrored
            stone.AddQuad(first, first + 1, first + 2, first + 3);
        else
            stone.AddQuad(first, first + 3, first + 2, first + 1);
    };
    const auto onArc = [&](int cut, float y) {
        const float angle = Pi / 2 * float(cut) / Cuts;
        return Vec3{side * (HalfLength - CornerRadius * (1 - std::cos(angle))), y,
                    end * (HalfWidth - CornerRadius * (1 - std::sin(angle)))};
    };
    const Vec3 corner{side * (HalfLength + 0.1f), Height, end * (HalfWidth + 0.1f)};
    const Vec3 middle{side * (HalfLength - CornerRadius), 0, end * (HalfWidth - CornerRadius)};
    for (int i = 0; i < Cuts; ++i) {
        const Vec3 a = onArc(i, 0), b = onArc(i + 1, 0), up{0, Height, 0};
        panel(a, b, b + up, a + up, Normalize(middle - (a + b) / 2.0f));
        panel(a + up, b + up, corner, corner, Up);
    }
}

void AddBorders(Scene& scene) {
    auto wood = std::make_shared<Mesh>("Bandes de bois");
    auto stone = std::make_shared<Mesh>("Bornes de pierre");
    constexpr float Bevel = 0.1f, Half = WallThickness / 2;
    constexpr float Beside = HalfWidth - GoalHalfWidth;
    for (float side : {-1.0f, 1.0f}) {
        AddBlock(*wood, {0, 0, side * (HalfWidth + Half)}, {2 * HalfLength, WallHeight, WallThickness}, Bevel);
        for (float end : {-1.0f, 1.0f}) {
            AddBlock(*wood, {side * (HalfLength + Half), 0, end * (GoalHalfWidth + Beside / 2)},
                     {WallThickness, WallHeight, Beside}, Bevel);
            AddRoundCorner(*stone, side, end);
            const Vec3 corner{side * (HalfLength + Half), 0, end * (HalfWidth + Half)};
            AddColumn(*stone, corner, 0.52f, 0.48f, 0.5f, 20);
            AddColumn(*stone, corner + Vec3{0, 0.5f, 0}, 0.48f, 0.36f, 0.08f, 20);
        }
    }
    Show(scene, wood, Surface("Bois", Color::Hex(0xF2C08A), "Match/wood", 1), true);
    Show(scene, stone, Surface("Pierre", Color::Hex(0xD8C9AF)), true);
}

// --- around it: a bowl of steps, each a rounded rectangle a little wider and higher than the one before ---

constexpr Vec2 BowlHalf{12.7f, 7.9f};
constexpr float BowlCorner = 2, StepDepth = 0.95f, StepHeight = 0.42f, FenceHeight = 0.75f;
constexpr int Steps = 6;

struct BowlPoint {
    Vec2 place, outwards;
};

/// The outline, `wider` than the innermost step.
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

/// A band between two outlines with as many points; seen from above or from inside.
void AddBand(Mesh& mesh, const std::vector<BowlPoint>& inner, float innerY, const std::vector<BowlPoint>& outer,
             float outerY, Color32 color) {
    const auto first = uint32_t(mesh.vertices.size());
    for (size_t i = 0; i < inner.size(); ++i) {
        const Vec3 inwards{-inner[i].outwards.x, 0, -inner[i].outwards.y};
        const Vec3 normal = innerY == outerY ? Up : inwards;
        mesh.AddVertex({inner[i].place.x, innerY, inner[i].place.y}, normal, inner[i].place, color);
        mesh.AddVertex({outer[i].place.x, outerY, outer[i].place.y}, normal, outer[i].place, color);
    }
    for (uint32_t i = first; i + 3 < mesh.vertices.size(); i += 2) mesh.AddQuad(i, i + 2, i + 3, i + 1);
}

float StepTop(int step) {
    return FenceHeight - 0.2f + StepHeight * float(step);
}

void AddSteps(Scene& scene) {
    auto steps = std::make_shared<Mesh>("Tribunes");
    constexpr Color32 Treads[]{{150, 108, 104, 255}, {136, 96, 98, 255}}, Riser{112, 76, 84, 255};
    for (int i = 0; i < Steps; ++i) {
        const auto inner = BowlOutline(StepDepth * float(i)), outer = BowlOutline(StepDepth * float(i + 1));
        const float y = StepTop(i);
        AddBand(*steps, inner, i ? StepTop(i - 1) : 0, inner, y, Riser);
        AddBand(*steps, inner, y, outer, y, Treads[i % 2]);
    }
    Show(scene, steps, Material::Make("Tribunes", "Volume"), false);
}

/// Painted panels between the lawn and the stands, in the colours of the kingdoms.
void AddFence(Scene& scene) {
    constexpr Color32 Panels[]{{232, 84, 62, 255},   {250, 244, 228, 255}, {38, 132, 140, 255},
                               {250, 244, 228, 255}, {245, 178, 52, 255},  {250, 244, 228, 255}};
    auto fence = std::make_shared<Mesh>("Panneaux");
    const auto outline = BowlOutline(-0.12f);
    int panel = 0;
    for (size_t i = 0; i + 1 < outline.size(); ++i) {
        const Vec2 from = outline[i].place, to = outline[i + 1].place;
        const int pieces = std::max(1, int(Distance({from.x, 0, from.y}, {to.x, 0, to.y}) / 1.5f + 0.5f));
        for (int p = 0; p < pieces; ++p) {
            const BowlPoint a{glm::mix(from, to, float(p) / float(pieces)), outline[i].outwards};
            const BowlPoint b{glm::mix(from, to, float(p + 1) / float(pieces)), outline[i + 1].outwards};
            const Color32 color = Panels[size_t(pieces > 1 ? panel++ : int(i / 3)) % std::size(Panels)];
            AddBand(*fence, {a, b}, 0, {a, b}, FenceHeight, color);
            const auto behind = [](BowlPoint q) { return BowlPoint{q.place + q.outwards * 0.14f, q.outwards}; };
            AddBand(*fence, {a, b}, FenceHeight, {behind(a), behind(b)}, FenceHeight, color);
        }
    }
    Show(scene, fence, Material::Make("Panneaux", "Volume"), true);
}

void AddSpectator(Mesh& crowd, Vec3 feet, Random& random) {
    constexpr Color32 Shirts[]{{232, 84, 62, 255},  {245, 178, 52, 255}, {38, 132, 140, 255}, {250, 240, 220, 255},
                               {104, 72, 150, 255}, {70, 150, 84, 255},  {236, 120, 60, 255}, {52, 92, 160, 255},
                               {222, 96, 128, 255}, {250, 214, 110, 255}};
    constexpr Color32 Skins[]{{92, 56, 40, 255}, {128, 82, 56, 255}, {168, 112, 76, 255}, {214, 164, 122, 255}};
    const Color32 shirt = Shirts[random.Range(0, int(std::size(Shirts)))];
    const float height = random.Range(0.42f, 0.58f);
    AddColumn(crowd, feet, 0.24f, 0.17f, height, 5, shirt);
    AddBall(crowd, feet + Vec3{0, height + 0.1f, 0}, 0.165f, 1.1f, 5, Skins[random.Range(0, int(std::size(Skins)))]);
}

void AddCrowd(Scene& scene) {
    Random random(20);  // the same faithful people every time
    auto crowd = std::make_shared<Mesh>("Public");
    for (int step = 0; step < Steps; ++step) {
        const auto outline = BowlOutline(StepDepth * (float(step) + 0.5f));
        float walked = 0, next = random.Range(0.2f, 0.6f);
        for (size_t i = 0; i + 1 < outline.size(); ++i) {
            const Vec2 from = outline[i].place, way = outline[i + 1].place - from;
            const float length = glm::length(way);
            for (; next < walked + length; next += random.Range(0.44f, 0.58f)) {
                const Vec2 place = from + way * ((next - walked) / length);
                const bool aisle = std::abs(std::remainder(place.x, 6.5f)) < 0.35f && std::abs(place.y) > BowlHalf.y;
                if (aisle || random.Value() < 0.06f) continue;
                AddSpectator(*crowd, {place.x, StepTop(step), place.y}, random);
            }
            walked += length;
        }
    }
    Show(scene, crowd, Material::Make("Public", "Volume"), false);
}

void AddSurroundings(Scene& scene) {
    auto ground = std::make_shared<Mesh>("TerrainBG");
    AddStripe(*ground, {-30, 0}, {30, 0}, 44, -0.02f);
    Show(scene, ground, Surface("Dalles", Color::Hex(0xFFE2B8), "Match/stone", 0.42f), false);

    auto bushes = std::make_shared<Mesh>("Buissons");
    Random random(7);
    constexpr Color32 Leaves[]{{74, 138, 62, 255}, {98, 164, 70, 255}, {58, 116, 66, 255}};
    for (float side : {-1.0f, 1.0f})
        for (float end : {-1.0f, 1.0f})
            for (int i = 0; i < 5; ++i) {
                const Vec3 place{side * random.Range(11.3f, 12.1f), random.Range(0.1f, 0.3f),
                                 end * random.Range(4.6f, 6.8f)};
                AddBall(*bushes, place, random.Range(0.3f, 0.5f), 0.85f, 10, Leaves[random.Range(0, 3)]);
            }
    Show(scene, bushes, Material::Make("Buissons", "Volume"), true);
}

/// A patch of net, cut finely enough to ripple.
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

/// Posts, bar and net at the end of the pitch where x has that sign.
void AddGoalFrame(Scene& scene, float side) {
    constexpr float Post = 0.08f, BackHeight = 0.6f, W = GoalHalfWidth + Post;
    const float mouth = side * HalfLength, back = side * (HalfLength + GoalDepth);
    auto frame = std::make_shared<Mesh>("Poteaux");
    for (float end : {-1.0f, 1.0f}) AddColumn(*frame, {mouth, 0, end * W}, Post, Post, GoalHeight, 10);
    AddBlock(*frame, {mouth, GoalHeight - Post, 0}, {2 * Post, 2 * Post, 2 * (W + Post)}, 0.04f);
    for (float end : {-1.0f, 1.0f}) AddColumn(*frame, {back, 0, end * W}, 0.05f, 0.05f, BackHeight, 8);
    AddBlock(*frame, {back, BackHeight - 0.04f, 0}, {0.09f, 0.09f, 2 * W + 0.1f}, 0.02f);
    auto paint = Surface("Poteaux", Color::Hex(0xFFFDF6));
    paint->Set("_Smoothness", 0.35f);
    Show(scene, frame, paint, true);

    auto net = std::make_shared<Mesh>("Plane");
    AddNet(*net, {mouth, GoalHeight, -W}, {mouth, GoalHeight, W}, {back, BackHeight, W}, {back, BackHeight, -W});
    AddNet(*net, {back, 0, -W}, {back, 0, W}, {back, BackHeight, W}, {back, BackHeight, -W});
    for (float end : {-1.0f, 1.0f})
        AddNet(*net, {mouth, 0, end * W}, {back, 0, end * W}, {back, BackHeight, end * W},
               {mouth, GoalHeight, end * W});
    Show(scene, net, Resources::Load<Material>("Effects/modern_goal_net"), false);
}

}  // namespace

void BuildStadium(Scene& scene) {
    AddLawn(scene);
    AddLines(scene);
    AddBorders(scene);
    for (float side : {-1.0f, 1.0f}) AddGoalFrame(scene, side);
    AddSurroundings(scene);
    AddSteps(scene);
    AddFence(scene);
    AddCrowd(scene);
}

}  // namespace Vorlane
