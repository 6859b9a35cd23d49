#include "match_fx/TeamDresser.h"

#include "engine/World.h"
#include "match_fx/TeamVisuals.h"
#include "match_hud/MatchHudView.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"

namespace Vorlane::Match::Runtime {

void TeamDresser::OnStarted() {
    Dress();
}

void TeamDresser::Dress() {
    const auto* runner = Get<MatchRunner>();
    if (!runner) return;
    if (!arena) arena = runner->arena;
    if (!arena) return;
    if (!hud) hud = Scenes::FindFirst<MatchHudView>(Include::Inactive);

    const MatchContext& context = runner->Context();
    TeamVisual home, away;
    TeamVisuals::ResolvePair(context.teamIdSlot0, context.GetDisplayLabel(0), context.teamIdSlot1,
                             context.GetDisplayLabel(1), home, away);
    for (PionView* pion : arena->pions) {
        if (!pion) continue;
        const TeamVisual& look = pion->ownerSlot == 0 ? home : away;
        pion->ApplyTeamColor(look.color);
        pion->ApplyTeamCrest(look.crest);
    }
    if (hud) hud->ApplyTeamVisuals(home, away);
}

}  // namespace Vorlane::Match::Runtime
