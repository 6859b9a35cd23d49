#pragma once
// One player's run through a cup: four groups of four, then knockout rounds with the best two of each group. Pure rules
// without a store. The player is team 0, computer teams are -1001, -1002 and so on; their results are drawn from the
// run's seed.

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "base/Json.h"

namespace Vorlane {

struct CupRun {
    static constexpr size_t Teams = 16, GroupSize = 4;
    static constexpr int GroupMatches = 3;

    struct Team {
        int id = 0, played = 0, points = 0, gf = 0, ga = 0;

        VORLANE_RECORD(id, played, points, gf, ga)
    };
    /// Teams 2j and 2j + 1 play each other.
    struct Round {
        std::string stage;
        std::vector<int> teams, winners;

        VORLANE_RECORD(stage, teams, winners)
    };

    int index = 0;  // number of earlier runs
    int64_t seed = 0;
    std::string stage = "group";  // or "quarter", "semi", "final", "champion", "eliminated"
    std::vector<std::string> squad;
    std::string formation;
    std::vector<std::string> wonBefore;  // stages won in earlier runs: they pay less
    std::map<std::string, int> paid;     // coins, by stage won in this run
    std::vector<Team> teams;             // the first four are the player's group
    std::vector<Round> rounds;

    static CupRun Begin(int index, int64_t seed);

    /// False for a damaged record: the functions below rely on its lists.
    bool IsSound() const;
    bool Finished() const { return stage == "champion" || stage == "eliminated"; }
    int GroupRound() const { return teams[0].played; }
    /// The player's next opponent; 0 when the run is over.
    int Opponent() const;
    /// Records the player's match, draws the other results of its round and sets up what follows. Returns the stage
    /// that the player has won with it, or an empty text.
    std::string Play(int goals, int against);
    /// Whether the player has got through that stage in this run.
    bool HasWon(const std::string& which) const;
    /// The group's teams, best first.
    std::vector<Team> Standings(size_t group) const;

    VORLANE_RECORD(index, seed, stage, squad, formation, wonBefore, teams, rounds, paid)

private:
    std::string PlayGroupRound(int goals, int against);
    void DrawQuarterFinals();
    void FinishRound(int winner);
    void PlayToTheEnd();
};

}  // namespace Vorlane
