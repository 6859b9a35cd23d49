#pragma once
// Puts still things into a scene: what Shapes.h made, in a material.

#include "engine/Renderers.h"
#include "engine/World.h"
#include "scenes/Shapes.h"

namespace Vorlane::Shapes {

/// Paint that the sun shades. `tile` is a picture that repeats, so often in a unit.
std::shared_ptr<Material> Surface(const char* name, Color color, const char* tile = nullptr, float tilesAUnit = 1);
std::shared_ptr<Material> Floor(const char* name, Color color, const char* tile = nullptr, float tilesAUnit = 1);
/// An object of the mesh's name.
MeshRenderer& Show(Scene& scene, std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material, bool castsShadows);

}  // namespace Vorlane::Shapes
