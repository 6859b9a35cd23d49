#pragma once
#include "engine/Particles.h"
#include "match/PowerId.h"

namespace Vorlane::Match::Runtime {

/// What flies off when a power stops the ball: stones from walls and shells, leaves from plants.
class CounterDebris : public Component {
public:
    void Throw(Vec3 point, PowerId power);

private:
    void Prepare();
    Ref<ParticleSystem> pieces;
    std::shared_ptr<Mesh> leaf;
};

}  // namespace Vorlane::Match::Runtime
