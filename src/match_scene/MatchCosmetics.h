#pragma once
// What the two sides have equipped, worn by the match scene. Whoever knows the players' wardrobes fills the slots; an
// empty one leaves the scene as it was built.

#include <functional>
#include <memory>

#include "base/Event.h"
#include "engine/Material.h"
#include "engine/SceneObject.h"

namespace Vorlane::Match::Runtime {

/// One equipped thing. A model is put together in an empty object; without one, the material repaints what is there.
struct CosmeticSkin {
    std::function<void(SceneObject& empty)> model;
    std::shared_ptr<Material> material;
    std::shared_ptr<Material> pitchMaterial;  // of a stadium

    bool IsEmpty() const { return !model && !material && !pitchMaterial; }
};

struct CosmeticSet {
    CosmeticSkin stadium, mascot, goal, ball, pion;
};

class MatchCosmetics {
public:
    static inline std::function<CosmeticSet(int slot)> Source;
    static inline std::function<CosmeticSkin()> StadiumSource;  // when empty, the stadium of slot 0
    static inline Event<> Changed;

    /// Applies the cosmetics again. Nothing in the game calls this yet: cosmetics stay the same during a match.
    static void NotifyChanged() { Changed(); }

    static CosmeticSet For(int slot);
    static CosmeticSkin StadiumForMatch();
};

}  // namespace Vorlane::Match::Runtime
