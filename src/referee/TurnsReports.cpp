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

// HandleResult() and HandleGoal() refuse a report with more actions than this; exactly ten still
// pass.
constexpr size_t MostActions = 10;  // one per piece and shot
// Compared with a frame's own time within the shot, so the half second is slack beyond the longest
// shot.
constexpr float LongestFrameTime = MatchTimes::LongestShot + 0.5f;
// Against the computer: seconds from a shot to its end, and from a kick-off to a goal.
constexpr float QuickestShot = 0.4f, QuickestGoal = 1;
constexpr float ShortestPlayback = 0.25f;  // seconds that the other phone shows a shot, even without frames

}  // namespace

// An operation without a handler here gives Outdated rather than Refused.
Turns::ReportStatus Turns::Handle(int sender, OnlineOp op, const std::string& body) {
    switch (op) {
        case OnlineOp::Shot: return HandleShot(sender, body);
        case OnlineOp::Result: return HandleResult(sender, body);
        case OnlineOp::Goal: return HandleGoal(sender, body);
        case OnlineOp::Frame: return HandleFrame(sender, body);
        case OnlineOp::Power: return HandlePower(sender, body);
        case OnlineOp::Pass: return HandlePass(sender, body);
        default: return ReportStatus::Outdated;
    }
}

// ---- Shots

Turns::ReportStatus Turns::HandleShot(int sender, const std::string& body) {
    auto command = ReadShotCommand(body);
    if (!command || !ActsFor(sender, command->playerSlot)) return ReportStatus::Refused;
    const MatchState& state = match.State();
    // A shot index below 1 counts as the first shot. Pairs compare by turn first, then by shot
    // within the turn.
    const std::pair reported{command->turnIndex, std::max(command->shotIndex, 1)};
    // Tested before the turn, so a repeat of a shot that was already accepted is Outdated, while a
    // shot that comes after its turn has passed is TooLate. With {3, 1} stored and the match in
    // turn 6, {3, 1} gives Outdated and {5, 1} gives TooLate.
    if (reported <= lastShotOf[size_t(sender)]) return ReportStatus::Outdated;
    if (command->turnIndex < state.turnIndex) return ReportStatus::TooLate;
    if (pause > 0 || !IsOwn(command->pionId, command->playerSlot)) return ReportStatus::Refused;

    // Read before the shot is applied, since it must describe the state that the shot started
    // from. IsPossiblePass() needs it when the result arrives.
    const bool bonus = state.rattanBonusPion >= 0;
    command->finalRush = match.InFinalRush();
    ShotRejection rejection;
    if (!match.TryApplyShot(*command, rejection)) return ReportStatus::Refused;
    // The match's own count replaces the reported one, so the relay and all later comparisons with
    // lastShot use the same number.
    command->shotIndex = match.ShotIndex();
    lastShot = lastShotOf[size_t(sender)] = {command->turnIndex, command->shotIndex};
    turnsMissed[size_t(command->playerSlot)] = 0;
    shot = Shot{.command = *command,
                .power = match.ShotPower(),
                .reporter = sender,
                .bonus = bonus,
                .receivedAt = now,
                .ballSeenAt = now};
    // A power that was armed for the shot ends with the shot of its own piece; one on another
    // piece stays armed.
    if (armed.pionId == command->pionId) armed = {};
    for (int i = 0; i < rules.pions; ++i) essence.DropPassBonus(Pieces::Id(command->playerSlot, i));
    phones.Send(1 - sender, OnlineOp::ShotRelay, *command);
    return ReportStatus::Accepted;
}

