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

/// Who has the most points from online matches: `The<PointsBoard>()`.
class PointsBoard : public Service<PointsBoardState> {
public:
    /// Takes the player's own row away, for a game that starts over.
    Task<Outcome> Leave();

private:
    Task<Reply<PointsBoardState>> Read() override;
};

}  // namespace Vorlane
