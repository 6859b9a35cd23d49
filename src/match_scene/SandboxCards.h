#pragma once
#include <array>

#include "match_scene/MatchPlan.h"

namespace Vorlane::Match::Runtime {

/// Gives generated squads cards, since pieces without a card have no power. Used when the pitch scene was opened
/// directly. Each power occurs once, on a position that suits it.
class SandboxCards {
public:
    static void Deal(MatchPlan& plan);

private:
    static constexpr int Places = 5;
    MatchLineup LineUp(int teamId, std::span<const PionSlotRequest> pions);
    PowerId Draw(size_t place);

    std::array<PowerId, Places> left{};  // what the first side left for the second
};

}  // namespace Vorlane::Match::Runtime
