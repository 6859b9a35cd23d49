#pragma once
#include <array>

#include "match_scene/MatchPlan.h"

namespace Vorlane::Match::Runtime {

/// Made-up squads own no cards, and without cards there are no powers. On a pitch that was opened by itself every piece
/// is dealt one: each power is there once, and keepers, defenders and attackers get those that suit them.
class DealtCards {
public:
    static void Deal(MatchPlan& plan);

private:
    static constexpr int Places = 5;
    MatchLineup LineUp(int teamId, std::span<const PionSlotRequest> pions);
    PowerId Draw(size_t place);

    std::array<PowerId, Places> left{};  // what the first side left for the second
};

}  // namespace Vorlane::Match::Runtime
