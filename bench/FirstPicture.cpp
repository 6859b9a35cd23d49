// The time from a program's start to its end, with one frame in between: a match, the home screen, the game without a
// scene, and a bare window without a game. None should take more than three times as long as the bare window. On a busy
// machine, "cpu" is more reliable.

#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace {

double CpuSecondsOfChildren() {
    rusage used{};
    getrusage(RUSAGE_CHILDREN, &used);
    const auto seconds = [](timeval t) { return double(t.tv_sec) + double(t.tv_usec) / 1e6; };
    return seconds(used.ru_utime) + seconds(used.ru_stime);
}

void RunProgram(benchmark::State& state, const std::string& command) {
    const double before = CpuSecondsOfChildren();
    for (auto _ : state)
        if (std::system(command.c_str()) != 0) return state.SkipWithError("the program failed");
    state.counters["cpu ms"] =
        benchmark::Counter((CpuSecondsOfChildren() - before) * 1000, benchmark::Counter::kAvgIterations);
}

void BareWindow(benchmark::State& state) {
    RunProgram(state, BARE_WINDOW);
}
BENCHMARK(BareWindow)->MinTime(3)->UseRealTime()->Unit(benchmark::kMillisecond);

void Game(benchmark::State& state, const char* firstLine) {
    const auto script = std::filesystem::temp_directory_path() / "first-picture.txt";
    std::ofstream(script) << firstLine << "\ndraw 100\n";
    RunProgram(state, std::string(VORLANE_PROGRAM " --headless --script ") + script.string() + " 2>/dev/null");
    std::filesystem::remove(script);
}
BENCHMARK_CAPTURE(Game, Empty, "")->MinTime(3)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Game, Home, "scene Navigation")->MinTime(3)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Game, Match, "scene MatchSandbox")->MinTime(3)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
