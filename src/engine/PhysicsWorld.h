#pragma once
#include <memory>

#include "engine/Physics.h"

namespace Vorlane {

/// The physics of one world. The frame loop steps it; components reach it through Physics and their own methods.
class PhysicsWorld {
public:
    PhysicsWorld();
    ~PhysicsWorld();

    /// Contacts are found at the end of each inner step. At full speed, a ball moves by a fifth of its size in one, so
    /// it can't pass through anything. Continuous collision detection isn't needed; it would make the bounces inexact.
    static constexpr int InnerSteps = 4;

    static PhysicsWorld& Current();
    /// One fixed step: reads changed transforms, simulates in short inner steps, writes transforms back, then calls
    /// OnContact and OnTrigger.
    void Step(float seconds);

    struct State;
    State& Internals() { return *state; }

private:
    std::unique_ptr<State> state;
};

}  // namespace Vorlane
