// Two hundred whole matches of the computer against itself. They are spread over several processes, because the current
// world and the shared random generator are global.

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <bit>
#include <cstring>
#include <span>
#include <thread>

#include "match_scene/ComputerMatch.h"

namespace Vorlane::Match::Runtime {

namespace {

struct MatchReport {
    bool ended = false;
    int goals = 0, turns = 0;
    int idleTurns = 0;         // most turns in a row without touching the ball
    uint32_t powers = 0;       // one bit for each power that was used
    uint64_t fingerprint = 0;  // hash of all positions in all frames
    char fault[120] = "";
};

void Note(MatchReport& report, const Phone& phone, const char* fault, int piece, Vec2 at) {
    if (!report.fault[0])
        snprintf(report.fault, sizeof report.fault, "%s: piece %d at %g, %g in turn %d", fault, piece, at.x, at.y,
                 phone.State().turnIndex);
}

void Watch(const Phone& phone, MatchReport& report) {
    for (int id = -1; id < Phone::Pieces; ++id) {
        const Vec2 at = phone.At(id);
        const bool inside = std::abs(at.x) <= 11 && std::abs(at.y) <= 6;  // also false for NaN
        if (!inside) Note(report, phone, "outside", id, at);
        for (float value : {at.x, at.y})
            report.fingerprint = (report.fingerprint ^ std::bit_cast<uint32_t>(value)) * 1099511628211u;
    }
}

/// Checks that a goal counts when the ball's centre is behind the goal line, and only then.
class GoalJudge {
public:
    GoalJudge(Phone& phone, MatchReport& report) : phone(phone), report(report) {
        phone.Rules().GoalScored.Add([this](int, int) {
            if (!BallIsIn()) Note(this->report, this->phone, "goal without the ball", -1, this->phone.At(-1));
        });
    }
    void Look() {
        constexpr int Late = 2;  // frames until the next physics step notices it
        framesInside = phone.State().BallInPlay() && BallIsIn() ? framesInside + 1 : 0;
        if (framesInside > Late) Note(report, phone, "no goal", -1, phone.At(-1));
    }

private:
    bool BallIsIn() const { return std::abs(phone.At(-1).x) > 10 && std::abs(phone.At(-1).y) < 1.8f; }

    Phone& phone;
    MatchReport& report;
    int framesInside = 0;
};

/// Counts for how many turns nobody touches the ball.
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
    constexpr float LongestMatch = 400;
    MatchReport report;
    ComputerMatch match(seed);
    Phone& phone = match.phone;
    phone.Rules().PowerArmed.Add([&](const PowerCommand& command) { report.powers |= 1u << int(command.power); });
    IdleBall idle(phone);
    GoalJudge judge(phone, report);
    match.Play(LongestMatch, [&] {
        Watch(phone, report);
        judge.Look();
        idle.Look();
    });
    report.idleTurns = idle.Longest();
    report.ended = phone.State().phase == MatchPhase::Finished && phone.State().matchTimeRemaining <= 0;
    report.goals = phone.State().scores[0] + phone.State().scores[1];
    report.turns = phone.State().turnIndex;
    return report;
}

/// The reports are in memory that is shared with the child processes.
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
    std::vector<uint64_t> seeds(Matches + PlayedAgain);
    for (size_t i = 0; i < seeds.size(); ++i) seeds[i] = 1 + i % Matches;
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
