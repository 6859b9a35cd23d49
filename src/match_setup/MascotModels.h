#pragma once
#include "engine/SceneObject.h"

namespace Vorlane {

/// The animals at the goals, each put together in an empty object: about one and a half units high, standing on its
/// origin and looking along +z. They blink, and a part called "VetementHaut" wears the side's colour.
struct MascotModels {
    static void Leopard(SceneObject& empty);  // stands in every stadium until another one is worn
    static void Zebu(SceneObject& empty);
    static void Elephant(SceneObject& empty);
    static void Crab(SceneObject& empty);
};

}  // namespace Vorlane