/// None when the report is about the current shot and the sender may report it.
std::optional<Turns::ReportStatus> Turns::CheckReport(int sender, int turn, int shotIndex) const {
    const std::pair reported{turn, shotIndex};
    // Shots before the last one are over, and the last one is over once `shot` is empty. With
    // lastShot {4, 2}, a report on {4, 1} is Outdated, and so is {4, 2} after its end, but {4, 3}
    // is Refused because that shot never started.
    const bool alreadyEnded = reported < lastShot || (!shot && reported == lastShot);
    if (turn < match.State().turnIndex || alreadyEnded) return ReportStatus::Outdated;
    if (!shot || reported != lastShot) return ReportStatus::Refused;
    if (sender != shot->reporter && !shot->otherPhoneFinishes) return ReportStatus::Refused;
    return {};
}

/// When both phones play a shot to its end, the first report counts and the other phone needs a Sync.
std::optional<Turns::ReportStatus> Turns::CheckEnding(int sender, int turn, int shotIndex) {
    // EndShot() notes in `overruled` the shot whose end the other phone reported first. The note
    // answers one report and is then cleared, so a repeat goes through CheckReport() and gets
    // Outdated.
    if (std::pair(turn, shotIndex) != overruled[size_t(sender)]) return CheckReport(sender, turn, shotIndex);
    overruled[size_t(sender)] = {};
    return ReportStatus::TooLate;
}

/// Whether the end is reported too early. That isn't always cheating: a shot from close range ends early, and a stalled
/// connection delivers late.
bool Turns::EndsTooSoon() const {
    // Against the computer the clock since the shot decides. Otherwise the budget must still cover
    // ShortestPlayback, which EndShot() takes off; HandleFrame() has already deducted the time of
    // each frame it passed on.
    return againstComputer ? now - shot->receivedAt < QuickestShot : playbackBudget < ShortestPlayback;
}

/// Whether the ball can have rolled into the goal since it was last seen. Frames may be missing after a stalled
/// connection.
bool Turns::CanHaveScored(int slot) const {
    const PiecePose ball = pitch.Ball();
    const float toLine = Pitch::HalfLength - ball.x * EndAttackedBy(slot);
    // Zero while the ball is level with the goal mouth, otherwise the sideways distance to the
    // nearer post.
    const float toPost = std::max(std::abs(ball.z) - Pitch::GoalHalfWidth, 0.0f);
    // The straight distance to the goal must be coverable at top speed in the time since
    // ballSeenAt. With 3 to the line and 4 to the post that is 5. A ball already past the line
    // counts as 0 from it, not as negative.
    return std::hypot(std::max(toLine, 0.0f), toPost) <=
           MatchPace::Speed(MatchPace::FastestBall) * float(now - shot->ballSeenAt);
}

// Needs a current shot, and must come after the last use of its fields. lastShot stays, so that
// CheckReport() can still recognise late reports about this shot.
void Turns::EndShot(int sender) {
    playbackBudget = std::max(playbackBudget - ShortestPlayback, 0.0f);
    if (shot->otherPhoneFinishes) overruled[size_t(1 - sender)] = lastShot;
    shot.reset();
}

Turns::ReportStatus Turns::HandleResult(int sender, const std::string& body) {
    auto result = ReadTurnResult(body);
    if (!result) return ReportStatus::Refused;
    // Must precede IsPossible(), which reads the current shot: an empty status guarantees that
    // there is one.
    if (const auto status = CheckEnding(sender, result->turnIndex, result->shotIndex)) return *status;
    if (!IsPossible(*result)) return ReportStatus::Refused;
    // Nothing has changed yet at this point, so the shot stays open and its end can be reported
    // again.
    if (EndsTooSoon()) return ReportStatus::TooEarly;

    // From here the report is corrected with what was stored about the shot, before it is relayed,
    // credited and applied.
    result->finalRush = shot->command.finalRush;
    result->moabiTriggeredMask |= shot->walls;  // a phone that finishes the other's shot doesn't report these
    result->sanctuaryBrokenMask |= shot->shields;
    BreakPowers(result->moabiTriggeredMask, result->sanctuaryBrokenMask);
    phones.Send(1 - sender, OnlineOp::ResultRelay, *result);
    essence.Credit(*result, match);
    pitch.SetResult(*result);
    EndShot(sender);
    match.CompleteTurn(*result);
    return ReportStatus::Accepted;
}

