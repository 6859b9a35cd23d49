// What a match's 3D picture costs. Machines differ, and the software driver more so: compare the lines of one run with
// "Cleared", a frame in which nothing is drawn.

#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include "../tests/engine/PitchPicture.h"

namespace Vorlane {
namespace {

/// Draws until the driver is done. `samples` a pixel, `spectators` around a match; `moving`: shadows are drawn anew.
void DrawMatch(benchmark::State& state, bool empty, bool moving) {
    if (!Display::Open({.headless = true, .samples = int(state.range(0))})) return state.SkipWithError("no display");
    {
        World world;
        World::Use here(world);
        PitchPicture match(int(state.range(1)));
        match.camera->SetEnabled(!empty);
        world.Step(1 / 60.0f);
        Display::Draw(world);  // shaders are compiled, meshes uploaded
        glFinish();
        float x = 0;
        for (auto _ : state) {
            if (moving) match.pieces[0]->SetPosition({x += 0.001f, 0.19f, 0});
            Display::Draw(world);
            glFinish();
        }
        state.counters["draw calls"] = Display::DrawCalls();
    }
    Display::Close();
}

BENCHMARK_CAPTURE(DrawMatch, Cleared, true, false)->Args({0, 600})->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawMatch, Still, false, false)
    ->Args({0, 0})
    ->Args({0, 600})
    ->Args({4, 600})
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawMatch, Moving, false, true)->Args({0, 600})->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Vorlane
