#pragma once
#include <string>
#include <vector>

#include "protocol/Social.h"
#include "server/Work.h"

namespace Vorlane {

/// Leaderboards: "ld_ranked", "ld_global", and one for each league.
struct Boards {
    static std::vector<BoardRecord> Best(Work& work, const std::string& board, int limit);
    static void Set(Work& work, const std::string& board, const std::string& account, int score,
                    const std::string& metadata);
    static void Leave(Work& work, const std::string& board, const std::string& account);
    /// 1 for the best, 0 when not on the board. Of equal scores, the earlier one ranks higher.
    static int RankOf(Work& work, const std::string& board, const std::string& account);
};

}  // namespace Vorlane
