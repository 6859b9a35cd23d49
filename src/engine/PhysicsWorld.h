#pragma once
#include <memory>

#include "engine/Physics.h"

namespace Vorlane {

/// The physics of one world. The frame loop steps it; components reach it through Physics and their own methods.
class PhysicsWorld {
public:
    PhysicsWorld();
    ~PhysicsWorld();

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
