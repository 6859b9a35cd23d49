#pragma once
#include <string>
#include <vector>

#include "protocol/Social.h"
#include "server/Work.h"

namespace Vorlane {

/// Who stands where on the boards "ld_ranked" and "ld_global", and in leagues.
struct Boards {
    static std::vector<BoardRecord> Best(Work& work, const std::string& board, int limit);
    static void Set(Work& work, const std::string& board, const std::string& account, int score,
                    const std::string& metadata);
    static void Leave(Work& work, const std::string& board, const std::string& account);
    /// 1 for the best; 0 for who isn't there. Of equal scores, the earlier one stands higher.
    static int RankOf(Work& work, const std::string& board, const std::string& account);
};

}  // namespace Vorlane
