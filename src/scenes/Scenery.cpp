#include "scenes/Scenery.h"

#include "engine/Resources.h"

namespace Vorlane::Shapes {

static std::shared_ptr<Material> Paint(const char* shading, const char* name, Color color, const char* tile,
                                       float tilesAUnit) {
    auto material = Material::Make(name, shading);
    material->SetColor(color);
    if (!tile) return material;
    if (auto texture = Resources::Tile(tile)) material->SetTexture(texture);
    material->Set("_BaseMap_ST", Vec4(tilesAUnit, tilesAUnit, 0, 0));
    return material;
}

std::shared_ptr<Material> Surface(const char* name, Color color, const char* tile, float tilesAUnit) {
    return Paint("Lit", name, color, tile, tilesAUnit);
}
std::shared_ptr<Material> Floor(const char* name, Color color, const char* tile, float tilesAUnit) {
    return Paint("Ground", name, color, tile, tilesAUnit);
}

MeshRenderer& Show(Scene& scene, std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material, bool castsShadows) {
    mesh->Changed();
    auto& renderer = scene.Add(mesh->name).Add<MeshRenderer>(mesh, std::move(material));
    renderer.castShadows = castsShadows;
    return renderer;
}

}  // namespace Vorlane::Shapes
