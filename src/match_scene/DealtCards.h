#pragma once
#include <array>

#include "match/MatchServices.h"
#include "match/Powers.h"

namespace Vorlane::Match::Runtime {

/// Generated squads own no cards, and without cards there are no powers. Until a collection brings its own, every piece
/// is dealt one at the start of a match: each power is on the pitch once, and keepers, defenders and attackers get
/// those that suit them.
class DealtCards : public ISquadSource {
public:
    /// For the start of the game. A collection that fills the same services later takes over.
    static void FillServices();

    std::optional<MatchLineup> BuildLineup(int teamId, std::span<const PionSlotRequest> pions) override;

private:
    static constexpr int Places = 5;
    PowerId Draw(size_t place);

    std::array<PowerId, Places> left{};  // what the first side left for the second
};

}  // namespace Vorlane::Match::Runtime
