#pragma once
#include <vector>

#include "backend/Service.h"
#include "save/Profile.h"

namespace Vorlane {

struct LeaderboardData {
    int rank = 0;
    std::string Username;
    int idEquipe = 0;
    int score = 0;
    StatRencontreData metadata;
};

struct PointsBoardState {
    std::vector<LeaderboardData> general;  // the best fifty
    LeaderboardData player;                // rank 0 before the first online match
};

/// Leaderboard of the points from online matches: `The<PointsBoard>()`.
class PointsBoard : public Service<PointsBoardState> {
public:
    /// Removes the player's own row, for a player who starts over.
    Task<Outcome> Leave();

private:
    Task<Reply<PointsBoardState>> Read() override;
};

}  // namespace Vorlane
