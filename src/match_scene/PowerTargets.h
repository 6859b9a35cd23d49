#pragma once
#include <vector>

#include "match/Powers.h"

namespace Vorlane::Match::Runtime {

class ArenaSetup;
class PionView;

/// Whom a power would hit on the pitch as it stands; used both for what the player is shown and for the armed command.
/// If something is missing, the functions return null, 0, false or a command without a power.
struct PowerTargets {
    /// The sign of x of the goal that a side defends; 0 when there is none.
    static float DefendedSide(const ArenaSetup* arena, int slot);
    /// The x where the third of the pitch begins that a side defends.
    static float DefendedThird(const ArenaSetup& arena, int slot);
    static PionView* NearestAlly(const ArenaSetup* arena, const PionView* caster);
    static PionView* NearestOpponent(const ArenaSetup* arena, const PionView* caster);
    static std::vector<int> OpponentsInOwnHalf(const ArenaSetup* arena, int slot);
    /// Whom the piece's power would hit, for a power that hits opponents.
    static std::vector<PionView*> Targets(const ArenaSetup* arena, const PionView* caster);
    static bool HasTargets(const ArenaSetup* arena, const PionView* caster);
    /// A RockPrison around the nearest opponent, with a place outside for everybody who stands in its way.
    static PowerCommand PrisonCommand(const ArenaSetup* arena, const PionView* caster, int turn);
};

}  // namespace Vorlane::Match::Runtime
