/*
 * Turns a finished mesh and a colour into an object in the scene: MakeMaterial prepares the
 * surface, then AddMesh gives both to the renderer of a new object.
 */
#include "scenes/Scenery.h"

#include "engine/Resources.h"

namespace Vorlane::Shapes {

std::shared_ptr<Material> MakeMaterial(const char* shader, const char* name, Color color, const char* tile,
                                       float tilesPerUnit) {
    auto material = Material::Make(name, shader);
    material->SetColor(color);
    // Returning here leaves the tiling unset, so tilesPerUnit has an effect only together with a
    // tile.
    if (!tile) return material;
    if (auto texture = Resources::Tile(tile)) material->SetTexture(texture);
    material->Set("_BaseMap_ST", Vec4(tilesPerUnit, tilesPerUnit, 0, 0));
    return material;
}

MeshRenderer& AddMesh(Scene& scene, std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material, bool castsShadows) {
    mesh->Changed();
    auto& renderer = scene.Add(mesh->name).Add<MeshRenderer>(mesh, std::move(material));
    renderer.castShadows = castsShadows;
    return renderer;
}

}  // namespace Vorlane::Shapes
