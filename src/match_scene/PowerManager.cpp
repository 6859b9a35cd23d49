/*
 * Takes powers from the question whether one may be used to their effects on the pitch. Use checks
 * StatusOf, builds a command and offers it to the simulation; HandleArmed takes an armed command
 * and keeps it for the shot if needed, charges the ledger, moves pieces, shows the effect and
 * makes room for the ball. The ledger holds essence, cooldowns and pass bonuses, while the match
 * state says what stands on the pitch. The effects held here follow that state, which lets Rebuild
 * set them up anew.
 */
#include "match_scene/PowerManager.h"

#include <limits>
#include <utility>

#include "base/Format.h"
#include "base/Log.h"
#include "base/Random.h"
#include "base/Texts.h"
#include "engine/World.h"
#include "match/PowerGeometry.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/BambooThrow.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchQueries.h"
#include "match_scene/PowerTargets.h"
#include "match_scene/powers/PlantPowerEffect.h"
#include "match_scene/powers/RockPrisonEffect.h"
#include "match_scene/powers/StoneFieldEffect.h"
#include "protocol/MatchPlay.h"

namespace Vorlane::Match::Runtime {

// ---- May it be used?

int PowerManager::Cooldown(int pionId) const {
    return ledger.Cooldown(pionId, match.State().turnIndex);
}

PowerStatus PowerManager::StatusOf(const PionView& pion) const {
    const MatchState& state = match.State();
    const int slot = pion.ownerSlot;
    const PionPower power = PionPower::For(pion.Power());
    const bool itsTurn = state.phase == MatchPhase::Aiming && slot == state.activeSlot && Matches::Lead().MayAct(slot);
    const bool bonusShot = state.rattanBonusPion >= 0;
    // A bound piece may still use a power without an action kind, since no shot is lost with it.
    const bool missesShot = power.actionKind != PowerActionKind::None && state.IsBound(pion.pionId);
    // The order decides which answer is given when several apply. Price comes last, so
    // TooExpensive means that essence is all that's lacking; a resting piece of a poor side
    // reports CoolingDown.
    if (!power.Exists() || !itsTurn) return PowerStatus::NotNow;
    if (bonusShot) return PowerStatus::BonusShot;
    if (missesShot) return PowerStatus::Bound;
    if (StillActive(pion)) return PowerStatus::StillActive;
    if (!HasTarget(pion)) return PowerStatus::NoTarget;
    if (Cooldown(pion.pionId) > 0) return PowerStatus::CoolingDown;
    return PowerEssenceCosts::CanAfford(power.id, Essence(slot)) ? PowerStatus::Ready : PowerStatus::TooExpensive;
}

bool PowerManager::StillActive(const PionView& pion) const {
    const MatchState& state = match.State();
    // The three named powers are limited per side, so a team-mate with the same power is refused
    // as well. The others are limited per piece, while their shot is outstanding or the simulation
    // requires that piece to shoot.
    switch (pion.Power()) {
        case PowerId::StoneField: return state.HasStoneField(pion.ownerSlot);
        case PowerId::MoabiWall: return state.HasMoabiWall(pion.ownerSlot);
        case PowerId::ForestSanctuary: return state.HasSanctuary(pion.ownerSlot);
        default: return RidesOnShot(pion.pionId) || match.Simulation().RequiredShooter() == pion.pionId;
    }
}

bool PowerManager::HasTarget(const PionView& pion) const {
    // What counts here is that an ally exists; BuildCommand decides which one it is.
    if (pion.Power() == PowerId::ForestSanctuary) return PowerTargets::NearestAlly(match.arena, &pion);
    return PionPower::For(pion.Power()).target != PowerTarget::Opponents ||
           PowerTargets::HasTargets(match.arena, &pion);
}

/// If a result of the other phone got lost, its essence may be too low here: then only the cooldown is checked.
PowerId PowerManager::CarriedBy(int pionId) const {
    const PionView* pion = match.Piece(pionId);
    if (!pion) return PowerId::None;
    // This leniency covers pieces played elsewhere. One that is played here goes through the full
    // check even after a missed result.
    const bool trusted = match.Remote().MissedResult() && !match.IsPlayedHere(pion->ownerSlot);
    const bool may = trusted ? Cooldown(pionId) == 0
                             : ledger.CanArm(pion->Power(), pionId, pion->ownerSlot, match.State().turnIndex);
    return may ? pion->Power() : PowerId::None;
}

// ---- Using it

bool PowerManager::Use(int pionId, int ally) {
    const PionView* caster = match.Piece(pionId);
    if (!caster || StatusOf(*caster) != PowerStatus::Ready) return false;
    const PowerCommand command = BuildCommand(*caster, ally);
    // BuildCommand reports failure through a command without the caster's power, which is caught
    // here before the simulation sees it.
    if (command.power != caster->Power()) return false;
    PowerRejection rejection;
    // Accepting is all that happens here: essence, movement and effects belong to HandleArmed.
    if (match.Simulation().TryArmPower(command, rejection)) return true;
    LogWarning(Format("[MatchRunner] Pouvoir refusé : {0}", {int(rejection)}));
    return false;
}

/// The command has no power if there is no room for the pieces that it moves, or if the ally can't be protected.
PowerCommand PowerManager::BuildCommand(const PionView& caster, int ally) const {
    const int slot = caster.ownerSlot, turn = match.State().turnIndex;
    const PionPower power = PionPower::For(caster.Power());
    PowerCommand command{.turnIndex = turn,
                         .playerSlot = slot,
                         .pionId = caster.pionId,
                         .power = power.id,
                         .freezeTenths = power.freezeTenths};
    switch (power.id) {
        // These two helpers return complete commands of their own; the cases below add to the
        // common one.
        case PowerId::RockPrison: return PowerTargets::PrisonCommand(match.arena, &caster, turn);
        case PowerId::BambooBurst: return BambooThrow::Command(match.arena, &caster, turn);
        case PowerId::StoneField: DescribeStoneField(caster, command); break;
        case PowerId::ForestSanctuary: {
            const PionView* chosen = ally >= 0 ? match.Piece(ally) : PowerTargets::NearestAlly(match.arena, &caster);
            // An ally named by the caller can be any piece, so side, activity and being someone
            // other than the caster are tested here.
            const bool fits = chosen && chosen != &caster && chosen->ownerSlot == slot && chosen->Object().Active();
            if (!fits) return {};
            command.affected = {chosen->pionId};
            break;
        }
        default:
            if (power.target == PowerTarget::Opponents)
                command.affected = PowerTargets::OpponentsInOwnHalf(match.arena, slot);
    }
    return command;
}

void PowerManager::DescribeStoneField(const PionView& caster, PowerCommand& command) const {
    // A stone is as wide as its caster: extents of 0.5 and 0.4 give a diameter of 1.
    command.stoneDiameter = 2 * FlatRadius(caster.Bounds());
    command.stoneHalfX = match.arena->pitchHalfLength;
    command.stoneHalfZ = match.arena->pitchHalfWidth;
    // Level with the caster's underside: its centre minus half its visible height.
    command.stoneY = caster.Object().Position().y - caster.VisualHalfHeight();
    // Drawn once and carried by the command, so whoever receives the command has the same seed.
    // Zero is left out of the range.
    command.stoneSeed = Random::Shared().Range(1, std::numeric_limits<int>::max());
}

bool PowerManager::BeginChoice(int pionId) {
    const PionView* caster = match.Piece(pionId);
    const bool may = caster && match.MyTurnToAim() && caster->Power() == PowerId::ForestSanctuary &&
                     StatusOf(*caster) == PowerStatus::Ready;
    if (!may) return false;
    // With piece 3 choosing, asking for 3 again gives -1, while asking for 4 hands the choice to
    // 4. Both return true; false means that this piece can't start a choice.
    chooser = chooser == pionId ? -1 : pionId;
    if (chooser >= 0)
        match.ActionFeedback(Texts::Get("Power_ChoiceHint", "TOUCHE QUI PROTÉGER · TIRER ANNULE LE POUVOIR"));
    return true;
}

bool PowerManager::Choose(const PionView& ally) {
    if (chooser < 0) return false;
    // The result of Use is ignored because the touch was an answer either way. The choice stays
    // open until HandleArmed ends it, so another ally can be touched after a refusal.
    Use(chooser, ally.pionId);
    return true;
}

void PowerManager::CallOffChoice() {
    // The exchange ends the choice and tells whether there was one, so a normal shot brings no
    // message.
    if (std::exchange(chooser, -1) >= 0) match.ActionFeedback(Texts::Get("Power_ChoiceCalledOff", "SANCTUAIRE ANNULÉ"));
}

int PowerManager::WaitingCaster() const {
    // A kept command counts only in the turn it was armed for; in a later turn it is ignored even
    // if still stored.
    return shotPower.power != PowerId::None && shotPower.turnIndex == match.State().turnIndex ? shotPower.pionId : -1;
}

float PowerManager::StrikeBoost(int pionId) const {
    const bool erupts = RidesOnShot(pionId) && shotPower.power == PowerId::Eruption;
    return erupts ? 1 + PionPower::For(PowerId::Eruption).Share() : 1;
}

// ---- Essence

bool PowerManager::SideHasPassBonus(int slot) const {
    const auto has = [&](const PionView& pion) { return pion.ownerSlot == slot && HasPassBonus(pion.pionId); };
    return match.arena && std::ranges::any_of(Living(match.arena->pions), has);
}

void PowerManager::Credit(const TurnResult& result) {
    // Comes before the ledger is touched, so without an arena nothing is paid either.
    if (!match.arena) return;
    for (const EssenceLedger::CreditedAction& earning : ledger.Credit(result, match.Simulation())) Announce(earning);
}

static std::string ActionText(const EssenceLedger::CreditedAction& earning) {
    if (earning.action.kind == MatchAction::Pass)
        return Texts::Get("Feedback_Pass", "PASSE {0} · TIR PLUS PRÉCIS", {earning.passes});
    // Points are shown as essences with at most one decimal: at 10 points per essence, 25 would
    // read 2.5. A pass has already returned above, as its text gives the number of passes instead.
    const std::string essences =
        FormatNumber(double(earning.points) / PowerEssenceCosts::PointsPerEssence, "0.#", true);
    return earning.action.kind == MatchAction::Interception
               ? Texts::Get("Feedback_Intercept", "INTERCEPTION · ESSENCES +{0}", {essences})
               : Texts::Get("Feedback_Save", "ARRÊT · ESSENCES +{0}", {essences});
}

void PowerManager::Announce(const EssenceLedger::CreditedAction& earning) {
    const PionView* actor = match.Piece(earning.action.pionId);
    // What was already presented during the shot gets no second parry or message. The event below
    // is raised in both cases.
    const bool seen = match.Shot().HasPresented(earning.action.pionId);
    const bool stone = earning.action.kind == MatchAction::Save && actor && actor->Power() == PowerId::StoneField;
    if (!seen && stone && match.State().HasStoneField(earning.slot) && match.arena->Ball())
        match.Shot().ShowParry(PowerId::StoneField, match.arena->Ball()->Object().Position());
    UsefulAction(earning.action.kind, earning.slot, earning.passes);
    if (!seen) match.ActionFeedback(ActionText(earning));
}

void PowerManager::Restore(std::span<const PowerProgression> powers, std::span<const int> bonuses,
                           std::span<const int> chains, int turn, bool afterGoal, int lastPowerTurn) {
    ledger.Restore(powers, bonuses, chains, turn, afterGoal, lastPowerTurn, match.Simulation());
    match.Remote().EssenceRestored();
}

// ---- An armed power, whoever armed it

void PowerManager::HandleArmed(const PowerCommand& command) {
    chooser = -1;  // only one power in a turn: the choice of an ally ends
    // Done even without an arena, as is the payment: the rules' side of a power doesn't depend on
    // anything being visible.
    KeepForShot(command);
    ledger.Spend(command);
    if (!match.arena) return;
    const bool thrown = command.power == PowerId::BambooBurst;
    for (const PiecePose& pose : command.displaced)
        if (PionView* pion = match.Piece(pose.pieceId))
            pion->Travel({pose.x, pion->Object().Position().y, pose.z}, thrown ? 0.7f : 0.3f, thrown ? 2.4f : 0);
    Show(command);
    // MakeRoomFor asks the physics world what lies at the ball's place. Without this, it could
    // still find moved pieces where they were.
    Physics::SyncTransforms();
    if (BallView* ball = match.arena->Ball()) MakeRoomFor(*ball, command);
}

void PowerManager::KeepForShot(const PowerCommand& command) {
    // A power with another trigger leaves a command that already waits as it is.
    if (PionPower::For(command.power).trigger == PowerTrigger::DuringShot) shotPower = command;
}

/// The command has new places for pieces, not for the ball: it moves if it lies under rocks, under a moved piece or
/// inside the prison.
void PowerManager::MakeRoomFor(BallView& ball, const PowerCommand& command) {
    constexpr float Squeezed = 0.95f;  // merely touching a piece is fine
    constexpr float Sliding = 0.3f;    // seconds
    const Vec3 here = ball.Object().Position();
    // OutsidePrison returns the spot unchanged unless it had to push, so a difference means that
    // the ball is enclosed.
    const bool enclosed = command.power == PowerId::RockPrison && OutsidePrison(ball, here) != here;
    // With a radius of 0.4 the test uses 0.38, which leaves 0.02 for pieces that just touch the
    // ball.
    if (enclosed || !IsFreeSpot(*ball.Get<Collider>(), here, Squeezed * ball.Radius()))
        ball.Travel(FreeSpotFor(ball, here), Sliding);
}

Vec3 PowerManager::OutsidePrison(const BallView& ball, Vec3 spot) const {
    // Returning the same spot is what makes MakeRoomFor see the ball as not enclosed.
    if (!match.State().HasRockPrison()) return spot;
    const PowerCommand& cell = match.State().rockPrison;
    const AiPoint outside = RockPrisonGeometry::PushOutside(OnPlane(spot), {cell.prisonX, cell.prisonZ},
                                                            cell.prisonRadius, ball.Radius(), cell.pionId);
    return {outside.x, spot.y, outside.z};
}

Vec3 PowerManager::FreeSpotFor(const BallView& ball, Vec3 wanted) const {
    const MatchState& state = match.State();
    const Vec3 nearest = OutsidePrison(ball, wanted);
    // If the straight way out is blocked, keep some distance from the rocks: they would hide the ball.
    const auto atLarge = [&](Vec3 spot) {
        const AiPoint cell{state.rockPrison.prisonX, state.rockPrison.prisonZ};
        const float away = state.rockPrison.prisonRadius + 3 * ball.Radius();
        // The direct way out is accepted however close it is. Another spot must be further from
        // the prison's centre than its radius plus three ball radii: 2 + 3 * 0.3 = 2.9. Without a
        // prison, distance doesn't matter.
        return !state.HasRockPrison() || spot == nearest || (OnPlane(spot) - cell).Length() > away;
    };
    return match.arena->FreeSpotOnPitch(*ball.Get<Collider>(), nearest, atLarge);
}

template <class Effect>
Effect& PowerManager::AddEffect(const char* name, const PowerCommand& command) {
    Effect& effect = match.Object().InScene().Add(name).template Add<Effect>();
    effect.Build(match, command);
    return effect;
}

void PowerManager::Show(const PowerCommand& command) {
    // Decides from whose point of view the message is worded; the effects are the same for both
    // sides.
    const bool own = match.IsPlayedHere(command.playerSlot);
    const int change = PionPower::For(command.power).magnitude;
    switch (command.power) {
        case PowerId::RockSphere:
            if (match.arena->Ball()) match.arena->Ball()->ArmRockSphere(command);
            break;
        case PowerId::RockPrison: RefreshPrison(); break;
        case PowerId::StoneField:
            RefreshStoneField();
            match.ActionFeedback(
                own ? Texts::Get("Feedback_StoneField", "DOMAINE DE FUSSEP · ADVERSAIRES −{0} %", {change})
                    : Texts::Get("Feedback_StoneFieldSuffered", "DOMAINE DE FUSSEP · TON ÉQUIPE −{0} %", {change}));
            break;
        case PowerId::ForestSanctuary:
            match.ActionFeedback(
                own ? Texts::Get("Feedback_Sanctuary", "SANCTUAIRE · COÉQUIPIERS +{0} %", {change})
                    : Texts::Get("Feedback_SanctuarySuffered", "SANCTUAIRE · ADVERSAIRES +{0} %", {change}));
            break;
        case PowerId::RattanWeave:
        case PowerId::MoabiWall:
        case PowerId::BambooBurst:
        case PowerId::FernVeil: AddEffect<PlantPowerEffect>("Pouvoir végétal", command); break;
        default: break;  // shown by a companion
    }
}

// ---- On the pitch

/// Builds the prison from the rules' state, which also works after a reconnect.
void PowerManager::RefreshPrison() {
    ShowPrison(match.State().HasRockPrison() ? std::optional(match.State().rockPrison) : std::nullopt);
}

void PowerManager::ShowPrison(const std::optional<PowerCommand>& command) {
    // The old prison goes before the new one is built, so two never stand through this reference.
    // Passing no command just clears it.
    if (prison) prison->Close();
    prison = {};
    if (command) prison = AddEffect<RockPrisonEffect>("Prison de pierre", *command);
}

StoneFieldEffect& PowerManager::Stones() {
    // Built at the first need and shared by both sides until CloseVisuals lets it go.
    if (stones) return *stones;
    stones = match.Object().InScene().Add("Domaine de Fussep").Add<StoneFieldEffect>();
    stones->Build(match);
    return *stones;
}

void PowerManager::RefreshStoneField() {
    const MatchState& state = match.State();
    if (prison && !state.HasRockPrison()) prison->Close();  // before stones push pieces aside
    // An existing effect is refreshed even when neither side has a field any more, so that it
    // learns of the end. Otherwise one is built only for a side that has a field.
    if (match.arena && (stones || state.HasStoneField(0) || state.HasStoneField(1))) Stones().Refresh();
}

void PowerManager::Rebuild(const PowerCommand& waiting, std::span<const StoneRise> rises) {
    for (const StoneRise& rise : rises) {
        // Each rise is replayed beside the prison that belongs to it, which may differ from the
        // present one; RefreshPrison afterwards brings back the one in the rules' state.
        ShowPrison(rise.prison);
        Stones().Replay(rise.command, rise.remaining, rise.prison);
    }
    RefreshPrison();
    if (stones) stones->Rebuild();
    // Has to come before the walls are shown again, or the old plant effects would stand beside
    // the new ones.
    PlantPowerEffect::CancelFor(match);
    for (int slot : {0, 1})
        if (match.State().HasMoabiWall(slot)) Show(match.State().moabiWalls[size_t(slot)]->command);
    // The old waiting power and the ball's rock sphere are dropped first, so nothing is left of
    // them if `waiting` carries another power or none. HandleArmed isn't used because it would
    // charge the ledger again.
    shotPower = {};
    if (match.arena->Ball()) match.arena->Ball()->DropRockSphere();
    KeepForShot(waiting);
    Show(waiting);
    // Raised last, so listeners find the pitch already rebuilt.
    Rebuilt(waiting);
}

void PowerManager::AddObstacles(AiBoard& board) const {
    if (prison) prison->AddObstacles(board);
    if (stones) stones->AddObstacles(board);
}

void PowerManager::TurnBegins() {
    // A choice left unanswered doesn't carry over into the new turn.
    chooser = -1;
    RefreshStoneField();
}

/// A bonus for a received pass is lost when a team-mate shoots instead; the shooter's own is used up by the shot.
void PowerManager::ShotBegins(const ShotCommand& command) {
    // From here on RidesOnShot is false for the shooter. A command that waits for another piece is
    // kept.
    if (shotPower.pionId == command.pionId) shotPower = {};
    if (!match.arena) return;
    // The other side's bonuses aren't touched, nor is the shooter's.
    for (const PionView& pion : Living(match.arena->pions))
        if (pion.ownerSlot == command.playerSlot && pion.pionId != command.pionId) ledger.DropPassBonus(pion.pionId);
}

void PowerManager::ChangeEnds() {
    if (prison) prison->Close();
}

void PowerManager::Reset() {
    ledger = {};
    shotPower = {};
    chooser = -1;
    CloseVisuals();
}

void PowerManager::CloseVisuals() {
    // Effects are closed while they can still be reached; the references are emptied afterwards,
    // so the next use builds new ones.
    PlantPowerEffect::CancelFor(match);
    if (prison) prison->Close();
    if (stones) stones->Close();
    prison = {};
    stones = {};
}

}  // namespace Vorlane::Match::Runtime
