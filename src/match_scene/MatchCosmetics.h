#pragma once
// The cosmetics that both sides have equipped. SetUpMatches (match_setup) sets `Source` once, at start-up; without it,
// the scene keeps its default look.

#include <functional>
#include <memory>

#include "base/Event.h"
#include "engine/Material.h"
#include "engine/SceneObject.h"

namespace Vorlane::Match::Runtime {

/// One equipped item. `model` builds a new model in an empty object; without it, `material` repaints the existing one.
/// Stadiums and goals may have both: their model is then added to what was repainted. A goal's model is built for the
/// end at +x, in the pitch's coordinates.
struct CosmeticSkin {
    std::function<void(SceneObject& empty)> model;
    std::shared_ptr<Material> material;
    std::shared_ptr<Material> pitchMaterial;  // of a stadium
    std::shared_ptr<Material> trimMaterial;   // of a goal's net, or of the boards around a stadium's pitch

    bool IsEmpty() const { return !model && !material && !pitchMaterial; }
};

struct CosmeticSet {
    CosmeticSkin stadium, mascot, goal, ball, pion;
};

class MatchCosmetics {
public:
    static inline std::function<CosmeticSet(int slot)> Source;
    static inline std::function<CosmeticSkin()> StadiumSource;  // empty: the stadium of slot 0
    static inline Event<> Changed;

    /// Applies the cosmetics again. Nothing in the game calls this yet: cosmetics stay the same during a match.
    static void NotifyChanged() { Changed(); }

    static CosmeticSet For(int slot);
    static CosmeticSkin StadiumForMatch();
};

}  // namespace Vorlane::Match::Runtime
