/*
 * Default course of a match: it starts without waiting, is left when loading fails, and ends in a
 * forfeit when the player gives up.
 */
#include "match_scene/MatchLead.h"

#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"

namespace Vorlane::Match::Runtime {

Task<> MatchLead::Prepare(MatchRunner& match) {
    match.StartMatch();
    co_return;
}

void MatchLead::LoadingFailed(const std::string&) {
    Matches::Leave();
}

int MatchLead::ForfeitingSlot(const MatchRunner& match) {
    // Both sides share the phone in a hot seat, so localSlot can't tell who gives up: if slot 1 is
    // to play, 1 is returned.
    const bool shared = match.Context().opponentKind == OpponentKind::LocalHotSeat;
    return shared ? match.Simulation().SideToPlay() : match.Context().localSlot;
}

void MatchLead::Leave(MatchRunner& match) {
    match.Simulation().Forfeit(ForfeitingSlot(match));
}

}  // namespace Vorlane::Match::Runtime
