// Essence, which useful actions earn and powers cost, and the arming of powers.

#include <algorithm>
#include <limits>

#include "base/Format.h"
#include "base/Log.h"
#include "base/Random.h"
#include "base/Texts.h"
#include "engine/World.h"
#include "match/PowerGeometry.h"
#include "match_fx/DjalondePowerEffect.h"
#include "match_fx/EruptionEffect.h"
#include "match_fx/PowerSequenceEffect.h"
#include "match_fx/RockPrisonEffect.h"
#include "match_fx/StoneFieldEffect.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/DjalondeTargeting.h"
#include "match_scene/MatchPowers.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchQueries.h"

namespace Vorlane::Match::Runtime {

// ---- Essence

int MatchRunner::PowerEnergy(int pionId) const {
    const PionView* pion = Piece(pionId);
    return pion ? TeamPowerEnergy(pion->ownerSlot) : 0;
}

int MatchRunner::PowerCooldown(int pionId) const {
    return essence.Cooldown(pionId, State().turnIndex);
}

bool MatchRunner::PowerChargesLeft(int pionId) const {
    // While a rattan bonus shot is pending, no piece has a power to arm, whatever its side can
    // pay.
    return State().rattanBonusPion < 0 && UsablePower(pionId) != PowerId::None;
}

/// What the rules let a piece arm, whoever asks. After a result of the other phone got lost, with what its side earned
/// there, that phone is trusted to know its own essence.
PowerId MatchRunner::UsablePower(int pionId) const {
    const PionView* pion = Piece(pionId);
    if (!pion) return PowerId::None;
    const bool trusted = remote.MissedResult() && !IsPlayedHere(pion->ownerSlot);
    // The trusted case checks the cooldown alone and leaves out the ledger's CanArm, whose count
    // for that side may lack what the lost result earned.
    const bool may = trusted ? PowerCooldown(pionId) == 0
                             : essence.CanArm(pion->Power(), pionId, pion->ownerSlot, State().turnIndex);
    return may ? pion->Power() : PowerId::None;
}

// ---- Useful actions

void MatchRunner::ApplyActions(const TurnResult& result) {
    // Without an arena the result is neither credited nor announced, and Announce relies on this
    // check when it asks for the ball.
    if (!arena) return;
    for (const EssenceLedger::Earning& earning : essence.Credit(result, simulation)) Announce(earning);
}

static std::string ActionText(const EssenceLedger::Earning& earning) {
    if (earning.action.kind == MatchAction::Pass)
        return Texts::Get("Feedback_Pass", "PASSE {0} · TIR PLUS PRÉCIS", {earning.passes});
    // Dividing as double keeps the fraction: if 10 points made one essence, 15 points would come
    // out as 1.5 and not 1.
    const std::string units = FormatNumber(double(earning.points) / PowerEssenceCosts::PointsPerEssence, "0.#", true);
    return earning.action.kind == MatchAction::Interception
               ? Texts::Get("Feedback_Intercept", "INTERCEPTION · ESSENCES +{0}", {units})
               : Texts::Get("Feedback_Save", "ARRÊT · ESSENCES +{0}", {units});
}

void MatchRunner::Announce(const EssenceLedger::Earning& earning) {
    const PionView* actor = Piece(earning.action.pionId);
    // An action already presented during the shot gets no second text or parry, but UsefulAction
    // is still raised for it. The match is by piece, not by kind of action.
    const bool seen = std::ranges::find(shot.presented, earning.action.pionId) != shot.presented.end();
    const bool stone = earning.action.kind == MatchAction::Save && actor && actor->Power() == PowerId::StoneField;
    if (!seen && stone && State().HasStoneField(earning.slot) && arena->Ball())
        ShowPowerParry(PowerId::StoneField, arena->Ball()->Object().Position());
    UsefulAction(earning.action.kind, earning.slot, earning.passes);
    if (!seen) ActionFeedback(ActionText(earning));
}

void MatchRunner::RestoreActions(std::span<const PowerProgression> powers, std::span<const int> bonuses, int turn,
                                 bool goal, int powerTurn, std::span<const int> chains) {
    // The order differs from this method's own parameters: the chains come before the turn here.
    essence.Restore(powers, bonuses, chains, turn, goal, powerTurn, simulation);
    remote.EssenceRestored();
}

// ---- Arming a power

bool MatchRunner::TryArmPower(int pionId, int sanctuaryTarget) {
    const PionView* caster = Piece(pionId);
    // The null check must stay first, since the other conditions read the caster. During a rattan
    // bonus shot PowerChargesLeft refuses every piece.
    if (!caster || caster->ownerSlot != State().activeSlot || !PowerChargesLeft(pionId)) return false;
    if (!MayAct(caster->ownerSlot)) return false;
    // Powers without an action kind don't need the caster's shot, so a bound piece may still arm
    // those.
    const bool ridesOnShot = PionPower::For(caster->Power()).actionKind != PowerActionKind::None;
    if (ridesOnShot && State().IsBound(pionId)) return false;  // it can't take that shot
    const PowerCommand command = BuildPowerCommand(*caster, sanctuaryTarget);
    // BuildPowerCommand answers with an empty command when the power can't be used, and its power
    // then differs from the caster's.
    if (command.power != caster->Power()) return false;  // it found no target
    PowerRejection rejection;
    // The rules have the last word. A refusal costs nothing, because the essence is spent in
    // PowerIsArmed.
    if (simulation.TryArmPower(command, rejection)) return true;
    LogWarning(Format("[MatchRunner] Pouvoir refusé : {0}", {int(rejection)}));
    return false;
}

/// Without a power when there is nobody to use it on, or no room for it.
PowerCommand MatchRunner::BuildPowerCommand(const PionView& caster, int sanctuaryTarget) const {
    const int slot = caster.ownerSlot, turn = State().turnIndex;
    const PionPower power = PionPower::For(caster.Power());
    PowerCommand command;
    command.turnIndex = turn;
    command.playerSlot = slot;
    command.pionId = caster.pionId;
    command.power = power.id;
    command.freezeTenths = power.freezeTenths;

    // Checked ahead of the switch, so the cases for powers aimed at opponents can count on
    // somebody being there.
    if (power.target == PowerTarget::Opponents && !MatchPowers::HasTargets(arena, &caster)) return {};
    switch (power.id) {
        // This case and the next build their own command, so the fields filled in above don't
        // reach it.
        case PowerId::RockPrison: return MatchPowers::PrisonCommand(arena, &caster, turn);
        case PowerId::BambooBurst: return DjalondeTargeting::BambooCommand(arena, &caster, turn);
        case PowerId::StoneField:
            if (State().HasStoneField(slot)) return {};
            DescribeStoneField(caster, command);
            break;
        case PowerId::MoabiWall: return State().HasMoabiWall(slot) ? PowerCommand{} : command;
        case PowerId::ForestSanctuary: {
            // A negative target means that nobody was chosen and the nearest ally is taken. A
            // chosen piece must pass the same test: another active piece of the caster's side.
            const PionView* ally =
                sanctuaryTarget >= 0 ? Piece(sanctuaryTarget) : MatchPowers::NearestAlly(arena, &caster);
            const bool fits = ally && ally != &caster && ally->ownerSlot == slot && ally->Object().Active();
            if (!fits || State().HasSanctuary(slot)) return {};
            command.affected = {ally->pionId};
            break;
        }
        default:
            // Powers with another kind of target leave the switch unchanged and keep an empty list
            // of affected pieces.
            if (power.target == PowerTarget::Opponents) command.affected = MatchPowers::OpponentsInOwnHalf(arena, slot);
    }
    return command;
}

void MatchRunner::DescribeStoneField(const PionView& caster, PowerCommand& command) const {
    command.stoneDiameter = 2 * FlatRadius(caster.Bounds());
    command.stoneHalfX = arena->pitchHalfLength;
    command.stoneHalfZ = arena->pitchHalfWidth;
    // The underside of the caster: with its centre at 0.5 and a half height of 0.2, the stones get
    // a height of 0.3.
    command.stoneY = caster.Object().Position().y - caster.VisualHalfHeight();
    // Drawn once and carried in the command, so the layout needn't be drawn again by whoever reads
    // it. The range starts at 1, which keeps 0 out.
    command.stoneSeed = Random::Shared().Range(1, std::numeric_limits<int>::max());
}

bool MatchRunner::BeginSanctuarySelection(int pionId) {
    const PionView* caster = Piece(pionId);
    const bool may = caster && MyTurnToAim() && caster->Power() == PowerId::ForestSanctuary &&
                     caster->ownerSlot == State().activeSlot && PowerChargesLeft(pionId) &&
                     !State().HasSanctuary(caster->ownerSlot) && MatchPowers::NearestAlly(arena, caster);
    // Choosing the same caster again cancels the selection, and the method still returns true
    // then. A refused request leaves a running selection as it was.
    if (may) sanctuaryCaster = sanctuaryCaster == pionId ? -1 : pionId;
    return may;
}

// The return value tells whether a selection was under way, not whether the power was armed. A
// missing or refused target leaves sanctuaryCaster set, so another ally can be tried; PowerIsArmed
// clears it.
bool MatchRunner::SelectSanctuaryAlly(const PionView* target) {
    if (sanctuaryCaster < 0) return false;
    if (target) TryArmPower(sanctuaryCaster, target->pionId);
    return true;
}

bool MatchRunner::PreviewUsesShotPower(const PionView* pion) const {
    // Comparing the turn makes an entry from an earlier turn harmless, so nobody has to clear
    // armedBallPower when a turn ends.
    return pion && armedBallPower.kind == PowerActionKind::Shot && armedBallPower.pion == pion->pionId &&
           armedBallPower.turn == State().turnIndex;
}

// ---- An armed power, whoever armed it

void MatchRunner::PowerIsArmed(const PowerCommand& command) {
    sanctuaryCaster = -1;  // no other power follows in this turn, so nobody waits for an ally any more
    const PowerActionKind kind = PionPower::For(command.power).actionKind;
    if (kind != PowerActionKind::None) armedBallPower = {command.pionId, command.turnIndex, kind};
    // The essence is spent before the arena check, so the ledger stays right even when there is no
    // field to show the power on.
    essence.Spend(command);
    if (!arena) return;
    const bool thrown = command.power == PowerId::BambooBurst;
    for (const PiecePose& pose : command.displaced)
        if (PionView* pion = Piece(pose.pieceId))
            pion->Travel({pose.x, pose.y, pose.z}, thrown ? 0.7f : 0.3f, thrown ? 2.4f : 0);
    ShowPower(command);
    // The pieces have just been moved. Without this, the collider queries in MakeRoomFor could
    // still find them at their former places.
    Physics::SyncTransforms();
    if (BallView* ball = arena->Ball()) MakeRoomFor(*ball, command);
}

/// A power knows where to put pieces, not the ball: it may lie under the rocks of a prison, or under a piece that was
/// moved. It doesn't stay locked in with the prisoner either.
void MatchRunner::MakeRoomFor(BallView& ball, const PowerCommand& command) {
    constexpr float Squeezed = 0.95f;  // a ball that merely touches somebody lies well
    const Vec3 here = ball.Object().Position();
    Vec3 place = here;
    if (command.power == PowerId::RockPrison) {
        // The push works in the plane of the pitch, so the ball keeps its height in the next line.
        const AiPoint outside = RockPrisonGeometry::PushOutside({here.x, here.z}, {command.prisonX, command.prisonZ},
                                                                command.prisonRadius, ball.Radius(), command.pionId);
        place = {outside.x, here.y, outside.z};
    }
    const auto* shape = ball.Get<Collider>();
    // A ball of radius 0.5 is tested with 0.475. One pushed out of a prison looks for a free spot
    // as well, because its new place may be taken.
    if (shape && (place != here || !IsFreeSpot(*shape, here, Squeezed * ball.Radius())))
        ball.MoveAside(arena->FreeSpotNear(*shape, place));
}

// The effect gets an object of its own in the scene, not under the runner. A search through the
// runner's children won't find it, so it has to be closed through a stored handle or its own
// CancelFor.
template <class Effect>
Effect& MatchRunner::AddEffect(const char* name, const PowerCommand& command) {
    Effect& effect = Object().InScene().Add(name).template Add<Effect>();
    effect.Build(*this, command);
    return effect;
}

void MatchRunner::ShowPower(const PowerCommand& command) {
    AddEffect<PowerSequenceEffect>("Séquence de pouvoir", command);
    switch (command.power) {
        case PowerId::RockSphere:
            if (arena->Ball()) arena->Ball()->ArmRockSphere(this, command);
            break;
        case PowerId::Eruption:
            // Unlike the effects from AddEffect this one is a child of the runner, which is how
            // ClosePowerVisuals finds it.
            Object().AddChild("Éruption cartoon").Add<EruptionEffect>().Build(*this, command);
            break;
        case PowerId::RockPrison:
            // The handle holds one prison. The former one must be closed before its handle is
            // overwritten, or ClosePowerVisuals could no longer reach it.
            if (prisonEffect) prisonEffect->Close();
            prisonEffect = AddEffect<RockPrisonEffect>("Prison de pierre", command);
            break;
        case PowerId::StoneField:
            RefreshStoneField();
            ActionFeedback(Texts::Get("Feedback_StoneField", "DOMAINE DE FUSSEP · ADVERSAIRES −20 %"));
            break;
        case PowerId::ForestSanctuary:
            ActionFeedback(Texts::Get("Feedback_Sanctuary", "SANCTUAIRE · COÉQUIPIERS +20 %"));
            break;
        case PowerId::RattanWeave:
        case PowerId::MoabiWall:
        case PowerId::BambooBurst:
        case PowerId::FernVeil: AddEffect<DjalondePowerEffect>("Pouvoir de Djalondé", command); break;
        default: break;  // shown by a companion
    }
}

void MatchRunner::RefreshStoneField() {
    if (!arena) return;
    // One effect serves both sides. This condition governs its creation alone: an existing effect
    // is refreshed even after the last field has gone, so it can follow that change too.
    const bool lives = State().IsRunning() && (State().HasStoneField(0) || State().HasStoneField(1));
    if (!stoneEffect && lives) {
        stoneEffect = Object().InScene().Add("Domaine de Fussep").Add<StoneFieldEffect>();
        stoneEffect->Build(*this);
    }
    if (stoneEffect) stoneEffect->Refresh();
}

void MatchRunner::AddPowerObstacles(AiBoard& board) const {
    // The AI's obstacles come from the effects themselves, so they vanish from its board once
    // ClosePowerVisuals has cleared the handles.
    if (prisonEffect) prisonEffect->AddObstacles(board);
    if (stoneEffect) stoneEffect->AddObstacles(board);
}

void MatchRunner::ClosePowerVisuals() {
    DjalondePowerEffect::CancelFor(*this);
    PowerSequenceEffect::CancelFor(*this);
    for (EruptionEffect* eruption : Object().GetAllInChildren<EruptionEffect>()) eruption->Close();
    if (prisonEffect) prisonEffect->Close();
    if (stoneEffect) stoneEffect->Close();
    // With the handles empty, RefreshStoneField builds a new effect for the next field instead of
    // refreshing a closed one.
    prisonEffect = {};
    stoneEffect = {};
}

}  // namespace Vorlane::Match::Runtime
