#pragma once
#include <vector>

#include "engine/Renderers.h"

namespace Vorlane::Match::Runtime {

class ArenaSetup;

/// What a power over the whole pitch raises on the boards around it: stones with amber tops, or sculpted leaves.
class PowerDomainScenery {
public:
    enum class Style { None, Stone, Forest };

    void Build(SceneObject& parent, const ArenaSetup& arena);
    /// Raises the style's objects and sinks the others, in half a second each.
    void Tick(Style style, float seconds);

private:
    struct Edges {
        float halfLength, nearZ, farZ, groundY;
    };
    static Edges EdgesOf(const ArenaSetup& arena);
    static std::vector<Vec3> OnBoards(const Edges& edges);
    static std::shared_ptr<Mesh> Stones(const Edges& edges);
    static std::shared_ptr<Mesh> Leaves(const Edges& edges);
    static SceneObject& Raise(SceneObject& parent, const char* name, std::shared_ptr<Mesh> mesh, float groundY);
    static void Reveal(SceneObject* row, float& presence, bool wanted, float seconds);

    Ref<SceneObject> stones, leaves;
    float stonePresence = 0, leafPresence = 0;
};

}  // namespace Vorlane::Match::Runtime
