#pragma once
#include "engine/Particles.h"

namespace Vorlane::Match::Runtime {

class PionView;

/// The dust that a sliding piece leaves behind. The piece calls Tick every frame, and Reset when it is put elsewhere.
class DustTrail {
public:
    /// `footprint` is the piece's half width, `height` from its centre down to the ground.
    void Build(PionView& pion, float footprint, float height);
    void Tick(float deltaTime);
    void Reset();

private:
    void Follow(Vec3 newHeading);
    static float Rate(float speed);

    Ref<SceneObject> owner;
    Ref<ParticleSystem> dust;
    float groundOffset = 0, footprint = 0;
    Vec3 last{0}, heading{0};
};

}  // namespace Vorlane::Match::Runtime
