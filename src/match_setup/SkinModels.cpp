/*
 * Turns the id of an equipped item into the materials and model builder that the scene uses for
 * it. SkinModels::Of tries a downloaded stadium first, then the table of special looks, and last a
 * plain look made from a picture named after the id. A skin's `model` is a function that adds
 * renderers to the object it is given, while most materials are made together with the skin. An
 * empty skin is a valid answer at each step.
 */
#include "match_setup/SkinModels.h"

#include <cmath>
#include <map>

#include "engine/Renderers.h"
#include "engine/Resources.h"
#include "engine/World.h"
#include "match_scene/PionModel.h"
#include "match_scene/PionPaint.h"
#include "match_scene/powers/PlantShapes.h"
#include "match_setup/GoalModels.h"
#include "match_setup/MascotModels.h"
#include "player/ResourceDownloads.h"

namespace Vorlane {

using Match::Runtime::CosmeticSet;
using Match::Runtime::CosmeticSkin;

namespace {

/// A disc in the side's colour with a ring of the skin's material around the face.
CosmeticSkin Pion(const std::string& ring) {
    using Match::Runtime::PionModel;
    // The ring covers 0.62 to 0.87 of the radius, and the inner disc ends where the ring begins.
    constexpr float Radius = PionModel::Radius, Inner = 0.62f * Radius, Outer = 0.87f * Radius;
    // Lifts the ring a little off the disc, since two surfaces at the same height would flicker.
    constexpr float Above = 0.006f;
    // Built at the first call and shared by all pion skins, as the shapes do not depend on the
    // ring's picture.
    static const auto disc = PionModel::Disc(Inner), circle = Mesh::Ring(Inner, Outer, 32);
    auto material = Material::Make("Anneau", "Lit");
    material->SetTexture(Resources::Load<Texture>("Match/" + ring));
    // Runs once for each object. The disc gets new materials each time, so that recolouring one
    // pion leaves the others alone; the ring's material is shared by the pions of this skin.
    return {.model = [=](SceneObject& object) {
        object.Add<MeshRenderer>(disc, Material::Make("Pion", "Lit"))
            .materials.push_back(Material::Make("Face", "Lit"));
        SceneObject& ornament = object.AddChild(Match::Runtime::PionPaint::Ornament);
        ornament.SetLocalPosition({0, PionModel::Thickness / 2 + Above, 0});
        ornament.Add<MeshRenderer>(circle, material).castShadows = false;
    }};
}

CosmeticSkin Ball(const std::string& picture, Color glow = Color::Black) {
    auto material = Material::Make("Ballon", "Lit");
    material->SetTexture(Resources::Load<Texture>("Match/" + picture));
    // Black emits nothing, so a ball without a `glow` is only lit from outside.
    material->Set("_EmissionColor", glow);
    return {.material = material};
}

/// A ground material with a repeating picture.
std::shared_ptr<Material> Paving(const std::string& name, std::shared_ptr<Texture> tile, float tilesAUnit,
                                 Color color = Color::White) {
    // Without a picture there is no material, and the skin's field stays empty.
    if (!tile) return nullptr;
    auto material = Material::Make(name, "Ground");
    material->SetTexture(std::move(tile));
    material->SetColor(color);
    // The first two numbers scale the picture and the last two shift it. At 0.25 tiles a unit one
    // tile covers 4 units, at 0.42 about 2.4.
    material->Set("_BaseMap_ST", Vec4(tilesAUnit, tilesAUnit, 0, 0));
    return material;
}

/// `floor` covers the pitch, `around` tints the flagstones around it.
CosmeticSkin Stadium(std::shared_ptr<Texture> floor, Color around) {
    return {.material = Paving("Dalles", Resources::Tile("flagstones"), 0.42f, around),
            .pitchMaterial = Paving("Ground 1", std::move(floor), 0.25f)};
}
CosmeticSkin Stadium(const std::string& floor, Color around, Color boards) {
    CosmeticSkin skin = Stadium(Resources::Tile(floor), around);
    skin.trimMaterial = Material::Make("Bois", "Lit");
    skin.trimMaterial->SetTexture(Resources::Tile("wood"));
    skin.trimMaterial->SetColor(boards);
    return skin;
}

/// Ferns between the boards and the stands, away from the goals.
void Ferns(SceneObject& object) {
    using Match::Runtime::PlantShapes;
    // Spots for one half only, as x and z; the loop over `side` mirrors them. 11 spots on 2 sides
    // with 9 fronds each give 198 leaves, all in one mesh.
    constexpr Vec2 Spots[]{{11.6f, -3},  {12.1f, -3.9f}, {11.3f, -4.7f}, {12, 5.2f},    {11.2f, 6.3f}, {9.4f, 7.3f},
                           {6.2f, 7.4f}, {3, 7.3f},      {9, -7.3f},     {5.4f, -7.4f}, {2, -7.3f}};
    constexpr int Fronds = 9;
    auto ferns = std::make_shared<Mesh>("Fougères");
    for (const float side : {-1.0f, 1.0f})
        for (size_t spot = 0; spot < std::size(Spots); ++spot)
            for (int frond = 0; frond < Fronds; ++frond) {
                const Vec3 root{side * Spots[spot].x, 0.05f, Spots[spot].y};
                // Fronds stand 40 degrees apart, and each spot is turned 12 degrees further than
                // the one before, so that neighbouring ferns do not look alike.
                const float angle = 2 * Pi * (float(frond) + 0.3f * float(spot)) / Fronds;
                // The length cycles through 0.55, 0.67 and 0.79, starting one step later at each
                // spot.
                const float reach = 0.55f + 0.12f * float((frond + int(spot)) % 3);
                const Vec3 tip = root + Vec3{reach * std::cos(angle), 0.35f, reach * std::sin(angle)};
                PlantShapes::Leaf(*ferns, root, tip, 0.16f, Color(0.24f, 0.5f + 0.09f * float(frond % 3), 0.2f));
            }
    // Called once, after the last leaf has been added.
    ferns->Changed();
    auto& renderer = object.Add<MeshRenderer>(ferns, Material::Make("Fougères", "Volume"));
    renderer.castShadows = renderer.receiveShadows = false;
}

CosmeticSkin Clearing() {
    CosmeticSkin skin = Stadium("stadium_djalonde", Color::Hex(0xA9C98A), Color::Hex(0xA6E070));
    skin.model = Ferns;
    return skin;
}

using Build = CosmeticSkin (*)();
/// The looks that need more than the item's own pictures.
const std::map<std::string, Build>& Looks() {
    // Holds functions rather than finished skins, so pictures and materials are loaded only for a
    // look that is asked for. The entries are plain function pointers, so their lambdas cannot
    // capture anything.
    static const std::map<std::string, Build> looks{
        {"ball_lune", [] { return Ball("ball_lune", Color(0.06f, 0.08f, 0.12f)); }},
        {"ball_braise", [] { return Ball("ball_braise", Color(0.35f, 0.11f, 0.01f)); }},
        {"goal_bambou", GoalModels::Bamboo},
        {"goal_bronze", GoalModels::Bronze},
        {"goal_corail", GoalModels::Coral},
        {"mascot_zebu", [] { return CosmeticSkin{.model = MascotModels::Zebu}; }},
        {"mascot_crabe", [] { return CosmeticSkin{.model = MascotModels::Crab}; }},
        {"mascot_elephant", [] { return CosmeticSkin{.model = MascotModels::Elephant}; }},
        {"stadium_fussep", [] { return Stadium("stadium_fussep", Color::Hex(0xC9D2E2), Color::Hex(0xFFD166)); }},
        {"stadium_saokoto", [] { return Stadium("stadium_saokoto", Color::Hex(0xFFC46A), Color::Hex(0xF2C08A)); }},
        {"stadium_bellakwa", [] { return Stadium("stadium_bellakwa", Color::Hex(0x8FE0CF), Color::Hex(0xB08A78)); }},
        {"stadium_djalonde", Clearing},
        {"stadium_fako", [] { return Stadium("stadium_fako", Color::Hex(0xB58A8C), Color::Hex(0xA070A0)); }},
    };
    return looks;
}

}  // namespace

CosmeticSkin SkinModels::Of(const std::string& itemId) {
    const CollectionItem* item = CollectionCatalog::Find(itemId);
    if (!item || item->defaultSkin) return {};
    // Comes before the table and the switch, which take their pictures from the game's own
    // resources. If the downloaded picture is not there, the skin stays empty.
    if (item->space == CollectionSpace::Stadiums && item->IsDownloaded()) {
        const auto floor = The<ResourceDownloads>().PictureOf(*item);  // all that a downloaded stadium has
        return floor ? Stadium(floor->texture, Color::White) : CosmeticSkin();
    }
    if (const auto look = Looks().find(itemId); look != Looks().end()) return look->second();
    switch (item->space) {
        case CollectionSpace::Stadiums: return Stadium(itemId, Color::White, Color::White);
        case CollectionSpace::Balls: return Ball(itemId);
        case CollectionSpace::Pions: return Pion(itemId);
        // Goals and mascots have no plain look: a new one needs an entry in Looks, or it ends here
        // with an empty skin.
        default: return {};
    }
}

CosmeticSet SkinModels::Of(const EquippedSet& worn) {
    // Filled by position, so the order has to follow the fields of CosmeticSet.
    return {Of(worn.stadium), Of(worn.mascot), Of(worn.goal), Of(worn.ball), Of(worn.pion)};
}

}  // namespace Vorlane
