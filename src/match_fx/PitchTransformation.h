#pragma once
#include "match_fx/PowerDomainScenery.h"

namespace Vorlane::Match::Runtime {

/// Lets the pitch turn to stone or to a forest lawn and back. The new floor fades in over the old one, below lines and
/// shadows, so that nothing of the game gets lost.
class PitchTransformation {
public:
    using Style = PowerDomainScenery::Style;

    /// Without a floor that is marked by a PowerPitchSurface, Tick does nothing.
    void Build(SceneObject& parent, const ArenaSetup& arena);
    void Tick(Style style, float seconds);

private:
    struct Cover {
        const char* filter;
        Ref<MeshRenderer> surface;
        float presence = 0;
    };
    std::shared_ptr<Mesh> BuildMesh() const;
    void CreateSurface(Cover& cover);
    void Fade(Cover& cover, bool wanted, float seconds);

    Ref<SceneObject> parent;
    Vec2 size{0};
    Vec3 centre{0};
    Cover stone{"Effects/cartoon_stone_pitch"}, forest{"Effects/forest_pitch_transform"};
};

}  // namespace Vorlane::Match::Runtime
