// Powers that act while the ball rolls: the fern's way through, the wall, the parries of stone and forest.

#include "base/Texts.h"
#include "match_fx/CartoonEffects.h"
#include "match_fx/DjalondePowerEffect.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/MatchPowers.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchQueries.h"

namespace Vorlane::Match::Runtime {

// ---- Fern veil

void MatchRunner::BeginFernVeil(PionView& caster) {
    // Lets the caster pass through the active opponents by switching off collisions between their
    // colliders, pair by pair. Team-mates still collide with the caster.
    fernVeil.caster = caster;
    const auto own = caster.Object().GetAllInChildren<Collider>();
    for (PionView& pion : Living(arena->pions)) {
        if (pion.ownerSlot == caster.ownerSlot || !pion.Object().Active()) continue;
        for (Collider* theirs : pion.Object().GetAllInChildren<Collider>())
            for (Collider* ours : own) {
                if (ours->IsTrigger() || theirs->IsTrigger()) continue;
                // The former setting is kept with each pair, so EndFernVeil doesn't switch on a
                // collision that was already ignored before the veil.
                fernVeil.pairs.push_back({*ours, *theirs, Physics::Ignored(*ours, *theirs)});
                Physics::SetIgnored(*ours, *theirs, true);
            }
    }
}

void MatchRunner::EndFernVeil() {
    // Either collider may be gone by now, and then there is nothing to restore. Clearing the list
    // makes a second call do nothing.
    for (const FernVeil::IgnoredPair& pair : fernVeil.pairs)
        if (pair.a && pair.b) Physics::SetIgnored(*pair.a, *pair.b, pair.previous);
    fernVeil.pairs.clear();
    fernVeil.caster = {};
}

void MatchRunner::DjalondeBallContact(const PionView& toucher) {
    // The veil lasts until its caster touches the ball. The rattan, in contrast, is ended by a
    // touch from the defending side, while one from a team-mate leaves it live.
    if (fernVeil.caster == &toucher) EndFernVeil();
    if (toucher.ownerSlot != State().activeSlot) shot.rattanLive = false;
}

// ---- Moabi wall

bool MatchRunner::TryMoabiStop(Vec3 from, Vec3 to, Vec3& point) {
    // Gives the caller a usable point even when no wall fires.
    point = from;
    const int defender = MatchState::Opponent(State().activeSlot);
    if (!AttackUnderWay() || !State().HasMoabiWall(defender)) return false;

    const float side = MatchPowers::DefendedSide(arena, defender);
    // The wall stands a third of a half away from the kick-off place, towards the defended goal.
    // With kick-off at x = 0 and a half-length of 9, that is x = 3 for side 1 and x = -3 for side
    // -1.
    const float line = arena->BallKickoffPosition().x + side * arena->pitchHalfLength / 3;
    // Multiplying by the side makes "beyond the line" positive at both ends. A step that ends
    // short of the line doesn't set off the wall.
    if (side == 0 || side * (to.x - line) < 0) return false;
    const float step = to.x - from.x;
    // If the step crosses the line, the point is moved onto it: from x = 2 to x = 5 with the line
    // at 3, it lies a third of the way along. A step that starts beyond the line keeps its
    // starting point. The length test avoids dividing by almost nothing.
    if (side * (from.x - line) < 0 && std::abs(step) > 0.0001f)
        point = from + (to - from) * Clamp01((line - from.x) / step);

    // Masks have one bit per slot: 1 for slot 0 and 2 for slot 1. If the rules fire nothing, the
    // ball rolls on.
    const int fired = simulation.TriggerMoabiWalls(1 << defender);
    if (!fired) return false;
    // Kept for DescribeShot, so that the phone that watches can replay the wall.
    shot.moabiMask |= fired;
    shot.rattanLive = false;
    // Read after the wall has fired, so its entry must still be held by the state at this point.
    const int caster = State().moabiWalls[defender]->command.pionId;
    Reward(MatchAction::Save, caster, shot.pion);
    DjalondePowerEffect::MoabiBurst(*this, point, caster);
    Counter(PowerId::MoabiWall, Texts::Get("Feedback_MoabiWall", "MURAILLE DU MOABI"), point);
    ActionFeedback(Texts::Get("Feedback_MoabiStop", "MOABI · ARRÊT"));
    return true;
}

// ---- Parries

/// Whether the ball comes from a piece of the side that shoots.
bool MatchRunner::AttackUnderWay() const {
    // A ball last touched by a defender, or by nobody known, is no longer an attack, and neither
    // wall nor parry acts on it.
    const PionView* last = WatchesContacts() ? Piece(shot.lastContact) : nullptr;
    return last && last->ownerSlot == State().activeSlot;
}

PowerId MatchRunner::ParryProtection(const PionView& pion) const {
    if (!pion.Object().Active()) return PowerId::None;
    return PowerParry::Protection(State(), pion.pionId, pion.ownerSlot, pion.Power());
}

bool MatchRunner::TryFindPowerParry(Vec3 from, Vec3 to, float ballRadius, PionView*& defender, Vec3& point) {
    // Only searches and spends nothing; TryBlockWithPower carries out the parry.
    defender = nullptr;
    if (!AttackUnderWay()) return false;
    FirstReached first(from, to);
    for (PionView& pion : Living(arena->pions))
        if (ParryProtection(pion) != PowerId::None)
            first.Consider(pion, FlatRadius(pion.Bounds()) * PowerParry::RadiusFactor + ballRadius);
    defender = first.Pion();
    if (defender) point = first.Point();
    return defender;
}

bool MatchRunner::TryBlockWithPower(PionView& pion, Vec3 point) {
    // The protection is looked up again here, because it may have ended since the search.
    const PowerId protection = AttackUnderWay() ? ParryProtection(pion) : PowerId::None;
    if (protection == PowerId::None) return false;
    if (protection == PowerId::ForestSanctuary) {
        // The sanctuary's shield breaks as it parries. If none was left to break, the ball isn't
        // blocked and nothing is rewarded.
        const int broken = simulation.State().BreakSanctuaryShields(1 << pion.ownerSlot);
        if (!broken) return false;
        shot.sanctuaryMask |= broken;
        SanctuaryBurst(pion.ownerSlot, point);
    } else {
        CartoonEffects::Puff(point, 1.3f * pion.VisualRadius(), CartoonEffects::Stone, 8);
    }
    shot.rattanLive = false;
    Reward(MatchAction::Save, pion.pionId, shot.lastContact);
    Present(pion.pionId);
    ShowPowerParry(protection, point);
    return true;
}

void MatchRunner::Counter(PowerId power, std::string message, Vec3 point) {
    // Both fields are set before the event, so its listeners can read which power was countered
    // and what to show.
    lastCounterPower = power;
    lastCounterMessage = std::move(message);
    PowerCountered(point);
}

void MatchRunner::ShowPowerParry(PowerId protection, Vec3 point) {
    Counter(protection,
            protection == PowerId::StoneField ? Texts::Get("Feedback_StoneParry", "YINDÉ · PARADE DE PIERRE")
                                              : Texts::Get("Feedback_ForestParry", "JENGI · PARADE VÉGÉTALE"),
            point);
    ActionFeedback(lastCounterMessage);
}

void MatchRunner::ReportPowerCounter(Vec3 point) {
    Counter(PowerId::RockSphere, Texts::Get("Feedback_RockSphereBroken", "SPHÈRE BRISÉE"), point);
    ActionFeedback(Texts::Get("Feedback_SphereCountered", "POUVOIR CONTRÉ · SPHÈRE BRISÉE"));
}

// ---- The same, as told by the phone that played the shot

void MatchRunner::ReplayCounters(int moabiMask, int sanctuaryMask) {
    ReplayMoabi(moabiMask);
    ReplaySanctuaryBreaks(sanctuaryMask);
}

void MatchRunner::ReplayMoabi(int mask) {
    // Comes before the check for arena and ball, so the rules follow the other phone even when
    // there is nothing to draw on.
    const int fired = simulation.TriggerMoabiWalls(mask);
    if (!arena || !arena->Ball()) return;
    // The mask carries no place, so the burst appears where the ball is now.
    const Vec3 ball = arena->Ball()->Object().Position();
    for (int slot : {0, 1})
        if (fired & (1 << slot)) DjalondePowerEffect::MoabiBurst(*this, ball, State().moabiWalls[slot]->command.pionId);
}

void MatchRunner::ReplaySanctuaryBreaks(int mask) {
    // The shields are broken in the state first; a piece that can't be found below costs only the
    // effect and the message.
    const int broken = simulation.State().BreakSanctuaryShields(mask);
    for (int slot : {0, 1}) {
        if (!(broken & (1 << slot))) continue;
        // The first piece in the power's list stands in for the point of impact, so that list
        // mustn't be empty.
        const PionView* shielded = Piece(State().sanctuaries[slot]->command.affected.front());
        if (!shielded) continue;
        SanctuaryBurst(slot, shielded->Object().Position());
        ShowPowerParry(PowerId::ForestSanctuary, shielded->Object().Position());
    }
}

}  // namespace Vorlane::Match::Runtime