bool Turns::IsPossible(const TurnResult& result) const {
    // A result with a goal is refused, because goals have their own message and their own checks
    // in HandleGoal().
    if (result.HasGoal() || !IsPossibleFoul(result.foulSlot) || result.actions.size() > MostActions) return false;
    return (!result.passReceived || IsPossiblePass(result)) && IsWholePitch(result.poses);
}

bool Turns::IsWholePitch(const std::vector<PiecePose>& poses) const {
    // Both teams and the ball: with 5 pieces each that makes 11 poses. As the count is exact and
    // each id must be known and new, no piece can be missing or appear twice.
    if (poses.size() != size_t(2 * rules.pions + 1)) return false;
    std::set<int> seen;
    return std::ranges::all_of(poses, [&](const PiecePose& pose) {
        const bool known = pose.pieceId == TurnResult::BallId || match.GetPionOwner(pose.pieceId) >= 0;
        return known && seen.insert(pose.pieceId).second && pose.IsOnPitch();
    });
}

bool Turns::IsPossibleFoul(int slot) const {
    // A negative slot means that there was no foul. Otherwise only the player whose turn it is can
    // have committed it.
    return slot < 0 || (rules.fouls && slot == match.State().activeSlot);
}

/// A pass must be soft and go straight from the shooter to a team-mate.
bool Turns::IsPossiblePass(const TurnResult& result) const {
    // Judged by the power and bonus stored when the shot was accepted, not by anything in the
    // result.
    if (!PassReception::MayBecomePass(shot->command.power, shot->power, shot->bonus)) return false;
    return std::ranges::any_of(result.actions, [&](const MatchAction& action) {
        return match.IsPass(action) && action.fromPionId == shot->command.pionId;
    });
}

void Turns::BreakPowers(int walls, int shields) {
    match.TriggerMoabiWalls(walls);
    match.State().BreakSanctuaryShields(shields);
}

Turns::ReportStatus Turns::HandleGoal(int sender, const std::string& body) {
    auto goal = FromJson<OnlineGoalMessage>(body);
    if (!goal) return ReportStatus::Refused;
    if (const auto status = CheckEnding(sender, goal->turn_index, goal->shot_index)) return *status;
    const int scorerSide = match.GetPionOwner(goal->scorer);
    // A negative scorer is accepted as no known piece, but any other id must belong to one of the
    // two players.
    if (!MatchState::IsValidSlot(goal->slot) || (goal->scorer >= 0 && scorerSide < 0)) return ReportStatus::Refused;
    if (goal->actions.size() > MostActions || !IsPossibleFoul(goal->foul_slot)) return ReportStatus::Refused;
    if (EndsTooSoon() || !CanHaveScored(goal->slot) || (againstComputer && now - kickedOffAt < QuickestGoal))
        return ReportStatus::TooEarly;

    goal->finalRush = shot->command.finalRush;
    // Scores from the sender are not passed on; the goal is counted by RegisterGoal() below.
    goal->scores.clear();
    // The masks gathered from the frames are used here, so walls and shields that broke during the
    // shot also break when it ends in a goal.
    BreakPowers(shot->walls, shot->shields);
    phones.Send(1 - sender, OnlineOp::GoalRelay, *goal);
    essence.Credit(goal->Result(), match);
    EndShot(sender);
    match.RegisterFoul(goal->foul_slot);
    match.RegisterGoal(goal->slot, goal->scorer);
    return ReportStatus::Accepted;
}

