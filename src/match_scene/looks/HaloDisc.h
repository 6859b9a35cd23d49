#pragma once
#include "engine/Material.h"
#include "engine/Mesh.h"

namespace Vorlane::Match::Runtime {

/// Soft round marks for the ground and the interface, drawn in code and shared by all.
struct HaloDisc {
    static std::shared_ptr<Vorlane::Mesh> Mesh();          // a unit square that lies flat
    static std::shared_ptr<Vorlane::Material> Material();  // brightest in the middle
    static std::shared_ptr<Vorlane::Material> RingMaterial();
    static std::shared_ptr<Vorlane::Material> HaloMaterial();  // a crisp ring around a piece of half its size
    static std::shared_ptr<Vorlane::Material> GemMaterial();   // a small sign that takes any colour
    static std::shared_ptr<Vorlane::Material> SolidMaterial();
    static std::shared_ptr<Vorlane::Material> ShadowMaterial();
    static std::shared_ptr<Sprite> HaloSprite();  // HaloMaterial's, for the interface
};

}  // namespace Vorlane::Match::Runtime
