// From the program's start to its end, with one picture in between: of a match or the home, and of an empty window,
// which the others should take at most three times as long as.

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace {

void StartAndDraw(benchmark::State& state, const char* firstLine) {
    const auto script = std::filesystem::temp_directory_path() / "first-picture.txt";
    std::ofstream(script) << firstLine << "\ndraw 100\n";
    const std::string command = std::string(VORLANE_PROGRAM " --headless --script ") + script.string() + " 2>/dev/null";
    for (auto _ : state)
        if (std::system(command.c_str()) != 0) return state.SkipWithError("the script failed");
    std::filesystem::remove(script);
}

BENCHMARK_CAPTURE(StartAndDraw, EmptyWindow, "")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(StartAndDraw, Home, "scene Navigation")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(StartAndDraw, Match, "scene MatchSandbox")->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