/// Passes frames of a shot on to the other phone. Dropping one does no harm: the end of the shot still arrives.
Turns::ReportStatus Turns::HandleFrame(int sender, const std::string& body) {
    const auto frame = FromJson<CompactFrame>(body);
    constexpr size_t MostNumbers = 1000;  // in a frame full of contacts
    // Bounds the size before any decoding is done.
    if (!frame || frame->p.size() + frame->h.size() > MostNumbers) return ReportStatus::Refused;
    if (CheckReport(sender, frame->i, frame->s) || shot->otherPhoneFinishes || frameBudget < 1)
        return ReportStatus::Outdated;
    // Paid before decoding, so a frame that can't be decoded also uses up budget.
    --frameBudget;
    const auto decoded = frames.Decode(*frame);
    if (!decoded) return ReportStatus::Refused;
    // Measured from the last frame that was passed on, so a dropped frame's time is charged to the
    // next one. After a frame at 1.0 s, one at 1.2 s takes 0.2 s from the budget; one at 0.9 s is
    // Outdated.
    const float lasts = decoded->t - shot->lastFrameTime;
    const bool inTime = lasts >= 0 && lasts <= playbackBudget && decoded->t <= LongestFrameTime;
    if (!inTime || !std::ranges::all_of(decoded->poses, &PiecePose::IsOnPitch)) return ReportStatus::Outdated;
    playbackBudget -= lasts;
    shot->lastFrameTime = decoded->t;
    shot->walls |= decoded->moabiTriggeredMask;
    shot->shields |= decoded->sanctuaryBrokenMask;
    // Position and time must change together, because CanHaveScored() measures from both. A frame
    // without all pieces is still relayed but leaves them alone.
    if (IsWholePitch(decoded->poses)) {
        pitch.SetAll(decoded->poses);
        shot->ballSeenAt = now;
    }
    phones.Send(1 - sender, OnlineOp::FrameRelay, *frame);
    return ReportStatus::Accepted;
}

// ---- Powers and passed turns

Turns::ReportStatus Turns::HandlePower(int sender, const std::string& body) {
    auto command = ReadPowerCommand(body);
    if (!command || !ActsFor(sender, command->playerSlot)) return ReportStatus::Refused;
    // A repeat is recognised by its exact text. The text is stored only on success, so a refused
    // power may be sent again unchanged.
    if (body == lastPower) return ReportStatus::Outdated;
    if (command->turnIndex < match.State().turnIndex) return ReportStatus::TooLate;
    if (pause > 0 || !essence.CanArm(command->power, command->pionId, command->playerSlot, command->turnIndex))
        return ReportStatus::Refused;

    // Taken out of the command, so the relayed message carries no poses.
    const std::vector<PiecePose> poses = std::exchange(command->poses, {});
    computerPower = command->power;
    // The duration comes from the power's own table entry and replaces what the phone sent.
    command->freezeTenths = PionPower::For(command->power).freezeTenths;
    PowerRejection rejection;
    if (!match.TryArmPower(*command, rejection)) return ReportStatus::Refused;
    // Paid only once the match has accepted the power; a refusal costs nothing.
    essence.Spend(*command);
    lastPower = body;
    if (PionPower::For(command->power).trigger == PowerTrigger::DuringShot) armed = *command;
    // The whole pitch goes first, as it would otherwise overwrite the displaced pieces that Move()
    // sets.
    if (IsWholePitch(poses)) pitch.SetAll(poses);
    if (command->power == PowerId::RockPrison || command->power == PowerId::BambooBurst) pitch.Move(command->displaced);
    phones.Send(1 - sender, OnlineOp::PowerRelay, *command);
    return ReportStatus::Accepted;
}

Turns::ReportStatus Turns::HandlePass(int sender, const std::string& body) {
    const auto pass = FromJson<OnlinePassMessage>(body);
    if (!pass || !ActsFor(sender, pass->playerSlot)) return ReportStatus::Refused;
    if (pass->turnIndex < match.State().turnIndex) return ReportStatus::Outdated;
    const bool current = pass->turnIndex == match.State().turnIndex && pause <= 0;
    // PassTurn() runs only for the current turn and outside a pause. A pass for a later turn is
    // Refused.
    return current && match.PassTurn(pass->playerSlot) ? ReportStatus::Accepted : ReportStatus::Refused;
}

}  // namespace Vorlane
