#pragma once
#include <vector>

#include "match/Powers.h"

namespace Vorlane::Match::Runtime {

class ArenaSetup;
class PionView;

/// Whom a BambooBurst throws back, and where they land.
struct BambooThrow {
    /// A keeper who stands before its own goal is never thrown.
    static bool ProtectedKeeper(const ArenaSetup& arena, const PionView& pion);
    static std::vector<PionView*> Targets(const ArenaSetup* arena, const PionView* caster);
    /// A command without a power if a target would have no place to land.
    static PowerCommand Command(const ArenaSetup* arena, const PionView* caster, int turn);
};

}  // namespace Vorlane::Match::Runtime
