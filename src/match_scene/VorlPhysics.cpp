#include "match_scene/VorlPhysics.h"

namespace Vorlane::Match::Runtime {

void VorlPhysics::Install() {
    Physics::SetBounceThreshold(BounceThreshold);
}

const std::shared_ptr<const PhysicsMaterial>& VorlPhysics::SharedMaterial() {
    static const std::shared_ptr<const PhysicsMaterial> shared =
        std::make_shared<PhysicsMaterial>(PhysicsMaterial{.name = "VorlPiece",
                                                          .dynamicFriction = Friction,
                                                          .staticFriction = Friction,
                                                          .bounciness = Bounciness,
                                                          .frictionCombine = Combine::Average,
                                                          .bounceCombine = Combine::Maximum});
    return shared;
}

void VorlPhysics::ApplyTo(const Component& piece) {
    auto* shape = piece.Get<Collider>();
    if (shape && !shape->Material()) shape->SetMaterial(SharedMaterial());
}

}  // namespace Vorlane::Match::Runtime
