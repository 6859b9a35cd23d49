// Checks what phones report about their turns.

#include <algorithm>
#include <cmath>

#include "match/MatchWire.h"
#include "match/Pieces.h"
#include "match/Pitch.h"
#include "referee/Turns.h"

namespace Vorlane {

using namespace Match;

namespace {

constexpr size_t MostActions = 10;                      // one per piece and shot
constexpr float LongestPictures = 8.5f;                 // seconds: phones end every shot after 8
constexpr float QuickestShot = 0.4f, QuickestGoal = 1;  // against the computer: seconds after the shot, the kick-off
constexpr float ShowingAnEnding = 0.25f;  // seconds that the other phone needs for it, even without frames

/// On the pitch or in one of its goals, with a small tolerance.
bool IsInside(const PiecePose& pose) {
    constexpr float Margin = 0.3f, High = 5;
    const float x = std::abs(pose.x), z = std::abs(pose.z);
    const bool onPitch = x <= Pitch::HalfLength + Margin && z <= Pitch::HalfWidth + Margin;
    const bool inGoal = x <= Pitch::HalfLength + Pitch::GoalDepth + Margin && z <= Pitch::GoalHalfWidth + Margin;
    return (onPitch || inGoal) && std::abs(pose.y) <= High;
}

}  // namespace

Turns::Verdict Turns::Hear(int sender, OnlineOp op, const std::string& body) {
    switch (op) {
        case OnlineOp::Shot: return HearShot(sender, body);
        case OnlineOp::Result: return HearResult(sender, body);
        case OnlineOp::Goal: return HearGoal(sender, body);
        case OnlineOp::Frame: return HearFrame(sender, body);
        case OnlineOp::Power: return HearPower(sender, body);
        case OnlineOp::Pass: return HearPass(sender, body);
        default: return Verdict::Late;
    }
}

// ---- Shots

Turns::Verdict Turns::HearShot(int sender, const std::string& body) {
    auto command = ReadShotCommand(body);
    if (!command || !ActsFor(sender, command->playerSlot)) return Verdict::Refused;
    const MatchState& state = match.State();
    const std::pair told{command->turnIndex, std::max(command->shotIndex, 1)};
    if (told <= lastShotOf[size_t(sender)]) return Verdict::Late;
    if (command->turnIndex < state.turnIndex) return Verdict::Missed;
    if (pause > 0 || !IsOwn(command->pionId, command->playerSlot)) return Verdict::Refused;

    const bool bonus = state.rattanBonusPion >= 0;
    command->finalRush = match.InFinalRush();
    ShotRejection rejection;
    if (!match.TryApplyShot(*command, rejection)) return Verdict::Refused;
    command->shotIndex = match.ShotIndex();
    lastShot = lastShotOf[size_t(sender)] = {command->turnIndex, command->shotIndex};
    shot = Shot{.command = *command, .power = match.ShotPower(), .reporter = sender, .bonus = bonus, .heardAt = now};
    if (armed.pionId == command->pionId) armed = {};
    for (int i = 0; i < rules.pions; ++i) essence.DropPassBonus(Pieces::Id(command->playerSlot, i));
    phones.Tell(1 - sender, OnlineOp::ShotRelay, *command);
    return Verdict::Fine;
}

/// None when the report is about the current shot and the sender may report it.
std::optional<Turns::Verdict> Turns::Judge(int sender, int turn, int shotIndex) const {
    const std::pair told{turn, shotIndex};
    if (turn < match.State().turnIndex || told < lastShot || (!shot && told == lastShot)) return Verdict::Late;
    if (!shot || told != lastShot) return Verdict::Refused;
    if (sender != shot->reporter && !shot->takenOver) return Verdict::Refused;
    return {};
}

/// When both phones play a shot to its end, the first report counts and the other phone needs a Sync.
std::optional<Turns::Verdict> Turns::JudgeEnding(int sender, int turn, int shotIndex) {
    if (std::pair(turn, shotIndex) != overruled[size_t(sender)]) return Judge(sender, turn, shotIndex);
    overruled[size_t(sender)] = {};
    return Verdict::Missed;
}

/// Whether the end is reported too early. That isn't always cheating: a shot from close range ends early, and a stalled
/// connection delivers late.
bool Turns::EndsTooSoon() const {
    return solo ? now - shot->heardAt < QuickestShot : showTime < ShowingAnEnding;
}

void Turns::EndShot(int sender) {
    showTime = std::max(showTime - ShowingAnEnding, 0.0f);
    if (shot->takenOver) overruled[size_t(1 - sender)] = lastShot;
    shot.reset();
}

Turns::Verdict Turns::HearResult(int sender, const std::string& body) {
    auto result = ReadTurnResult(body);
    if (!result) return Verdict::Refused;
    if (const auto verdict = JudgeEnding(sender, result->turnIndex, result->shotIndex)) return *verdict;
    if (!IsPossible(*result)) return Verdict::Refused;
    if (EndsTooSoon()) return Verdict::Early;

    result->finalRush = shot->command.finalRush;
    result->moabiTriggeredMask |= shot->walls;  // a phone that finishes the other's shot doesn't report these
    result->sanctuaryBrokenMask |= shot->shields;
    BreakPowers(result->moabiTriggeredMask, result->sanctuaryBrokenMask);
    phones.Tell(1 - sender, OnlineOp::ResultRelay, *result);
    essence.Credit(*result, match);
    pitch.ShotEnds(*result);
    EndShot(sender);
    match.CompleteTurn(*result);
    return Verdict::Fine;
}

bool Turns::IsPossible(const TurnResult& result) const {
    if (result.HasGoal() || !IsPossibleFoul(result.foulSlot) || result.actions.size() > MostActions) return false;
    return (!result.passReceived || IsPossiblePass(result)) && IsWholePitch(result.poses);
}

bool Turns::IsWholePitch(const std::vector<PiecePose>& poses) const {
    if (poses.size() != size_t(2 * rules.pions + 1)) return false;
    std::set<int> seen;
    return std::ranges::all_of(poses, [&](const PiecePose& pose) {
        const bool known = pose.pieceId == TurnResult::BallId || match.GetPionOwner(pose.pieceId) >= 0;
        return known && seen.insert(pose.pieceId).second && IsInside(pose);
    });
}

bool Turns::IsPossibleFoul(int slot) const {
    return slot < 0 || (rules.fouls && slot == match.State().activeSlot);
}

/// A pass must be soft and go straight from the shooter to a team-mate.
bool Turns::IsPossiblePass(const TurnResult& result) const {
    if (!PassReception::MayBecomePass(shot->command.power, shot->power, shot->bonus)) return false;
    return std::ranges::any_of(result.actions, [&](const MatchAction& action) {
        return action.kind == MatchAction::Pass && action.fromPionId == shot->command.pionId &&
               action.pionId != action.fromPionId && IsOwn(action.pionId, match.State().activeSlot);
    });
}

void Turns::BreakPowers(int walls, int shields) {
    match.TriggerMoabiWalls(walls);
    match.State().BreakSanctuaryShields(shields);
}

Turns::Verdict Turns::HearGoal(int sender, const std::string& body) {
    auto goal = FromJson<OnlineGoalMessage>(body);
    if (!goal) return Verdict::Refused;
    if (const auto verdict = JudgeEnding(sender, goal->turn_index, goal->shot_index)) return *verdict;
    const int scorerSide = match.GetPionOwner(goal->scorer);
    if (!MatchState::IsValidSlot(goal->slot) || (goal->scorer >= 0 && scorerSide < 0)) return Verdict::Refused;
    if (goal->actions.size() > MostActions || !IsPossibleFoul(goal->foul_slot)) return Verdict::Refused;
    if (EndsTooSoon() || (solo && now - kickedOffAt < QuickestGoal)) return Verdict::Early;

    goal->finalRush = shot->command.finalRush;
    goal->scores.clear();
    BreakPowers(shot->walls, shot->shields);
    phones.Tell(1 - sender, OnlineOp::GoalRelay, *goal);
    essence.Credit({.actions = goal->actions,
                    .finalRush = goal->finalRush,
                    .shotIndex = goal->shot_index,
                    .turnIndex = goal->turn_index},
                   match);
    EndShot(sender);
    match.RegisterFoul(goal->foul_slot);
    match.RegisterGoal(goal->slot, goal->scorer);
    return Verdict::Fine;
}

/// Passes frames of a shot on to the other phone. Dropping one does no harm: the end of the shot still arrives.
Turns::Verdict Turns::HearFrame(int sender, const std::string& body) {
    const auto frame = FromJson<CompactFrame>(body);
    constexpr size_t MostNumbers = 1000;  // in a frame full of contacts
    if (!frame || frame->p.size() + frame->h.size() > MostNumbers) return Verdict::Refused;
    if (Judge(sender, frame->i, frame->s) || shot->takenOver || frameBudget < 1) return Verdict::Late;
    --frameBudget;
    const auto picture = frames.Decode(*frame);
    if (!picture) return Verdict::Refused;
    const float lasts = picture->t - shot->pictured;
    const bool inTime = lasts >= 0 && lasts <= showTime && picture->t <= LongestPictures;
    if (!inTime || !std::ranges::all_of(picture->poses, &IsInside)) return Verdict::Late;
    showTime -= lasts;
    shot->pictured = picture->t;
    shot->walls |= picture->moabiTriggeredMask;
    shot->shields |= picture->sanctuaryBrokenMask;
    if (IsWholePitch(picture->poses)) pitch.See(picture->poses);
    phones.Tell(1 - sender, OnlineOp::FrameRelay, *frame);
    return Verdict::Fine;
}

// ---- Powers and passed turns

Turns::Verdict Turns::HearPower(int sender, const std::string& body) {
    auto command = ReadPowerCommand(body);
    if (!command || !ActsFor(sender, command->playerSlot)) return Verdict::Refused;
    if (body == lastPower) return Verdict::Late;
    if (command->turnIndex < match.State().turnIndex) return Verdict::Missed;
    if (pause > 0 || !essence.CanArm(command->power, command->pionId, command->playerSlot, command->turnIndex))
        return Verdict::Refused;

    const std::vector<PiecePose> poses = std::exchange(command->poses, {});
    claimed = command->power;
    command->freezeTenths = PionPower::For(command->power).freezeTenths;
    PowerRejection rejection;
    if (!match.TryArmPower(*command, rejection)) return Verdict::Refused;
    essence.Spend(*command);
    lastPower = body;
    if (PionPower::For(command->power).trigger == PowerTrigger::DuringShot) armed = *command;
    if (IsWholePitch(poses)) pitch.See(poses);
    if (command->power == PowerId::RockPrison || command->power == PowerId::BambooBurst) pitch.Move(command->displaced);
    phones.Tell(1 - sender, OnlineOp::PowerRelay, *command);
    return Verdict::Fine;
}

Turns::Verdict Turns::HearPass(int sender, const std::string& body) {
    const auto pass = FromJson<OnlinePassMessage>(body);
    if (!pass || !ActsFor(sender, pass->playerSlot)) return Verdict::Refused;
    if (pass->turnIndex < match.State().turnIndex) return Verdict::Late;
    const bool current = pass->turnIndex == match.State().turnIndex && pause <= 0;
    return current && match.PassTurn(pass->playerSlot) ? Verdict::Fine : Verdict::Refused;
}

}  // namespace Vorlane
