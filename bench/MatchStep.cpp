// A whole match step without a window, compared with the physics step alone for the same bodies. It should take at most
// 1.5 times as long.

#include <benchmark/benchmark.h>

#include "engine/PhysicsWorld.h"
#include "engine/Time.h"
#include "match_scene/MatchFixture.h"

namespace Vorlane::Match::Runtime {

/// Keeps all bodies moving and colliding, as in the busiest moments of a shot.
template <class Step>
static void PlayLively(benchmark::State& state, Step step) {
    constexpr int StepsBetweenKicks = 25;
    Phone phone({.tune = [](MatchRunner& runner) { runner.maxResolveTime = 0; }});
    phone.StartPlay();
    World::Use here(phone.world);
    phone.Step(Time::FixedStep - Time::SinceFixedStep());  // from here on, each frame is one physics step
    phone.Shoot(2, {1, 0.2f}, 0.3f);
    int steps = 0;
    for (auto _ : state) {
        if (steps++ % StepsBetweenKicks == 0) {
            state.PauseTiming();
            phone.Arena().ResetAll();
            for (int id = 0; id < Phone::Pieces; ++id)
                phone.Piece(id).Body()->SetVelocity(TurnAboutY({9, 0, 0}, float(id * 77 + steps)));
            phone.Ball().Body()->SetVelocity({3, 0, 9});
            state.ResumeTiming();
        }
        step(phone);
    }
}

static void PhysicsOfAMatch(benchmark::State& state) {
    PlayLively(state, [](Phone&) { PhysicsWorld::Current().Step(Time::FixedStep); });
}
BENCHMARK(PhysicsOfAMatch);

static void WholeMatchStep(benchmark::State& state) {
    PlayLively(state, [](Phone& phone) { phone.Step(Time::FixedStep); });
}
BENCHMARK(WholeMatchStep);

}  // namespace Vorlane::Match::Runtime
