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

constexpr float betweenTries = 0.5f;  // all times here are seconds
constexpr float lastWords = 2.5f;     // the error message shows this long before the match is left
constexpr float answerToForfeit = 6;
constexpr float longestSilence = 8;        // without any message, though pings are answered every two seconds
constexpr float longestCorrection = 1.5f;  // to wait for the Sync that answers a late shot
constexpr float longestFrame = 0.1f;       // a longer frame counts as this: a frozen game couldn't receive messages

void GoHome() {
    The<OnlinePlay>().Leave();
    Matches::Leave();
}

}  // namespace

void OnlineDriver::LineLost() {
    if (ending || finished) return;  // the match is over: no need to reconnect
    unheard = true;
    if (reconnecting) return;
    network.Reconnected();
    ComeBack();
}

/// A dead connection may never be reported as closed: reconnect after a long silence.
void OnlineDriver::WatchSilence() {
    silence = reconnecting ? 0 : silence + std::min(Time::RealDelta(), longestFrame);
    if (silence > longestSilence) The<LiveChannel>().GiveUp();
}

/// Whether the message is a Timeout for a turn in which this phone did act, but the server never received the action.
/// Then this pitch differs from everybody else's.
bool OnlineDriver::WentUnheard(const News& told) const {
    const auto timeout =
        told.message.op == OnlineOp::Timeout ? FromJson<OnlineTimeoutMessage>(told.message.body) : std::nullopt;
    return timeout && !timeout->resolving && std::ranges::any_of(deeds, [&](const Deed& deed) {
               const bool counted = deed.op == OnlineOp::Power ? timeout->powered : deed.shot <= timeout->shot_index;
               return deed.turn == timeout->turn_index && !counted;
           });
}

/// Whether a relayed result belongs to a shot that this phone played itself. The server lets the other phone finish a
/// shot when its end never arrived from this one.
bool OnlineDriver::PlayedHere(const LiveMatch::Message& relayed) const {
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
    return playing || std::ranges::any_of(deeds, [&](const Deed& deed) {
               return (deed.op == OnlineOp::Result || deed.op == OnlineOp::Goal) &&
                      shot == std::pair(deed.turn, deed.shot);
           });
}

/// The server never received the end of this phone's shot: sending is dead or was delayed for very long.
void OnlineDriver::GoAstray() {
    astray = true;
    news.clear();
    The<LiveChannel>().GiveUp();  // reconnect: the server then sends a Sync
}

/// The server answers a late action with a Sync. No Sync within 1.5 s: sending is dead, reconnect.
bool OnlineDriver::AwaitsCorrection(const News& told) {
    if (finished || !WentUnheard(told)) return false;
    const bool comes = unheard || joinedAgain;  // the Sync comes with the new connection
    if (!comes && Time::SinceStart() - told.since > longestCorrection) The<LiveChannel>().GiveUp();
    return true;
}

/// Tries to rejoin until the server's grace period ends. The match goes on meanwhile.
Task<> OnlineDriver::ComeBack() {
    reconnecting = true;
    turn.reset();  // no shots from an outdated pitch: the server sends the turn again
    const float grace = start.config.value_or(OnlineConfig{}).reconnect_grace;
    const double latest = Time::SinceStart() + grace;
    notices->CountDown(grace);
    while (!finished) {
        const Task<Outcome> joined = live->Rejoin();
        co_await WhenAny(joined, Delay(float(std::max(0.0, latest - Time::SinceStart()))));
        if (finished) break;
        if (joined.Done() && joined.Result() && !live->Cut()) {
            reconnecting = false;
            notices->CountDown(0);
            // The first Ready may have been lost; sending it twice is harmless.
            if (runner->State().phase == Match::MatchPhase::Idle) live->Send(OnlineOp::Ready);
            co_return;
        }
        if (joined.Done() && joined.Result().end == Outcome::Refused) co_return GiveUpLine();
        if (Time::SinceStart() >= latest) {
            live->PutOff();  // the match is resumed from home once the server is reachable
            co_return GiveUpLine();
        }
        co_await Delay(betweenTries);
    }
    notices->CountDown(0);
}

void OnlineDriver::GiveUpLine() {
    finished = true;
    notices->SayConnectionLost();
    StartTask(*this, []() -> Task<> {
        co_await Delay(lastWords);
        GoHome();
    });
}

/// After a rejoin, the server sends Kickoff again, before everything that was missed.
void OnlineDriver::ServerAnswers() {
    unheard = false;
    joinedAgain = runner->State().phase != Match::MatchPhase::Idle;
}

void OnlineDriver::TakeSync(const OnlineSyncMessage& sync) {
    awayUntil = 0;  // the server sends Away again if it still applies
    news.clear();   // the Sync already includes all of it
    astray = false;
    turn.reset();
    // Resend only after a rejoin. Any other Sync refuses an action: it would be refused again, and ten refusals lose
    // the match.
    if (std::exchange(joinedAgain, false) && SendWhatIsAwaited(sync)) return;
    deeds.clear();
    runner->Remote().Restore(sync);
    if (sync.phase == "settling") {
        missedRest = true;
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
bool OnlineDriver::SendWhatIsAwaited(const OnlineSyncMessage& sync) {
    const auto ending = std::ranges::find_if(deeds, [&](const Deed& deed) {
        return deed.op != OnlineOp::Shot && deed.turn == sync.turn_index && deed.shot == sync.shot_index;
    });
    if (!sync.ShotIsUnderWay() || ending == deeds.end()) return false;
    for (auto deed = ending; deed != deeds.end(); ++deed) live->Send(deed->op, deed->body);
    return true;
}

void OnlineDriver::Forfeit() {
    if (finished) return;
    live->Send(OnlineOp::Forfeit);
    GoHomeWithoutAnswer();
}

Task<> OnlineDriver::GoHomeWithoutAnswer() {
    co_await Delay(answerToForfeit);
    if (std::exchange(finished, true)) co_return;
    GoHome();
}

}  // namespace Vorlane
