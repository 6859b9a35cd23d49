#pragma once
#include <string>

#include "server/Work.h"

namespace Vorlane {

struct Boards {
    static constexpr const char* Ranked = "ld_ranked";
    static constexpr const char* Global = "ld_global";

    static void Set(Work& work, const std::string& board, const std::string& account, int score,
                    const std::string& metadata);
    /// 1 for the best; 0 for who isn't there. Of equal scores, the earlier one stands higher.
    static int RankOf(Work& work, const std::string& board, const std::string& account);
};

}  // namespace Vorlane
