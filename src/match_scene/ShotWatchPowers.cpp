// Powers that stop the ball while it rolls: the wall, the parries of stone and forest, a sphere that breaks.

#include "base/Texts.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchQueries.h"
#include "match_scene/PowerTargets.h"
#include "match_scene/ShotWatch.h"
#include "match_scene/looks/CartoonEffects.h"
#include "match_scene/powers/PlantPowerEffect.h"

namespace Vorlane::Match::Runtime {

/// Whether the ball comes from a piece of the side that shoots.
bool ShotWatch::AttackUnderWay() const {
    // LastContact gives -1 until a piece has touched the ball in this shot, so a toucher
    // remembered from an earlier shot doesn't count as an attack.
    const PionView* last = Watches() ? match.Piece(LastContact()) : nullptr;
    return last && last->ownerSlot == match.State().activeSlot;
}

// ---- Moabi wall

bool ShotWatch::MoabiStops(Vec3 from, Vec3 to, Vec3& point) {
    const MatchState& state = match.State();
    const int defender = MatchState::Opponent(state.activeSlot);
    if (!AttackUnderWay() || !state.HasMoabiWall(defender)) return false;

    const ArenaSetup& arena = *match.arena;
    const float side = PowerTargets::DefendedSide(&arena, defender);
    const float line = PowerTargets::DefendedThird(arena, defender);
    // Multiplying by `side` lets one test serve both ends of the pitch. With side -1 and the line
    // at -3, to.x = -2.5 gives -0.5, so the ball isn't there yet; to.x = -3.2 gives 0.2, and the
    // wall acts.
    if (side == 0 || side * (to.x - line) < 0) return false;
    const float step = to.x - from.x;
    // Only a ball that starts before the line is stopped on it: from 2.8 to 3.2 with the line at
    // 3, halfway. One that is already beyond it stops where it is. The minimum step keeps the
    // division below from blowing up.
    const bool crosses = side * (from.x - line) < 0 && std::abs(step) > 0.0001f;
    point = crosses ? from + (to - from) * Clamp01((line - from.x) / step) : from;

    // The simulation decides whether the wall really fires; if not, the ball rolls on. What fired
    // goes into the shot's mask, bit 0 for slot 0, from which the other phone can replay it.
    const int fired = match.Simulation().TriggerMoabiWalls(1 << defender);
    if (!fired) return false;
    shot.moabiMask |= fired;
    shot.rattanLive = false;
    const int caster = state.moabiWalls[defender]->command.pionId;
    Reward(MatchAction::Save, caster, shot.pion);
    ShowMoabi(point, caster);
    return true;
}

// Only shows the wall and changes no rules, so both the live stop and the replay use it.
void ShotWatch::ShowMoabi(Vec3 point, int caster) {
    moabiRoots = PlantPowerEffect::MoabiBurst(match, point, caster);
    PowerCountered({PowerId::MoabiWall, Texts::Get("Feedback_MoabiWall", "MUR DE MOABI"), point});
    match.ActionFeedback(Texts::Get("Feedback_MoabiStop", "MOABI · ARRÊT"));
}

// ---- Parries

PowerId ShotWatch::Protection(const PionView& pion) const {
    if (!pion.Object().Active()) return PowerId::None;
    return PowerParry::Protection(match.State(), pion.pionId, pion.ownerSlot, pion.Power());
}

// Looks for the protected piece that the ball reaches first. `point` is written only if there is
// one. Nothing is used up here; that happens in Parries.
PionView* ShotWatch::Parrier(Vec3 from, Vec3 to, float ballRadius, Vec3& point) {
    if (!AttackUnderWay()) return nullptr;
    FirstReached first(from, to);
    for (PionView& pion : Living(match.arena->pions))
        if (Protection(pion) != PowerId::None)
            first.Consider(pion, FlatRadius(pion.Bounds()) * PowerParry::RadiusFactor + ballRadius);
    if (first.Pion()) point = first.Point();
    return first.Pion();
}

bool ShotWatch::Parries(PionView& pion, Vec3 point) {
    const PowerId protection = AttackUnderWay() ? Protection(pion) : PowerId::None;
    if (protection == PowerId::None) return false;
    if (protection == PowerId::ForestSanctuary) {
        // Shields break by side, not by piece. If none was left to break, the parry fails before
        // anything is shown or rewarded, and the ball isn't stopped.
        const int broken = match.Simulation().State().BreakSanctuaryShields(1 << pion.ownerSlot);
        if (!broken) return false;
        shot.sanctuaryMask |= broken;
        SanctuaryBurst(pion.ownerSlot, point);
    } else {
        CartoonEffects::Puff(point, 1.3f * pion.VisualRadius(), CartoonEffects::Stone, 8);
    }
    shot.rattanLive = false;
    Reward(MatchAction::Save, pion.pionId, LastContact());
    Present(pion.pionId);
    ShowParry(protection, point);
    return true;
}

// Every protection except StoneField gets the forest text.
void ShotWatch::ShowParry(PowerId protection, Vec3 point) {
    const std::string message = protection == PowerId::StoneField
                                    ? Texts::Get("Feedback_StoneParry", "YINDÉ · PARADE DE PIERRE")
                                    : Texts::Get("Feedback_ForestParry", "JENGI · PARADE VÉGÉTALE");
    PowerCountered({protection, message, point});
    match.ActionFeedback(message);
}

void ShotWatch::ReportSphereBroken(Vec3 point) {
    PowerCountered({PowerId::RockSphere, Texts::Get("Feedback_RockSphereBroken", "SPHÈRE BRISÉE"), point});
    match.ActionFeedback(Texts::Get("Feedback_SphereCountered", "POUVOIR CONTRÉ · SPHÈRE BRISÉE"));
}

// ---- The same, as reported by the phone that played the shot

void ShotWatch::ReplayCounters(int moabiMask, int sanctuaryMask) {
    ReplayMoabi(moabiMask);
    ReplaySanctuaryBreaks(sanctuaryMask);
}

void ShotWatch::ReplayMoabi(int mask) {
    const int fired = match.Simulation().TriggerMoabiWalls(mask);
    // The walls have already been triggered above, so the state follows the other phone even if
    // there is no ball to show the effect at.
    if (!match.arena || !match.arena->Ball()) return;
    const Vec3 ball = match.arena->Ball()->Object().Position();
    for (int slot : {0, 1})
        if (fired & (1 << slot)) ShowMoabi(ball, match.State().moabiWalls[slot]->command.pionId);
}

void ShotWatch::ReplaySanctuaryBreaks(int mask) {
    const int broken = match.Simulation().State().BreakSanctuaryShields(mask);
    for (int slot : {0, 1}) {
        // Only shields broken by this very call are shown. If the mask is 3 but slot 0's shield
        // was already gone, `broken` is 2 and only slot 1 gets its burst.
        if (!(broken & (1 << slot))) continue;
        // The mask carries no contact point, so the first piece that the sanctuary affected stands
        // in for it.
        const PionView* shielded = match.Piece(match.State().sanctuaries[slot]->command.affected.front());
        if (!shielded) continue;
        SanctuaryBurst(slot, shielded->Object().Position());
        ShowParry(PowerId::ForestSanctuary, shielded->Object().Position());
    }
}

}  // namespace Vorlane::Match::Runtime
