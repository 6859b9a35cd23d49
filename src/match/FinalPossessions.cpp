/*
 * Works out the score after a forfeit; a slot other than 0 or 1 leaves it unchanged.
 */
#include "match/FinalPossessions.h"

namespace Vorlane::Match {

std::array<int, 2> ForfeitScore::Apply(int score0, int score1, int forfeitingSlot) {
    constexpr int AwardedGoals = 3;
    std::array scores{score0, score1};
    if (forfeitingSlot != 0 && forfeitingSlot != 1) return scores;
    int& winner = scores[1 - forfeitingSlot];
    int& loser = scores[forfeitingSlot];
    // A lead of three or more stands: 5-1 remains, while 4-2 becomes 3-0.
    if (winner - loser < AwardedGoals) {
        winner = AwardedGoals;
        loser = 0;
    }
    return scores;
}

}  // namespace Vorlane::Match
