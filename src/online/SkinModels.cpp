/*
 * Turns the id of a cosmetic item into the look that a match applies. Looks() pairs each id with a
 * small builder, and SkinModels::Of runs the one that it finds. Balls and goals come back as a
 * material, stadiums as a pitch material, while pions and mascots come back as a function that
 * adds their meshes to a scene object later. Nothing is kept between calls except the table, so
 * each lookup sets up its look anew.
 */
#include "online/SkinModels.h"

#include <map>

#include "base/Files.h"
#include "engine/Renderers.h"
#include "engine/Resources.h"
#include "match_scene/PionModel.h"
#include "match_scene/PionPaint.h"
#include "online/Clay.h"
#include "online/MascotModels.h"

namespace Vorlane {

using Match::Runtime::CosmeticSkin;

namespace {

/// The usual disc in the side's colour, its rim set with beads.
void Beads(SceneObject& object, int count, Vec3 radii, Color32 color) {
    using Match::Runtime::PionModel;
    auto& disc = object.Add<MeshRenderer>(PionModel::Disc(), Material::Make("Pion", "Lit"));
    // Appended after the material given to Add, so the order stays Pion, then Face.
    disc.materials.push_back(Material::Make("Face", "Lit"));
    Clay clay;
    // The beads sit at nine tenths of the disc's radius, which keeps their centres inside its
    // edge. They are one mesh on a child object, so the disc keeps its own materials.
    clay.Circle(count, 0.9f * PionModel::Radius, PionModel::Thickness / 2, radii, color);
    object.AddChild(Match::Runtime::PionPaint::Ornament)
        .Add<MeshRenderer>(clay.Finish("Perles"), Material::Make("Perles", "Volume"));
}

// The middle radius is smaller than the other two, so these beads are flattened, while the bronze
// and pearl ones are round.
void BambooPion(SceneObject& object) {
    Beads(object, 14, {0.045f, 0.03f, 0.045f}, {150, 205, 60, 255});
}
void BronzePion(SceneObject& object) {
    Beads(object, 10, Vec3(0.045f), {255, 190, 80, 255});
}
void PearlPion(SceneObject& object) {
    Beads(object, 24, Vec3(0.04f), {244, 238, 255, 255});
}

// Black adds no light, so a ball glows only if its entry in the table passes a colour.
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
    // An unreadable picture gives an empty skin, without a pitch material, rather than a material
    // without texture.
    if (!tile) return {};
    auto material = Material::Make("Ground 1 " + picture, "Lit");
    material->SetTexture(std::move(tile));
    // The first two numbers scale the texture coordinates, the last two shift them. At 0.25, a
    // coordinate of 8 becomes 2, the end of the second tile. This relies on the Repeat wrap above.
    material->Set("_BaseMap_ST", Vec4(0.25f, 0.25f, 0, 0));
    return {.pitchMaterial = material};
}

using Build = CosmeticSkin (*)();
// The table is built on the first call. It holds plain functions, so no texture is loaded until an
// item is asked for.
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
        {"mascot_zebu", [] { return CosmeticSkin{.model = MascotModels::Zebu}; }},
        {"mascot_crabe", [] { return CosmeticSkin{.model = MascotModels::Crab}; }},
        {"mascot_elephant", [] { return CosmeticSkin{.model = MascotModels::Elephant}; }},
        {"mascot_leopard", [] { return CosmeticSkin{.model = MascotModels::Leopard}; }},
        {"stadium_fussep", [] { return Floor("Match/stone"); }},
        {"stadium_saokoto", [] { return Floor("Collection/stadium_saokoto"); }},
        {"stadium_bellakwa", [] { return Floor("Collection/stadium_bellakwa"); }},
        {"stadium_djalonde", [] { return Floor("Collection/stadium_djalonde"); }},
        {"stadium_fako", [] { return Floor("Collection/stadium_fako"); }},
    };
    return looks;
}

}  // namespace

// An unknown id is no error: it gives a default skin with nothing set.
CosmeticSkin SkinModels::Of(const std::string& itemId) {
    const auto look = Looks().find(itemId);
    return look == Looks().end() ? CosmeticSkin() : look->second();
}

}  // namespace Vorlane
