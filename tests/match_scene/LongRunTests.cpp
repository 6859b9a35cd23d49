// Two hundred whole matches, the computer against itself. One match after another in several processes: the current
// world and the shared random numbers belong to a process.

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <bit>
#include <cstring>
#include <numeric>
#include <span>
#include <thread>

#include "base/Random.h"
#include "match_scene/AiShotSource.h"
#include "match_scene/MatchFixture.h"

namespace Vorlane::Match::Runtime {

namespace {

struct MatchReport {
    bool ended = false;
    int goals = 0, turns = 0;
    int idleTurns = 0;         // the longest time that the ball lay untouched
    uint32_t powers = 0;       // one bit for each that was used
    uint64_t fingerprint = 0;  // of every place that anything was in
    char fault[120] = "";
};

/// The computer in the chair of the player on this phone.
class SecondComputer {
public:
    explicit SecondComputer(MatchRunner& runner) : runner(runner), ai(runner.Object().Add<AiShotSource>()) {
        ai.SetPlayerSlot(0);
        ai.Bind(&runner, runner.arena);
        auto begin = [this](int slot) {
            if (slot == 0) ai.OnTurnStarted(this->runner.State().turnIndex);
        };
        runner.Simulation().TurnStarted.Add(begin);
        runner.Simulation().PassContinued.Add(begin);
    }
    void Play() {
        ShotCommand shot;
        ShotRejection rejection;
        if (runner.State().phase != MatchPhase::Aiming || runner.State().activeSlot != 0) return;
        if (ai.TryTakeShot(shot)) runner.Simulation().TryApplyShot(shot, rejection);
    }

private:
    MatchRunner& runner;
    AiShotSource& ai;
};

std::array<PowerId, Phone::Pieces> DealPowers() {
    std::array<PowerId, Phone::Pieces> powers;
    for (int i = 0; i < Phone::Pieces; ++i) powers[size_t(i)] = PowerId(i + 1);
    for (int i = Phone::Pieces - 1; i > 0; --i)
        std::swap(powers[size_t(i)], powers[size_t(Random::Shared().Range(0, i + 1))]);
    return powers;
}

void Watch(const Phone& phone, MatchReport& report) {
    for (int id = -1; id < Phone::Pieces; ++id) {
        const Vec2 at = phone.At(id);
        const bool inside = std::abs(at.x) <= 11 && std::abs(at.y) <= 6;  // not a number is nowhere
        if (!inside && !report.fault[0])
            snprintf(report.fault, sizeof report.fault, "piece %d at %g, %g in turn %d", id, at.x, at.y,
                     phone.State().turnIndex);
        for (float value : {at.x, at.y})
            report.fingerprint = (report.fingerprint ^ std::bit_cast<uint32_t>(value)) * 1099511628211u;
    }
}

/// Notes for how many turns nobody touched the ball.
class IdleBall {
public:
    explicit IdleBall(const Phone& phone) : phone(phone) {}
    int Longest() const { return longest; }
    void Look() {
        const bool moved = Length(phone.At(-1) - place) > 0.05f;
        if (moved) since = phone.State().turnIndex;
        if (moved) place = phone.At(-1);
        longest = std::max(longest, phone.State().turnIndex - since);
    }

private:
    const Phone& phone;
    Vec2 place{0};
    int since = 0, longest = 0;
};

MatchReport PlayMatch(uint64_t seed) {
    Random::SeedShared(seed);
    MatchReport report;
    Phone phone({.opponent = OpponentKind::Ai, .powers = DealPowers(), .tune = [](MatchRunner& runner) {
                     runner.aiSource = runner.Object().Add<AiShotSource>();
                 }});
    World::Use here(phone.world);
    SecondComputer player(phone.Runner());
    phone.Rules().PowerArmed.Add([&](const PowerCommand& command) { report.powers |= 1u << int(command.power); });
    phone.Runner().StartMatch();
    IdleBall idle(phone);
    constexpr int LongestMatch = 60 * 400;
    for (int frame = 0; frame < LongestMatch && phone.State().phase != MatchPhase::Finished; ++frame) {
        phone.Step();
        player.Play();
        Watch(phone, report);
        idle.Look();
    }
    report.idleTurns = idle.Longest();
    report.ended = phone.State().phase == MatchPhase::Finished && phone.State().matchTimeRemaining <= 0;
    report.goals = phone.State().scores[0] + phone.State().scores[1];
    report.turns = phone.State().turnIndex;
    return report;
}

/// Reports live in memory that parent and children share.
std::span<MatchReport> PlayMatches(const std::vector<uint64_t>& seeds) {
    const size_t bytes = seeds.size() * sizeof(MatchReport);
    void* shared = mmap(nullptr, bytes, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    std::span reports(static_cast<MatchReport*>(shared), seeds.size());
    const size_t workers = std::max(1u, std::thread::hardware_concurrency());
    std::vector<pid_t> children;
    for (size_t worker = 0; worker < workers; ++worker) {
        const pid_t child = fork();
        if (child == 0) {
            for (size_t i = worker; i < seeds.size(); i += workers) reports[i] = PlayMatch(seeds[i]);
            _exit(0);
        }
        children.push_back(child);
    }
    for (pid_t child : children) {
        int status = 0;
        waitpid(child, &status, 0);
        EXPECT_EQ(status, 0) << "a match crashed";
    }
    return reports;
}

}  // namespace

TEST(LongRun, TwoHundredMatchesEndWell) {
    constexpr size_t Matches = 200, PlayedAgain = 8;
    std::vector<uint64_t> seeds(Matches);
    std::iota(seeds.begin(), seeds.end(), 1);
    seeds.insert(seeds.end(), seeds.begin(), seeds.begin() + PlayedAgain);
    const std::span reports = PlayMatches(seeds);

    uint32_t powers = 0;
    double goals = 0;
    for (size_t i = 0; i < Matches; ++i) {
        EXPECT_TRUE(reports[i].ended) << "seed " << seeds[i] << ", turn " << reports[i].turns;
        EXPECT_STREQ(reports[i].fault, "") << "seed " << seeds[i];
        goals += reports[i].goals;
        powers |= reports[i].powers;
    }
    for (size_t i = 0; i < PlayedAgain; ++i)
        EXPECT_EQ(reports[i].fingerprint, reports[Matches + i].fingerprint) << "seed " << seeds[i];
    EXPECT_GE(goals / Matches, 1);
    EXPECT_LE(goals / Matches, 8);
    EXPECT_EQ(std::popcount(powers), 10) << std::hex << powers;
    const size_t idle =
        size_t(std::ranges::count_if(reports.first(Matches), [](auto& r) { return r.idleTurns >= 10; }));
    EXPECT_LE(idle, Matches / 50) << "matches in which both sides left the ball alone";
    RecordProperty("GoalsPerMatch", std::to_string(goals / Matches));
}

}  // namespace Vorlane::Match::Runtime
