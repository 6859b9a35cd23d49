// The part of OnlineDriver that handles lost connections: rejoining, resending, and giving up.

#include <algorithm>

#include "engine/TaskTools.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "match/MatchWire.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"
#include "online/OnlineDriver.h"
#include "online/OnlineNotices.h"
#include "online/OnlinePlay.h"

namespace Vorlane {

using namespace Match;
using Match::Runtime::Matches;

namespace {

constexpr float RetryDelay = 0.5f;    // all times here are seconds
constexpr float ErrorShown = 2.5f;    // the error message shows this long before the match is left
constexpr float ForfeitTimeout = 6;   // then the phone leaves without the server's answer
constexpr float SyncTimeout = 1.5f;   // to wait for the Sync that answers a late shot
constexpr float LongestFrame = 0.1f;  // a longer frame counts as this: a frozen game couldn't receive messages

void GoHome() {
    The<OnlinePlay>().Leave();
    Matches::Leave();
}

}  // namespace

void OnlineDriver::HandleDisconnect() {
    if (ending || finished) return;  // the match is over: no need to reconnect
    disconnected = true;
    if (reconnecting) return;
    network.Reconnected();
    Reconnect();
}

/// A dead connection may never be reported as closed: reconnect after a long silence.
void OnlineDriver::WatchSilence() {
    silence = reconnecting ? 0 : silence + std::min(Time::RealDelta(), LongestFrame);
    if (silence > MatchTimes::LongestSilence) The<LiveChannel>().DropConnection();
}

/// Whether the message is a Timeout for a turn in which this phone did act, but the server never received the action.
/// Then this pitch differs from everybody else's.
bool OnlineDriver::ServerMissedAction(const QueuedMessage& queued) const {
    if (queued.message.op != OnlineOp::Timeout) return false;
    const auto timeout = FromJson<OnlineTimeoutMessage>(queued.message.body);
    return timeout && !timeout->resolving && std::ranges::any_of(sentActions, [&](const SentAction& action) {
               const bool counted =
                   action.op == OnlineOp::Power ? timeout->powered : action.shot <= timeout->shot_index;
               return action.turn == timeout->turn_index && !counted;
           });
}

/// Whether a relayed result belongs to a shot that this phone played itself. The server lets the other phone finish a
/// shot when its end never arrived from this one.
bool OnlineDriver::IsOfOwnShot(const LiveMatch::Message& relayed) const {
    std::pair<int, int> shot;
    if (relayed.op == OnlineOp::ResultRelay) {
        const auto result = ReadTurnResult(relayed.body);
        if (result) shot = {result->turnIndex, result->shotIndex};
    } else if (relayed.op == OnlineOp::GoalRelay) {
        const auto goal = FromJson<OnlineGoalMessage>(relayed.body);
        if (goal) shot = {goal->turn_index, goal->shot_index};
    } else {
        return false;
    }
    const bool playing = runner->State().phase == MatchPhase::Resolving && !runner->Remote().PlaysShot() &&
                         shot == std::pair(runner->State().turnIndex, runner->Simulation().ShotIndex());
    return playing || std::ranges::any_of(sentActions, [&](const SentAction& action) {
               return (action.op == OnlineOp::Result || action.op == OnlineOp::Goal) &&
                      shot == std::pair(action.turn, action.shot);
           });
}

/// The server never received the end of this phone's shot: sending is dead or was delayed for very long.
void OnlineDriver::ReconnectAfterDivergence() {
    diverged = true;
    queue.clear();
    The<LiveChannel>().DropConnection();  // reconnect: the server then sends a Sync
}

/// The server answers a late action with a Sync. No Sync within 1.5 s: sending is dead, reconnect.
bool OnlineDriver::AwaitsSync(const QueuedMessage& queued) {
    if (finished || !ServerMissedAction(queued)) return false;
    const bool rejoining = disconnected || awaitsRejoinSync;  // the Sync comes with the new connection
    if (!rejoining && Time::RealNow() - queued.since > SyncTimeout) The<LiveChannel>().DropConnection();
    return true;
}

/// Tries to rejoin until the server's grace period ends. Against a player, the match goes on meanwhile.
Task<> OnlineDriver::Reconnect() {
    reconnecting = true;
    turn.reset();  // no shots from an outdated pitch: the server sends the turn again
    const float grace = serverClocks.shown.grace;
    const double latest = Time::RealNow() + grace;
    notices->ShowReconnecting(grace);
    while (!finished) {
        const Task<Outcome> joined = live->Rejoin();
        co_await WhenAny(joined, Delay(float(std::max(0.0, latest - Time::RealNow()))));
        if (finished) break;
        if (joined.Done() && joined.Result() && !live->Disconnected()) {
            reconnecting = false;
            notices->HideReconnecting();
            // The first Ready may have been lost; sending it twice is harmless.
            if (runner->State().phase == Match::MatchPhase::Idle) live->Send(OnlineOp::Ready);
            co_return;
        }
        if (joined.Done() && joined.Result().end == Outcome::Refused) {
            finished = true;
            The<OnlinePlay>().Abandon(joined.Result());
            break;
        }
        if (Time::RealNow() >= latest) {
            live->Suspend();  // the match is resumed from home once the server is reachable
            co_return GiveUpReconnecting();
        }
        co_await Delay(RetryDelay);
    }
    notices->HideReconnecting();
}

void OnlineDriver::GiveUpReconnecting() {
    finished = true;
    notices->ShowConnectionLost();
    StartTask(*this, []() -> Task<> {
        co_await Delay(ErrorShown);
        GoHome();
    });
}

/// After a rejoin, the server sends Kickoff again, before everything that was missed.
void OnlineDriver::HandleRejoined() {
    disconnected = false;
    awaitsRejoinSync = runner->State().phase != Match::MatchPhase::Idle;
}

void OnlineDriver::ReceiveSync(const OnlineSyncMessage& sync) {
    awayUntil = 0;  // the server sends Away again if it still applies
    queue.clear();  // the Sync already includes all of it
    diverged = false;
    turn.reset();
    // Resend only after a rejoin. Any other Sync refuses an action: it would be refused again, and ten refusals lose
    // the match.
    if (std::exchange(awaitsRejoinSync, false) && ResendShotEnd(sync)) return;
    sentActions.clear();
    runner->Remote().Restore(sync);
    if (sync.phase == "settling") {
        missedLastShots = true;
        return notices->Wait(OnlineNotices::Reason::Saving);
    }
    if (sync.phase != "aiming") return;
    BeginTurn({.rattanBonusPion = sync.rattanBonusPion,
               .shot_index = sync.shot_index,
               .turn_index = sync.turn_index,
               .slot = sync.active,
               .turn_time = sync.turn_time,
               .match_time = sync.match_time,
               .owed_turns = sync.owed_turns},
              0);
}

/// Resends the end of a shot that finished during the lost connection, and the actions after it. True if the server was
/// waiting for that: this phone is then ahead of the Sync and must not go back to it.
bool OnlineDriver::ResendShotEnd(const OnlineSyncMessage& sync) {
    const auto ending = std::ranges::find_if(sentActions, [&](const SentAction& action) {
        return action.op != OnlineOp::Shot && action.turn == sync.turn_index && action.shot == sync.shot_index;
    });
    if (!sync.ShotIsUnderWay() || ending == sentActions.end()) return false;
    for (auto action = ending; action != sentActions.end(); ++action) live->Send(action->op, action->body);
    return true;
}

void OnlineDriver::Forfeit() {
    if (finished) return;
    live->Send(OnlineOp::Forfeit);
    LeaveUnlessAnswered();
}

Task<> OnlineDriver::LeaveUnlessAnswered() {
    co_await Delay(ForfeitTimeout);
    if (std::exchange(finished, true)) co_return;
    GoHome();
}

}  // namespace Vorlane
