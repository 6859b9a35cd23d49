#pragma once
// Static objects of a scene: the meshes of Shapes.h with a material.

#include "engine/Renderers.h"
#include "engine/World.h"
#include "scenes/Shapes.h"

namespace Vorlane::Shapes {

/// `tile` is a picture that repeats `tilesPerUnit` times per unit.
std::shared_ptr<Material> MakeMaterial(const char* shader, const char* name, Color color, const char* tile = nullptr,
                                       float tilesPerUnit = 1);
/// Adds an object that is named after the mesh.
MeshRenderer& AddMesh(Scene& scene, std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material, bool castsShadows);

}  // namespace Vorlane::Shapes
