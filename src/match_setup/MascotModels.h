#pragma once
#include "engine/SceneObject.h"

namespace Vorlane {

/// Builds the mascots beside the goals, each into an empty object: about 1.5 units high, origin at the feet, facing +z.
/// They blink, and the part "VetementHaut" takes the team's colour.
struct MascotModels {
    static void Leopard(SceneObject& empty);  // the default mascot
    static void Zebu(SceneObject& empty);
    static void Elephant(SceneObject& empty);
    static void Crab(SceneObject& empty);
};

}  // namespace Vorlane
