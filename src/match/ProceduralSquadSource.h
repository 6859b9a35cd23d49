#pragma once
#include <span>

#include "match/MatchContext.h"

namespace Vorlane::Match {

/// Squads made from a team's id alone, so that a match can always start: the same names, roles and ratings for the same
/// team on every phone and in every run.
class ProceduralSquadSource {
public:
    static MatchLineup BuildLineup(int teamId, std::span<const PionSlotRequest> pions);

    static int PlayerId(int teamId, int index);
    static int TeamLevel(int teamId);  // 42 to 58
};

}  // namespace Vorlane::Match
