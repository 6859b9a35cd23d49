/*
 * Switches off collisions between one piece and its active opponents, and restores them later.
 * Raise drops an earlier veil first, so there is one caster at a time.
 */
#include "match_scene/FernVeil.h"

#include "match_scene/ArenaSetup.h"
#include "match_scene/PionView.h"

namespace Vorlane::Match::Runtime {

void FernVeil::Raise(PionView& veiled, const ArenaSetup& arena) {
    Drop();
    caster = veiled;
    const auto own = veiled.Object().GetAllInChildren<Collider>();
    for (PionView& pion : Living(arena.pions)) {
        if (pion.ownerSlot == veiled.ownerSlot || !pion.Object().Active()) continue;
        for (Collider* theirs : pion.Object().GetAllInChildren<Collider>())
            for (Collider* ours : own) {
                if (ours->IsTrigger() || theirs->IsTrigger()) continue;
                // The previous state is kept so that pairs already ignored for another reason stay
                // ignored after Drop.
                pairs.push_back({*ours, *theirs, Physics::Ignored(*ours, *theirs)});
                Physics::SetIgnored(*ours, *theirs, true);
            }
    }
}

void FernVeil::Drop() {
    for (const IgnoredPair& pair : pairs)
        if (pair.a && pair.b) Physics::SetIgnored(*pair.a, *pair.b, pair.previous);
    pairs.clear();
    caster = {};
}

PionView* FernVeil::Caster() const {
    return caster.Get();
}

}  // namespace Vorlane::Match::Runtime
