#pragma once
// Adds static objects to a scene: the meshes of Shapes.h with a material.

#include "engine/Renderers.h"
#include "engine/World.h"
#include "scenes/Shapes.h"

namespace Vorlane::Shapes {

/// A sunlit material. `tile` is a repeating picture, with `tilesAUnit` repeats per unit.
std::shared_ptr<Material> Surface(const char* name, Color color, const char* tile = nullptr, float tilesAUnit = 1);
std::shared_ptr<Material> Floor(const char* name, Color color, const char* tile = nullptr, float tilesAUnit = 1);
/// Adds an object that is named after the mesh.
MeshRenderer& Show(Scene& scene, std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material, bool castsShadows);

}  // namespace Vorlane::Shapes
