/*
 * Builds a running match inside its own World and drives it frame by frame, so a test decides how
 * much time passes. The constructor completes the setup into a plan, hands it to Matches::Expect,
 * and only then builds the pitch and the runner. Two callbacks added there fill feedback and
 * results, which Shoot and Settle rely on. A typical test calls StartPlay, places pieces, shoots
 * and settles. The methods that place pieces, shoot or pass turns make this World current first.
 */
#include "match_scene/MatchFixture.h"

#include <algorithm>
#include <stdexcept>

#include "match_scene/PionModel.h"
#include "match_scene/PitchModel.h"

namespace Vorlane::Match::Runtime {

namespace {

/// Gives each piece a card named after its number.
MatchLineup LineUp(const std::array<PowerId, Phone::Pieces>& powers, std::span<const PionSlotRequest> pions) {
    MatchLineup lineup;
    for (const PionSlotRequest& pion : pions) {
        LineupSlot slot;
        slot.pionId = slot.playerId = pion.pionId;
        slot.role = pion.role;
        slot.cardId = std::to_string(pion.pionId);
        slot.ratings = {50, 50, 50, PionRatings::Reference, 50};
        // The number is also the index here, so pionId has to lie between 0 and 9.
        slot.power = powers[size_t(pion.pionId)];
        lineup.players.push_back(slot);
    }
    return lineup;
}

MatchPlan PlanOf(const Phone::Setup& setup) {
    MatchPlan plan = setup.plan;
    plan.opponent = setup.opponent;
    plan.localSlot = setup.localSlot;
    for (int slot : {0, 1}) {
        Side& side = plan.sides[size_t(slot)];
        // With localSlot 0, side 1 gets the default formation only against a remote opponent;
        // otherwise its formation stays empty unless the plan brought one.
        const bool keepsItsPlaces = slot == setup.localSlot || setup.opponent == OpponentKind::Remote;
        if (!side.formation && keepsItsPlaces) side.formation = Formation::Default();
        // The powers are captured by value, as the function is kept in the plan and may be called
        // after the setup is gone.
        if (!side.squad) side.squad = [powers = setup.powers](auto pions) { return LineUp(powers, pions); };
    }
    return plan;
}

/// Throws, because benchmarks without a test framework use this fixture too.
void Require(bool fulfilled, const char* otherwise) {
    if (!fulfilled) throw std::runtime_error(otherwise);
}

}  // namespace

Phone::Phone() : Phone(Setup{}) {}

Phone::Phone(const Setup& setup) {
    World::Use here(world);
    MatchPlan plan = PlanOf(setup);
    if (!plan.lead) plan.lead = lead;
    Matches::Expect(std::move(plan));
    Build(setup);
}

void Phone::Build(const Setup& setup) {
    PitchModel::Build(Scenes::Active());
    // The object is still inactive while tune runs, so its changes are in place before
    // SetActive(true) wakes the runner.
    SceneObject& match = Scenes::Active().AddInactive("Match");
    runner = match.Add<MatchRunner>();
    runner->autoStart = false;
    if (setup.tune) setup.tune(*runner);
    match.SetActive(true);
    runner->ActionFeedback.Add([this](const std::string& line) { feedback.push_back(line); });
    runner->Remote().LocalTurnResolved.Add([this](const TurnResult& result) { results.push_back(result); });
}

Vec2 Phone::At(int pionId) const {
    const Vec3 at = pionId < 0 ? Ball().Object().Position() : Piece(pionId).Object().Position();
    return {at.x, at.z};
}

void Phone::Step(float seconds) {
    world.Step(seconds);
}

void Phone::Run(float seconds) {
    for (float t = 0; t < seconds; t += Frame) Step();
}

bool Phone::RunUntil(const std::function<bool()>& done, float seconds) {
    for (float t = 0; t < seconds && !done(); t += Frame) Step();
    return done();
}

void Phone::StartPlay() {
    World::Use here(world);
    if (!State().IsRunning()) runner->StartMatch();
    Require(RunUntil([&] { return State().phase == MatchPhase::Aiming; }, 10), "no turn began");
}

void Phone::Put(int pionId, Vec2 place) {
    World::Use here(world);
    Piece(pionId).Place({place.x, PionModel::CentreHeight, place.y});
}

void Phone::PutBall(Vec2 place) {
    World::Use here(world);
    Ball().Place({place.x, PionModel::CentreHeight, place.y});
}

void Phone::ClearPitch(std::initializer_list<int> staying) {
    // Pieces 0 to 4 go to negative x and 5 to 9 to positive x, odd numbers on the 5.4 side: piece
    // 7 lands at {5, 5.4}, as 2 + 1.5 * 2 = 5.
    for (int id = 0; id < Pieces; ++id)
        if (std::ranges::find(staying, id) == staying.end())
            Put(id, {(id / 5 ? 1 : -1) * (2.0f + 1.5f * float(id % 5)), id % 2 ? 5.4f : -5.4f});
}

bool Phone::Shoot(int pionId, Vec2 direction, float power) {
    World::Use here(world);
    feedback.clear();
    ShotCommand shot;
    shot.turnIndex = State().turnIndex;
    shot.playerSlot = State().activeSlot;
    shot.pionId = pionId;
    shot.dirX = direction.x;
    shot.dirZ = direction.y;
    shot.power = power;
    shot.finalRush = Rules().InFinalRush();
    ShotRejection rejection;
    return Rules().TryApplyShot(shot, rejection);
}

TurnResult Phone::Settle() {
    // A shot that adds no result yields an empty one, not the result of an earlier shot.
    const size_t before = results.size();
    Require(RunUntil([&] { return State().phase != MatchPhase::Resolving; }, 12), "the shot never ended");
    return results.size() > before ? results.back() : TurnResult{};
}

void Phone::GiveTurnTo(int slot) {
    World::Use here(world);
    for (int i = 0; i < 3 && State().activeSlot != slot; ++i) Rules().PassTurn(State().activeSlot);
    Require(State().activeSlot == slot, "the other side keeps its turn");
}

}  // namespace Vorlane::Match::Runtime
