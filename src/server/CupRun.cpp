/*
 * Plays a cup for one player, whose team has the id 0, from the group matches to the final. Begin
 * mixes the teams, Opponent names the next one to play, and Play takes the player's result, draws
 * the other results and moves `stage` on. Play returns the stage that was just won, or an empty
 * string. All draws depend on the seed and the round alone.
 */
#include "server/CupRun.h"

#include <algorithm>
#include <array>

#include "base/Random.h"
#include "match/MatchConfig.h"
#include "match/MatchOutcome.h"

namespace Vorlane {
namespace {

// The order matters: the index serves as the step, and the next stage is found by adding 1.
// "eliminated" isn't listed, so StepOf gives 5 for it.
constexpr std::array<const char*, 5> Stages{"group", "quarter", "semi", "final", "champion"};
/// The two matches of each group round, by the teams' positions in the group.
constexpr int Pairings[CupRun::GroupMatches][2][2] = {{{0, 1}, {2, 3}}, {{0, 2}, {1, 3}}, {{0, 3}, {1, 2}}};

int StepOf(const std::string& stage) {
    return int(std::ranges::find(Stages, stage) - Stages.begin());
}

void Count(CupRun::Team& one, CupRun::Team& other, int goals, int against) {
    const auto add = [](CupRun::Team& team, int scored, int taken) {
        ++team.played;
        team.gf += scored;
        team.ga += taken;
        team.points += Match::MatchConfig().PointsFor(Match::ResultOf(scored, taken));
    };
    add(one, goals, against);
    add(other, against, goals);
}

/// Seeded for each round, so that calculating it again gives the same results.
Random RandomOf(const CupRun& run, int round) {
    // Begin uses round 0, the group rounds start at 1 and the knock-out rounds at 11, so that each
    // has its own sequence.
    return Random(uint64_t(run.seed) * 31 + uint64_t(round));
}

}  // namespace

CupRun CupRun::Begin(int index, int64_t seed) {
    CupRun run{.index = index, .seed = seed};
    // The others get -1001, -1002 and so on, so no id but the player's is 0 or above.
    for (size_t i = 0; i < Teams; ++i) run.teams.push_back({.id = i ? -1000 - int(i) : 0});
    Random random = RandomOf(run, 0);
    for (size_t i = Teams - 1; i > 1; --i)  // index 0 is the player, who stays in the first group
        std::swap(run.teams[i], run.teams[size_t(random.Range(1, int(i) + 1))]);
    return run;
}

bool CupRun::IsSound() const {
    if (teams.size() != Teams) return false;
    if (stage == Stages[0]) return GroupRound() >= 0 && GroupRound() < GroupMatches;
    if (Finished()) return true;
    // Opponent and FinishRound rely on this: the last round must be the current stage, with the
    // player in it and an even number of teams.
    if (StepOf(stage) == int(Stages.size()) || rounds.empty() || rounds.back().stage != stage) return false;
    const std::vector<int>& playing = rounds.back().teams;
    return playing.size() % 2 == 0 && std::ranges::find(playing, 0) != playing.end();
}

int CupRun::Opponent() const {
    if (Finished()) return 0;
    // Matches Pairings, where position 0 meets 1, 2 and 3 in turn. Change both together.
    if (stage == Stages[0]) return teams[size_t(GroupRound()) + 1].id;
    const std::vector<int>& playing = rounds.back().teams;
    // Neighbours play each other, and ^ 1 swaps within a pair: 4 gives 5, and 5 gives 4.
    return playing[size_t(std::ranges::find(playing, 0) - playing.begin()) ^ 1];
}

bool CupRun::HasWon(const std::string& which) const {
    // After an elimination, `stage` no longer tells how far the player came, so the rounds do:
    // whoever takes part in a later round has won the earlier one. Out in the semi-final means
    // that "quarter" was won and "semi" wasn't.
    if (stage != "eliminated") return StepOf(which) < StepOf(stage);
    return std::ranges::any_of(rounds, [&](const Round& round) {
        return std::ranges::find(round.teams, 0) != round.teams.end() && StepOf(round.stage) > StepOf(which);
    });
}

std::vector<CupRun::Team> CupRun::Standings(size_t group) const {
    const auto first = teams.begin() + std::ptrdiff_t(group * GroupSize);
    std::vector<Team> table(first, first + GroupSize);
    // By points, then goal difference, then goals scored. The sort is stable, so teams equal in
    // all three keep their order in the group.
    std::ranges::stable_sort(table, std::greater(), [](const Team& team) {
        return std::array{team.points, team.gf - team.ga, team.gf};
    });
    return table;
}

std::string CupRun::Play(int goals, int against) {
    if (Finished()) return "";
    if (stage == Stages[0]) return PlayGroupRound(goals, against);
    const std::string played = stage;
    // A draw doesn't take the player on: after 1:1 the opponent wins the match.
    const bool won = goals > against;
    FinishRound(won ? 0 : Opponent());
    if (won) {
        stage = Stages[size_t(StepOf(played)) + 1];
        return played;
    }
    stage = "eliminated";
    PlayToTheEnd();
    return "";
}

std::string CupRun::PlayGroupRound(int goals, int against) {
    const int round = GroupRound();
    Random random = RandomOf(*this, 1 + round);
    for (size_t group = 0; group < Teams / GroupSize; ++group) {
        for (const auto& [one, other] : Pairings[round]) {
            Team &home = teams[group * GroupSize + size_t(one)], &guest = teams[group * GroupSize + size_t(other)];
            // Drawn even for the player's match, where they go unused, so that the results of the
            // other matches don't depend on it.
            const int scored = random.Range(0, 4), taken = random.Range(0, 4);
            if (home.id == 0)
                Count(home, guest, goals, against);
            else
                Count(home, guest, scored, taken);
        }
    }
    if (round + 1 < GroupMatches) return "";
    DrawQuarterFinals();
    const bool through = std::ranges::find(rounds.back().teams, 0) != rounds.back().teams.end();
    stage = through ? "quarter" : "eliminated";
    if (!through) PlayToTheEnd();
    return through ? Stages[0] : "";
}

/// Teams of the same group can only meet again in the final.
void CupRun::DrawQuarterFinals() {
    // The first four places form one half of the draw and the last four the other. The winner and
    // the second of each group are in different halves.
    const auto place = [this](size_t group, size_t rank) { return Standings(group)[rank].id; };
    rounds.push_back({.stage = Stages[1],
                      .teams = {place(0, 0), place(1, 1), place(2, 0), place(3, 1), place(1, 0), place(0, 1),
                                place(3, 0), place(2, 1)}});
}

/// `winner` has won its match already; the other results are drawn from the seed.
void CupRun::FinishRound(int winner) {
    Round& round = rounds.back();
    const int step = StepOf(round.stage);
    Random random = RandomOf(*this, 10 + step);
    for (size_t i = 0; i < round.teams.size(); i += 2) {
        // Drawn for decided matches too, which keeps the later draws the same whoever wins.
        const int drawn = round.teams[i + size_t(random.Range(0, 2))];
        const bool decided = round.teams[i] == winner || round.teams[i + 1] == winner;
        round.winners.push_back(decided ? winner : drawn);
    }
    rounds.push_back({.stage = Stages[size_t(step) + 1], .teams = rounds.back().winners});
}

// Each FinishRound appends the next stage, so this ends with a "champion" round that holds the one
// team left.
void CupRun::PlayToTheEnd() {
    constexpr int Nobody = 1;  // no team has this id, so all results are drawn
    while (rounds.back().stage != Stages.back()) FinishRound(Nobody);
}

}  // namespace Vorlane
