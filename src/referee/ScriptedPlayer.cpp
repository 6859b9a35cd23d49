/*
 * Plays one side of a match with invented results: no pitch and no physics, just messages at
 * plausible times. `Receive` updates what the player knows and queues its next step with `Later`;
 * `Tick` moves the clock and runs the steps that are due. A turn goes through `TakeTurn`, `Play`
 * and `Shoot` to a report at the end. The Start message has to come first, since later steps read
 * the player's slot from it. A new turn or a Sync drops all queued steps, so nothing planned for
 * an earlier state is sent.
 */
#include "referee/ScriptedPlayer.h"

#include <algorithm>
#include <sstream>

#include "match/ShotCommand.h"
#include "protocol/MatchTimes.h"
#include "referee/Lineups.h"

namespace Vorlane {

using namespace Match;

namespace {

// Delays count from the time of the latest `Tick`, because `Later` adds them to `now`.
constexpr double Loading = 0.3, Thinking = 0.5, Rolling = 1.2;  // seconds

}  // namespace

ScriptedPlayer::ScriptedPlayer(const std::string& words, std::function<void(OnlineOp, std::string)> send)
    : send(std::move(send)) {
    std::istringstream in(words);
    for (std::string word; in >> word;) script.push_back(word);
    // `NextWord` and the check for "absent" read the front word, so the script must never be
    // empty.
    if (script.empty()) script.push_back("shoot");
}

// The last word stays in the script: "pass goal" gives pass, goal, goal and so on.
std::string ScriptedPlayer::NextWord() {
    const std::string word = script.front();
    if (script.size() > 1) script.pop_front();
    return word;
}

void ScriptedPlayer::Tick(double time) {
    now = time;
    // After the End message nothing more is sent, not even steps that are already queued.
    if (end) return;
    if (start && now - lastPing >= MatchTimes::PingInterval) {
        lastPing = now;
        Send(OnlineOp::Ping, PingMessage{++pingCount});
    }
    // Frames come before the tasks, so a frame due in the same tick as the shot's result still
    // precedes it.
    if (sendsFrames && lastFrame >= 0 && now - lastFrame >= MatchTimes::FrameInterval) SendFrame();
    while (!tasks.empty() && tasks.front().due <= now) {
        // The task leaves the queue before it runs, because it may queue another one, and a
        // message it sends may lead to a `tasks.clear()`.
        const auto run = std::move(tasks.front().run);
        tasks.pop_front();
        run();
    }
}

// ---- Messages from the referee

void ScriptedPlayer::Receive(OnlineOp op, const std::string& body) {
    switch (op) {
        case OnlineOp::Start:
            start = FromJson<OnlineStartMessage>(body);
            // The word is only looked at, not taken. Without Ready, this player stays in the
            // loading stage.
            if (script.front() == "absent") return;
            return Later(Loading, [this] { send(OnlineOp::Ready, "{}"); });
        case OnlineOp::Kickoff: return Send(OnlineOp::Lineup, LineupMessage{.slot = start->slot});
        case OnlineOp::LineupRelay:
            // `ArmPower` looks for its cards here, in the relayed line-up; the one sent at
            // kick-off has just its slot filled in.
            if (auto lineup = FromJson<LineupMessage>(body)) lineups[size_t(lineup->slot)] = std::move(*lineup);
            return;
        case OnlineOp::Turn:
            if (const auto next = FromJson<OnlineTurnMessage>(body)) {
                turn = next->turn_index;
                active = next->slot;
                bonusShooter = next->rattanBonusPion;
                TakeTurn(next->slot, next->shot_index);
            }
            return;
        case OnlineOp::ShotRelay:
            if (const auto shot = FromJson<ShotCommand>(body)) shots = shot->shotIndex;
            return;
        case OnlineOp::ResultRelay: lastResult = body; return;
        case OnlineOp::GoalRelay:
            // Counts goals that the other phone reported; `ReportGoal` adds this player's own.
            if (const auto goal = FromJson<OnlineGoalMessage>(body)) ++scores[size_t(goal->slot)];
            lastResult.clear();
            return;
        case OnlineOp::Timeout:
            // With `resolving` set, this phone has to finish a shot that the other one never
            // ended. It waits as long as a shot rolls, then reports an end without a pass.
            if (const auto timeout = FromJson<OnlineTimeoutMessage>(body); timeout && timeout->resolving)
                Later(Rolling, [this] { ReportResult(false); });
            return;
        case OnlineOp::HalfTime:
            half = 2;
            lastResult.clear();
            return;
        case OnlineOp::Sync:
            if (const auto sync = FromJson<OnlineSyncMessage>(body)) HandleSync(*sync);
            return;
        case OnlineOp::End: end = FromJson<OnlineEndMessage>(body); return;
        default: return;
    }
}

void ScriptedPlayer::HandleSync(const OnlineSyncMessage& sync) {
    // Steps and frames from before the gap belong to a state that the Sync replaces.
    tasks.clear();
    lastFrame = -1;
    std::ranges::copy(sync.scores, scores.begin());
    turn = sync.turn_index;
    active = sync.active;
    shots = sync.shot_index;
    half = sync.half;
    bonusShooter = sync.rattanBonusPion;
    lastResult = sync.last_result;
    // In any other phase there is nothing to play yet; a later Turn message starts the next step.
    if (sync.phase == "aiming") TakeTurn(sync.active, sync.shot_index);
}

// ---- Playing

/// Against the computer it plays both sides, and the computer's side only shoots.
void ScriptedPlayer::TakeTurn(int slot, int shotsBefore) {
    shots = shotsBefore;
    tasks.clear();
    const OnlinePlayer* opponent = start->Opponent(start->slot);
    if (slot == start->slot)
        Later(Thinking, [this] { Play(shots > 0 ? "shoot" : NextWord()); });
    else if (opponent && opponent->bot)
        Later(Thinking, [this] { Shoot(); });
}

void ScriptedPlayer::Play(const std::string& word) {
    if (word == "idle") return;
    if (word == "pass") return Send(OnlineOp::Pass, OnlinePassMessage{turn, active});
    if (word == "forfeit") return send(OnlineOp::Forfeit, "{}");
    if (word == "away") absence = 5;
    if (word == "gone") absence = -1;
    // Tests whether `absence` is set, not its value, so -1 counts too. Nothing is played until a
    // Sync or Turn starts a new step.
    if (absence) return;
    if (word == "emote") Send(OnlineOp::Emote, OnlineEmoteMessage{start->slot, "joie"});
    if (word == "power") ArmPower();
    if (word == "goal") return Shoot(0.6f, [this] { ReportGoal(); });
    if (word == "keep") return Shoot(0.3f, [this] { ReportResult(true); });
    if (word == "foul") return Shoot(0.6f, [this] { ReportResult(false, true); });
    // "emote", "power" and "shoot" all end here, as does any unknown word.
    Shoot();
}

void ScriptedPlayer::Shoot() {
    Shoot(0.6f, [this] { ReportResult(false); });
}

void ScriptedPlayer::Shoot(float power, std::function<void()> reportEnd) {
    // Raised before sending: the first shot of a turn has number 1, and the report at its end
    // carries the same number.
    ++shots;
    lastFrame = now;
    Send(OnlineOp::Shot, ShotCommand{turn, shots, active, Shooter(), 1, 0.1f, power});
    Later(Rolling, std::move(reportEnd));
}

/// Made-up positions: the pieces in two rows, the ball slightly moved.
std::vector<PiecePose> ScriptedPlayer::Poses() const {
    const int pions = start->config ? start->config->pions : 5;
    // The ball's first coordinate runs from -2 to 2 with the turn: turn 7 gives 7 % 5 - 2 = 0,
    // turn 8 gives 1.
    std::vector<PiecePose> poses{{TurnResult::BallId, float(turn % 5) - 2, 0.3f, 0.5f}};
    for (int slot : {0, 1})
        for (int i = 0; i < pions; ++i)
            poses.push_back({Pieces::Id(slot, i), slot ? 4.0f : -4.0f, 0.2f, float(i) * 2 - 4});
    return poses;
}

void ScriptedPlayer::ReportResult(bool passed, bool fouled) {
    lastFrame = -1;
    TurnResult result{.passReceived = passed, .shotIndex = shots, .turnIndex = turn, .poses = Poses()};
    if (passed) result.actions.push_back({MatchAction::Pass, Pieces::Id(active, 2), Shooter()});
    if (fouled) result.foulSlot = active;
    lastResult = ToJson(result);
    send(OnlineOp::Result, lastResult);
}

void ScriptedPlayer::ReportGoal() {
    lastFrame = -1;
    // Counted at once, without waiting for an answer. If the goal is refused, the scores in the
    // Sync overwrite this.
    ++scores[size_t(active)];
    lastResult.clear();
    Send(OnlineOp::Goal,
         OnlineGoalMessage{.shot_index = shots, .turn_index = turn, .slot = active, .scorer = Shooter()});
}

void ScriptedPlayer::SendFrame() {
    // Set before encoding, so a frame that yields nothing is not tried again until the next
    // interval.
    lastFrame = now;
    if (const auto frame = encoder.Encode({.shotIndex = shots, .turnIndex = turn, .poses = Poses()}))
        Send(OnlineOp::Frame, *frame);
}

// Arms the first suitable card and stops. If none fits, nothing is sent and `Play` shoots anyway.
void ScriptedPlayer::ArmPower() {
    constexpr PowerId Simple[] = {PowerId::MoabiWall, PowerId::RockSphere, PowerId::Eruption};  // need no target
    for (const LineupCard& card : lineups[size_t(start->slot)].lineup) {
        const PowerId power = Lineups::PowerOf(lineups[size_t(start->slot)], card.pion);
        if (std::ranges::find(Simple, power) == std::end(Simple)) continue;
        return Send(OnlineOp::Power,
                    PowerCommand{.turnIndex = turn, .playerSlot = active, .pionId = card.pion, .power = power});
    }
}

}  // namespace Vorlane
