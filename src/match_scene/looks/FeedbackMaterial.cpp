/*
 * Picks a material for lines, falling back step by step until one is found.
 */
#include "match_scene/looks/FeedbackMaterial.h"

#include "engine/World.h"
#include "match_scene/AimVisual.h"

namespace Vorlane::Match::Runtime {

std::shared_ptr<Material> FeedbackMaterial::Resolve(std::shared_ptr<Material> preferred) {
    if (preferred) return preferred;
    // The aim visual, its line or that line's material may be missing; each case leads to the
    // plain one.
    if (const AimVisual* aim = Scenes::FindFirst<AimVisual>(); aim && aim->line)
        if (auto shared = aim->line->MainMaterial()) return shared;
    return Material::Make("Trait", "Sprites/Default");
}

}  // namespace Vorlane::Match::Runtime
