// The cost of drawing a match in 3D. Results differ between machines and drivers, so compare the lines of one run with
// "Cleared", a frame in which nothing is drawn.

#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include "../tests/engine/PitchPicture.h"
#include "base/Random.h"
#include "engine/InputSource.h"
#include "engine/Resources.h"
#include "match_scene/MatchScript.h"
#include "scenes/Scenes.h"

namespace Vorlane {
namespace {

/// Waits for the driver after each frame. Arguments: samples per pixel, spectators. `moving` redraws the shadows.
void DrawMatch(benchmark::State& state, bool empty, bool moving) {
    if (!Display::Open({.headless = true, .samples = int(state.range(0))})) return state.SkipWithError("no display");
    {
        World world;
        World::Use here(world);
        PitchPicture match(int(state.range(1)));
        match.camera->SetEnabled(!empty);
        world.Step(1 / 60.0f);
        Display::Draw(world);  // compiles shaders and uploads meshes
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

/// Simulates a player who thinks for three seconds, then shoots as soon as it's possible.
class Player {
public:
    void PlayFrame() {
        constexpr int Finger = 1, Thinking = 180, Drawn = Thinking + 20;
        if (++frames == Thinking) {
            const auto turn = Match::Runtime::MatchScript::PlayersTurn();
            if (!turn) --frames;
            if (turn) InputSource::Touch(Finger, TouchPhase::Began, (drag = turn->drag).from);
        } else if (frames > Thinking && frames < Drawn) {
            InputSource::Touch(Finger, TouchPhase::Moved, Lerp(drag.from, drag.to, float(frames - Thinking) / 19));
        } else if (frames == Drawn) {
            InputSource::Touch(Finger, TouchPhase::Ended, drag.to);
            frames = 0;
        }
    }

private:
    Match::Runtime::MatchScript::Drag drag;
    int frames = 0;  // since the last shot
};

/// The real match at a phone's resolution. Limit for a frame: 16 ms, so that phones stay cool and save battery.
void DrawRealMatch(benchmark::State& state, bool played) {
    if (!Display::Open({.width = int(state.range(0)), .height = int(state.range(1)), .headless = true}))
        return state.SkipWithError("no display");
    Resources::UseFolders(std::filesystem::path(VORLANE_PROGRAM).parent_path() / "resources", Resources::DataFolder());
    {
        World world;
        World::Use here(world);
        Random::SeedShared(1);  // the same match in every run
        Scenes::Register("Match", BuildMatchSandbox);
        Scenes::Load("Match");
        for (int frame = 0; frame < 300; ++frame) world.Step(1 / 60.0f);  // until the countdown is over
        Display::Draw(world);
        glFinish();
        Player player;
        for (auto _ : state) {
            if (played) player.PlayFrame();
            world.Step(1 / 60.0f);
            Display::Draw(world);
            glFinish();
        }
        state.counters["draw calls"] = Display::DrawCalls();
    }
    Display::Close();
}

BENCHMARK_CAPTURE(DrawRealMatch, Waiting, false)
    ->Args({1600, 720})
    ->Args({2400, 1080})
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawRealMatch, Played, true)
    ->Args({1600, 720})
    ->Iterations(1800)
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Vorlane
