/*
 * Derives both sides' looks from the match context, applies them to the arena's pieces by owner
 * slot and then passes both to the listeners of Dressed.
 */
#include "match_fx/TeamDresser.h"

#include "match_scene/ArenaSetup.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"
#include "match_scene/PionView.h"
#include "ui/TeamVisuals.h"

namespace Vorlane::Match::Runtime {

void TeamDresser::OnStarted() {
    Dress();
}

void TeamDresser::Dress() {
    const auto* runner = Get<MatchRunner>();
    if (!arena) arena = runner->arena;
    // Without an arena nothing is coloured and Dressed isn't raised.
    if (!arena) return;

    const MatchContext& context = runner->Context();
    const TeamVisual home = Matches::LookOf(0, context), away = Matches::LookOf(1, context);
    for (PionView& pion : Living(arena->pions)) {
        const TeamVisual& look = pion.ownerSlot == 0 ? home : away;
        pion.ApplyTeamColor(look.color);
        pion.ApplyTeamCrest(look.crest);
    }
    Dressed(home, away);
}

}  // namespace Vorlane::Match::Runtime
