#include "online/SkinModels.h"

#include <cmath>
#include <map>

#include "base/Files.h"
#include "engine/Renderers.h"
#include "engine/Resources.h"
#include "match_scene/PionModel.h"
#include "match_scene/PionPaint.h"

namespace Vorlane {

using Match::Runtime::CosmeticSkin;

namespace {

/// Rounded bodies of one mesh, so that a whole mascot is drawn at once.
class Clay {
public:
    Clay() : mesh(std::make_shared<Mesh>("Mascotte")) {}

    void Ball(Vec3 centre, Vec3 radii, Color32 color) {
        static const auto sphere = Mesh::Sphere(1, 20);
        const auto first = uint32_t(mesh->vertices.size());
        for (size_t i = 0; i < sphere->vertices.size(); ++i)
            mesh->AddVertex(centre + sphere->vertices[i] * radii, glm::normalize(sphere->normals[i] / radii), Vec2(0),
                            color);
        for (size_t i = 0; i + 2 < sphere->Triangles().size(); i += 3)
            mesh->AddTriangle(first + sphere->Triangles()[i], first + sphere->Triangles()[i + 1],
                              first + sphere->Triangles()[i + 2]);
    }
    /// The same on both sides of the body.
    void Pair(Vec3 centre, Vec3 radii, Color32 color) {
        Ball(centre, radii, color);
        centre.x = -centre.x;
        Ball(centre, radii, color);
    }
    /// So many, on a circle around the upright axis.
    void Circle(int count, float radius, float height, Vec3 radii, Color32 color) {
        for (int i = 0; i < count; ++i) {
            const float angle = 2 * Pi * float(i) / float(count);
            Ball({radius * std::cos(angle), height, radius * std::sin(angle)}, radii, color);
        }
    }
    void Finish(SceneObject& object) {
        mesh->Changed();
        object.Add<MeshRenderer>(mesh, Material::Make("Mascotte", "Volume"));
    }

private:
    std::shared_ptr<Mesh> mesh;
};

constexpr Color32 White{255, 250, 240, 255}, Dark{42, 19, 32, 255};

void AddEyes(Clay& clay, float height, float apart, float front) {
    clay.Pair({apart, height, front}, Vec3(0.11f), White);
    clay.Pair({apart, height, front + 0.07f}, Vec3(0.06f), Dark);
}

struct Fur {
    Color32 skin, muzzle, ears, shirt, stripe;
};

/// Three heads high, as mascots are: the head is the largest part.
void AddBody(Clay& clay, const Fur& fur) {
    clay.Pair({0.17f, 0.14f, 0}, {0.13f, 0.16f, 0.15f}, fur.skin);
    clay.Ball({0, 0.5f, 0}, {0.36f, 0.34f, 0.3f}, fur.shirt);
    clay.Ball({0, 0.48f, 0}, {0.37f, 0.08f, 0.31f}, fur.stripe);
    clay.Pair({0.4f, 0.5f, 0.04f}, {0.1f, 0.2f, 0.11f}, fur.skin);
    clay.Ball({0, 1.12f, 0}, {0.46f, 0.43f, 0.4f}, fur.skin);
    clay.Ball({0, 0.96f, 0.28f}, {0.22f, 0.15f, 0.16f}, fur.muzzle);
    clay.Pair({0.36f, 1.48f, 0}, {0.14f, 0.14f, 0.07f}, fur.ears);
    AddEyes(clay, 1.17f, 0.17f, 0.33f);
}

void Leopard(SceneObject& object) {
    Clay clay;
    AddBody(clay, {{240, 168, 60, 255}, White, {240, 168, 60, 255}, {226, 60, 44, 255}, {255, 205, 90, 255}});
    for (float x : {-0.22f, 0.0f, 0.22f}) clay.Ball({x, 1.46f, 0.16f}, {0.06f, 0.05f, 0.06f}, {96, 48, 32, 255});
    clay.Ball({0, 1.02f, 0.44f}, {0.06f, 0.04f, 0.03f}, Dark);
    clay.Finish(object);
}

void Zebu(SceneObject& object) {
    Clay clay;
    AddBody(clay, {{138, 90, 60, 255}, White, {200, 130, 100, 255}, {47, 143, 224, 255}, White});
    for (int i = 0; i < 5; ++i)  // horns, in shrinking balls
        clay.Pair({0.26f + 0.05f * float(i), 1.5f + 0.1f * float(i), 0}, Vec3(0.09f - 0.013f * float(i)), White);
    clay.Finish(object);
}

void Elephant(SceneObject& object) {
    Clay clay;
    constexpr Color32 blue{84, 110, 222, 255}, gold{255, 198, 46, 255};
    AddBody(clay, {blue, blue, blue, gold, {226, 60, 44, 255}});
    clay.Pair({0.55f, 1.12f, -0.03f}, {0.25f, 0.32f, 0.07f}, blue);
    clay.Pair({0.56f, 1.1f, 0.03f}, {0.16f, 0.22f, 0.05f}, {240, 96, 140, 255});
    for (int i = 0; i < 6; ++i)  // trunk
        clay.Ball({0, 0.98f - 0.09f * float(i), 0.42f + 0.03f * float(i)}, Vec3(0.11f - 0.008f * float(i)), blue);
    clay.Ball({0, 1.46f, 0}, {0.36f, 0.14f, 0.32f}, gold);
    clay.Finish(object);
}

void Crab(SceneObject& object) {
    Clay clay;
    constexpr Color32 shell{240, 92, 52, 255}, belly{53, 195, 160, 255};
    clay.Ball({0, 0.5f, 0}, {0.62f, 0.32f, 0.4f}, shell);
    clay.Ball({0, 0.4f, 0.03f}, {0.56f, 0.24f, 0.4f}, belly);
    for (int leg = 0; leg < 3; ++leg)
        clay.Pair({0.5f + 0.1f * float(leg), 0.16f, 0.2f - 0.2f * float(leg)}, {0.07f, 0.2f, 0.07f}, shell);
    clay.Pair({0.68f, 0.72f, 0.12f}, {0.09f, 0.24f, 0.09f}, shell);
    clay.Pair({0.76f, 1.06f, 0.12f}, {0.13f, 0.22f, 0.12f}, shell);
    clay.Pair({0.58f, 1.04f, 0.12f}, {0.08f, 0.16f, 0.1f}, shell);
    clay.Pair({0.2f, 0.86f, 0.1f}, {0.05f, 0.16f, 0.05f}, shell);
    AddEyes(clay, 1.06f, 0.2f, 0.1f);
    clay.Finish(object);
}

/// The usual disc in the side's colour, its rim set with beads.
void Beads(SceneObject& object, int count, Vec3 radii, Color32 color) {
    using Match::Runtime::PionModel;
    auto& disc = object.Add<MeshRenderer>(PionModel::Disc(), Material::Make("Pion", "Lit"));
    disc.materials.push_back(Material::Make("Face", "Lit"));
    Clay clay;
    clay.Circle(count, 0.9f * PionModel::Radius, PionModel::Thickness / 2, radii, color);
    clay.Finish(object.AddChild(Match::Runtime::PionPaint::Ornament));
}

void BambooPion(SceneObject& object) {
    Beads(object, 14, {0.045f, 0.03f, 0.045f}, {150, 205, 60, 255});
}
void BronzePion(SceneObject& object) {
    Beads(object, 10, Vec3(0.045f), {255, 190, 80, 255});
}
void PearlPion(SceneObject& object) {
    Beads(object, 24, Vec3(0.04f), {244, 238, 255, 255});
}

CosmeticSkin Ball(const std::string& picture, Color glow = Color::Black) {
    auto material = Material::Make("Ballon", "Lit");
    material->SetTexture(Resources::Load<Texture>("Match/" + picture));
    material->Set("_EmissionColor", glow);
    return {.material = material};
}

CosmeticSkin Goal(Color color, float smoothness) {
    auto material = Material::Make("Poteaux", "Lit");
    material->SetColor(color);
    material->Set("_Smoothness", smoothness);
    return {.material = material};
}

/// A stadium's picture is its floor, in tiles of four units.
CosmeticSkin Floor(const std::string& picture) {
    auto file = Files::ReadBytes(Resources::Folder() / (picture + ".png"));
    auto tile =
        file ? Texture::FromFile(picture, std::move(*file), {.mipmaps = true, .wrap = Texture::Wrap::Repeat}) : nullptr;
    if (!tile) return {};
    auto material = Material::Make("Ground 1 " + picture, "Lit");
    material->SetTexture(std::move(tile));
    material->Set("_BaseMap_ST", Vec4(0.25f, 0.25f, 0, 0));
    return {.pitchMaterial = material};
}

using Build = CosmeticSkin (*)();
const std::map<std::string, Build>& Looks() {
    static const std::map<std::string, Build> looks{
        {"ball_calebasse", [] { return Ball("ball_calebasse"); }},
        {"ball_soleil", [] { return Ball("ball_soleil"); }},
        {"ball_lune", [] { return Ball("ball_lune", Color(0.06f, 0.08f, 0.12f)); }},
        {"ball_braise", [] { return Ball("ball_braise", Color(0.12f, 0.03f, 0)); }},
        {"pion_bambou", [] { return CosmeticSkin{.model = BambooPion}; }},
        {"pion_bronze", [] { return CosmeticSkin{.model = BronzePion}; }},
        {"pion_nacre", [] { return CosmeticSkin{.model = PearlPion}; }},
        {"goal_bambou", [] { return Goal(Color::Hex(0x9CCB3B), 0.3f); }},
        {"goal_bronze", [] { return Goal(Color::Hex(0xD98722), 0.8f); }},
        {"goal_corail", [] { return Goal(Color::Hex(0xFF6F96), 0.4f); }},
        {"mascot_zebu", [] { return CosmeticSkin{.model = Zebu}; }},
        {"mascot_crabe", [] { return CosmeticSkin{.model = Crab}; }},
        {"mascot_elephant", [] { return CosmeticSkin{.model = Elephant}; }},
        {"mascot_leopard", [] { return CosmeticSkin{.model = Leopard}; }},
        {"stadium_fussep", [] { return Floor("Match/stone"); }},
        {"stadium_saokoto", [] { return Floor("Collection/stadium_saokoto"); }},
        {"stadium_bellakwa", [] { return Floor("Collection/stadium_bellakwa"); }},
        {"stadium_djalonde", [] { return Floor("Collection/stadium_djalonde"); }},
        {"stadium_fako", [] { return Floor("Collection/stadium_fako"); }},
    };
    return looks;
}

}  // namespace

CosmeticSkin SkinModels::Of(const std::string& itemId) {
    const auto look = Looks().find(itemId);
    return look == Looks().end() ? CosmeticSkin() : look->second();
}

}  // namespace Vorlane
