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

double SecondsOfChildren() {
    rusage used{};
    getrusage(RUSAGE_CHILDREN, &used);
    const auto seconds = [](timeval t) { return double(t.tv_sec) + double(t.tv_usec) / 1e6; };
    return seconds(used.ru_utime) + seconds(used.ru_stime);
}

void Run(benchmark::State& state, const std::string& command) {
    const double before = SecondsOfChildren();
    for (auto _ : state)
        if (std::system(command.c_str()) != 0) return state.SkipWithError("the program failed");
    state.counters["cpu ms"] =
        benchmark::Counter((SecondsOfChildren() - before) * 1000, benchmark::Counter::kAvgIterations);
}

void OfABareWindow(benchmark::State& state) {
    Run(state, BARE_WINDOW);
}
BENCHMARK(OfABareWindow)->MinTime(3)->UseRealTime()->Unit(benchmark::kMillisecond);

void OfTheGame(benchmark::State& state, const char* firstLine) {
    const auto script = std::filesystem::temp_directory_path() / "first-picture.txt";
    std::ofstream(script) << firstLine << "\ndraw 100\n";
    Run(state, std::string(VORLANE_PROGRAM " --headless --script ") + script.string() + " 2>/dev/null");
    std::filesystem::remove(script);
}
BENCHMARK_CAPTURE(OfTheGame, Empty, "")->MinTime(3)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(OfTheGame, Home, "scene Navigation")->MinTime(3)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(OfTheGame, Match, "scene MatchSandbox")->MinTime(3)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
