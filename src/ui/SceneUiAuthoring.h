#pragma once
#include "engine/Component.h"

namespace Vorlane {

/// Marks an interface whose scene has laid it out by hand: code that dresses screens leaves it, and all below it,
/// alone.
class SceneUiAuthoring : public Component {
public:
    bool preserveLayout = true;

    /// The nearest mark decides.
    static bool IsAuthored(const SceneObject* control) {
        const auto* mark = control ? control->GetInParents<SceneUiAuthoring>() : nullptr;
        return mark && mark->preserveLayout;
    }
};

}  // namespace Vorlane
