#include <benchmark/benchmark.h>

#include "match/TacticalShotPlanner.h"

using namespace Vorlane::Match;

/// The most expensive search: every piece is free, and a power has put 24 rocks on the pitch. Limit: 2 ms per shot.
static void PlanOneShot(benchmark::State& state) {
    AiBoard board;
    board.ball = {0.5f, 0.3f};
    board.goal = {10, 0};
    board.ownGoal = {-10, 0};
    for (int i = 0; i < 10; ++i) {
        const float x = i % 5 ? 2.0f + float(i % 5) : 9.2f, z = float(i * 3 % 7) - 3;
        board.pieces.push_back({.id = i, .slot = i / 5, .position = {i < 5 ? -x : x, z}});
    }
    for (int i = 0; i < state.range(0); ++i)
        board.pieces.push_back(
            {.id = -1000 - i, .slot = -1, .position = {5, float(i) / 4 - 3}, .radius = 0.2f, .speed = 0});
    for (auto _ : state) benchmark::DoNotOptimize(TacticalShotPlanner::TryPlan(board));
}
BENCHMARK(PlanOneShot)->Arg(0)->Arg(24)->Unit(benchmark::kMillisecond);
