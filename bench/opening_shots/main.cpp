// How often the first shot of a match can score, and how many goals a whole match has. Check both after changing the
// pitch, the pieces or the formations.
//
//     opening-shots [PROCESSES] [MATCHES]
//
// For each pair of formations, every field piece of the side that kicks off shoots at full power in all directions that
// hit the ball. Players miss their aim by two degrees (standard deviation), so neighbouring directions are averaged.

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <span>
#include <vector>

#include "match/Formation.h"
#include "match_scene/ComputerMatch.h"
#include "match_scene/MatchFixture.h"
#include "match_scene/PitchQueries.h"

namespace Vorlane::Match::Runtime {
namespace {

constexpr float DirectionStep = 0.5f, AimError = 2;  // degrees
constexpr float MatchSeconds = 180;

struct BestShot {
    float chance = 0, degrees = 0;  // `degrees`: away from the straight line to the goal
    int shooter = 0;
};

/// Returns resultOf(0) to resultOf(count - 1). Runs in several processes, since each can have only one current world.
template <class Result>
std::span<Result> RunInProcesses(size_t count, size_t processes, const std::function<Result(size_t)>& resultOf) {
    void* memory = mmap(nullptr, count * sizeof(Result), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    std::span results(static_cast<Result*>(memory), count);
    std::vector<pid_t> children;
    for (size_t worker = 0; worker < processes; ++worker) {
        children.push_back(fork());
        if (children.back() != 0) continue;
        for (size_t i = worker; i < count; i += processes) results[i] = resultOf(i);
        _exit(0);
    }
    for (pid_t child : children) {
        int status = 0;
        waitpid(child, &status, 0);
        if (status != 0) exit(1);
    }
    return results;
}

/// Resets the pitch for a kick-off by slot 0.
void KickOff(Phone& phone) {
    World::Use here(phone.world);
    if (phone.State().phase == MatchPhase::Goal) phone.Rules().SkipGoalCelebration();
    phone.GiveTurnTo(0);
    phone.Arena().ResetAll();
}

bool Scores(Phone& phone, int shooter, float degrees) {
    KickOff(phone);
    const int before = phone.State().scores[0];
    phone.Shoot(shooter, {std::cos(degrees * DegToRad), std::sin(degrees * DegToRad)}, 1);
    phone.Settle();
    return phone.State().scores[0] > before;
}

/// Directions that miss the ball count as no goal.
float ChanceAround(const std::vector<int>& scores, int aimed) {
    constexpr int Farthest = int(4 * AimError / DirectionStep);
    float goals = 0, all = 0;
    for (int offset = -Farthest; offset <= Farthest; ++offset) {
        const float error = DirectionStep * float(offset) / AimError, weight = std::exp(-error * error / 2);
        const int i = aimed + offset;
        all += weight;
        if (i >= 0 && i < int(scores.size())) goals += weight * float(scores[size_t(i)]);
    }
    return goals / all;
}

/// The line-ups are symmetric, so half of each shooter's directions is enough.
BestShot BestOf(Phone& phone, int shooter) {
    const Vec2 direction = phone.At(-1) - phone.At(shooter);
    const float towardsBall = std::atan2(direction.y, direction.x) * RadToDeg;
    const float reach = FlatRadius(phone.Piece(shooter).Bounds()) + phone.Ball().Radius();
    const float widestAngle = std::asin(std::min(reach / Length(direction), 1.0f)) * RadToDeg;
    std::vector<int> scores;
    for (float offset = -widestAngle; offset <= widestAngle; offset += DirectionStep)
        scores.push_back(Scores(phone, shooter, towardsBall + offset));

    BestShot best{.shooter = shooter};
    for (size_t i = 0; i < scores.size(); ++i) {
        const float chance = ChanceAround(scores, int(i));
        if (chance > best.chance) best = {chance, towardsBall - widestAngle + DirectionStep * float(i), shooter};
    }
    return best;
}

BestShot BestAgainst(const Formation& attacker, const Formation& defender) {
    Phone phone({.plan = {.sides = {Side{.formation = attacker}, Side{.formation = defender}}}});
    phone.Rules().Config().matchDuration = 1e6f;
    phone.Rules().Config().turnDuration = 1e6f;
    phone.StartPlay();
    BestShot best;
    for (int shooter = 1; shooter < 5; ++shooter) {
        KickOff(phone);
        if (phone.At(shooter).y > 0.01f) continue;
        const BestShot shot = BestOf(phone, shooter);
        if (shot.chance > best.chance) best = shot;
    }
    return best;
}

void MeasureShots(size_t processes) {
    const auto& all = Formation::All();
    const size_t count = all.size();
    const auto best = RunInProcesses<BestShot>(count * count, processes,
                                               [&](size_t i) { return BestAgainst(all[i / count], all[i % count]); });
    printf("Best opening shot of each row against each column, in %%\n%8s", "");
    for (const Formation& defender : all) printf("%7s", defender.Label().c_str());
    double sum = 0;
    BestShot worst;
    for (size_t i = 0; i < best.size(); ++i) {
        if (i % count == 0) printf("\n%8s", all[i / count].Label().c_str());
        printf("%7.0f", 100 * best[i].chance);
        sum += best[i].chance;
        if (best[i].chance > worst.chance) worst = best[i];
    }
    printf("\n\nat most %.0f %% (piece %d, %.1f degrees), on average %.0f %%\n", 100 * worst.chance, worst.shooter,
           worst.degrees, 100 * sum / double(best.size()));
}

void MeasureGoals(size_t processes, size_t matches) {
    const auto goals = RunInProcesses<int>(matches, processes, [](size_t i) {
        ComputerMatch match(i + 1);
        match.phone.Rules().Config().matchDuration = MatchSeconds;
        match.Play(4 * MatchSeconds);
        return match.phone.State().scores[0] + match.phone.State().scores[1];
    });
    double sum = 0;
    for (int each : goals) sum += each;
    printf("%.2f goals in %.0f s, over %zu matches of the computer against itself\n", sum / double(matches),
           MatchSeconds, matches);
}

}  // namespace
}  // namespace Vorlane::Match::Runtime

int main(int count, char** arguments) {
    using namespace Vorlane::Match::Runtime;
    const size_t processes = count > 1 ? size_t(std::atoi(arguments[1])) : 3;
    const size_t matches = count > 2 ? size_t(std::atoi(arguments[2])) : 200;
    MeasureShots(processes);
    MeasureGoals(processes, matches);
}
