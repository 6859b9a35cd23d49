/*
 * Turns a plan's raw choices into what the match uses: aim and power figures for the computer, a
 * line-up for a side and the context that the rules read. A line-up is asked of the side's own
 * source first; if that is absent, returns none or throws, the generator supplies one.
 */
#include "match_scene/MatchPlan.h"

#include <exception>

#include "base/Log.h"
#include "match/ProceduralSquadSource.h"

namespace Vorlane::Match::Runtime {

/// Above an aim error of about 20 degrees, shots look like accidents rather than weak play.
ComputerStrength ComputerStrength::OfSkill(float skill) {
    skill = Clamp01(skill);
    // Skill 0.5 gives 11.3 degrees of noise and a power between 0.14 and 0.925.
    return {.skill = skill,
            .aimNoiseDegrees = 22 - 21.4f * skill,
            .minPower = 0.18f - 0.08f * skill,
            .maxPower = 0.85f + 0.15f * skill};
}

MatchLineup Side::LineUp(std::span<const PionSlotRequest> pions) const {
    try {
        if (squad)
            if (auto lineup = squad(pions)) return std::move(*lineup);
    } catch (const std::exception& failure) {
        // The failure ends here, so control goes on to the generator below.
        LogError("[MatchPlan] Effectif de " + club + " : " + failure.what());
    }
    return ProceduralSquadSource::BuildLineup(teamId, pions);
}

MatchContext MatchPlan::Context() const {
    MatchContext context;
    // Anything but 1 becomes 0, which keeps the context's slot valid.
    context.localSlot = localSlot == 1 ? 1 : 0;
    context.opponentKind = opponent;
    context.teamIdSlot0 = sides[0].teamId;
    context.teamIdSlot1 = sides[1].teamId;
    context.teamNameSlot0 = sides[0].club;
    context.teamNameSlot1 = sides[1].club;
    context.playerNameSlot0 = sides[0].player;
    context.playerNameSlot1 = sides[1].player;
    return context;
}

}  // namespace Vorlane::Match::Runtime
