// How an online match survives its line, and what happens when it doesn't: OnlineDriver.h tells the rest.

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

constexpr float betweenTries = 0.5f;  // seconds, as all here
constexpr float lastWords = 2.5f;     // that the player reads before going home
constexpr float answerToForfeit = 6;
constexpr float longestSilence = 8;        // each ping is answered, one every two seconds
constexpr float longestCorrection = 1.5f;  // for the Sync that answers a late shot
constexpr float longestFrame = 0.1f;       // a phone that stood still has heard nothing either

void GoHome() {
    The<OnlinePlay>().Leave();
    Matches::Leave();
}

}  // namespace

void OnlineDriver::LineLost() {
    if (ending || finished) return;  // nothing is missed any more
    unheard = true;
    if (reconnecting) return;
    network.Reconnected();
    ComeBack();
}

/// Some lines swallow everything, and nobody closes them.
void OnlineDriver::WatchSilence() {
    silence = reconnecting ? 0 : silence + std::min(Time::RealDelta(), longestFrame);
    if (silence > longestSilence) The<LiveChannel>().GiveUp();
}

/// Whether it tells that a turn has run out which this phone has played: then it shows a pitch that nobody else has.
bool OnlineDriver::WentUnheard(const News& told) const {
    const auto timeout =
        told.message.op == OnlineOp::Timeout ? FromJson<OnlineTimeoutMessage>(told.message.body) : std::nullopt;
    return timeout && !timeout->resolving && std::ranges::any_of(deeds, [&](const Deed& deed) {
               const bool counted = deed.op == OnlineOp::Power ? timeout->powered : deed.shot <= timeout->shot_index;
               return deed.turn == timeout->turn_index && !counted;
           });
}

/// The other phone finishes a shot when the server hasn't heard its end from this one.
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

/// The line swallows what is said, or it has stalled for very long.
void OnlineDriver::GoAstray() {
    astray = true;
    news.clear();
    The<LiveChannel>().GiveUp();  // a new one brings the Sync
}

/// What was only late is answered with a Sync. Without one, the line brings what is told but swallows what is said.
bool OnlineDriver::AwaitsCorrection(const News& told) {
    if (finished || !WentUnheard(told)) return false;
    const bool comes = unheard || joinedAgain;  // with the new line
    if (!comes && Time::SinceStart() - told.since > longestCorrection) The<LiveChannel>().GiveUp();
    return true;
}

/// The match goes on meanwhile. Whoever is back within the time allowed plays on.
Task<> OnlineDriver::ComeBack() {
    reconnecting = true;
    turn.reset();  // the server says anew whose it is: until then, a shot would be taken from a pitch of the past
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
            // The server may not have heard it: saying it twice does no harm.
            if (runner->State().phase == Match::MatchPhase::Idle) live->Send(OnlineOp::Ready);
            co_return;
        }
        if (joined.Done() && joined.Result().end == Outcome::Refused) co_return GiveUpLine();
        if (Time::SinceStart() >= latest) {
            live->PutOff();  // home leads back once there is a line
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

/// Whoever has joined again hears the kick-off once more, before all that was missed.
void OnlineDriver::ServerAnswers() {
    unheard = false;
    joinedAgain = runner->State().phase != Match::MatchPhase::Idle;
}

void OnlineDriver::TakeSync(const OnlineSyncMessage& sync) {
    awayUntil = 0;  // the server says so again if it still holds
    news.clear();   // all of it has happened already
    astray = false;
    turn.reset();
    // What was refused would be refused again, and ten refusals lose the match.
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

/// A shot that ended while there was no line, and what the player did after it. This phone is ahead of the server then.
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
