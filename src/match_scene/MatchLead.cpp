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

void MatchLead::Leave(MatchRunner& match) {
    const bool shared = match.Context().opponentKind == OpponentKind::LocalHotSeat;
    match.Simulation().Forfeit(shared ? match.State().activeSlot : match.Context().localSlot);
}

}  // namespace Vorlane::Match::Runtime
