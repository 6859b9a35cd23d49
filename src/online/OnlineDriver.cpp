/*
 * Runs one online match on this phone's pitch: it reports local actions to the server and applies
 * what the server sends. OnCreated connects the events, Prepare waits until the match can begin,
 * and a Kickoff message starts play. In each frame, OnFrame takes the messages from LiveMatch;
 * Receive handles some at once and queues the others, and Process works through the queue in
 * order, stopping at a message that the pitch isn't ready for. Turn and Pong messages keep the
 * clocks close to the server's. Finish runs once and shows the server's result.
 */
#include "online/OnlineDriver.h"

#include <algorithm>

#include "base/Log.h"
#include "engine/Input.h"
#include "engine/TaskTools.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "match/MatchWire.h"
#include "match_hud/HalfTime.h"
#include "match_hud/MatchFinale.h"
#include "match_scene/AiShotSource.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/LoadingCurtain.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"
#include "match_scene/RemoteShotSource.h"
#include "online/OnlineNotices.h"
#include "online/OnlineSquads.h"
#include "player/CollectionService.h"
#include "player/RankedService.h"
#include "telemetry/GameAnalytics.h"

namespace Vorlane {

using namespace Match;
using Match::Runtime::HalfTime, Match::Runtime::LoadingCurtain, Match::Runtime::MatchRunner;

namespace {

/// Sends emotes through the match's connection.
class EmoteLine : public Emotes::IEmoteTransport {
    void Send(const Emotes::EmoteMessage& message) override {
        The<LiveMatch>().Send(OnlineOp::Emote, OnlineEmoteMessage{message.slot, message.emoteId});
    }
};

constexpr double PreparationTimeout = 70;  // seconds; only a safeguard, since the server cancels the match earlier
constexpr float LastShotTimeout = 10;      // seconds that the last shot may go on after the match's end

// Both limits must exceed the times they guard: a shorter preparation limit would give up while
// the match may still be loading, and a shorter shot limit would cut off the longest regular shot.
static_assert(PreparationTimeout > MatchTimes::Loading && LastShotTimeout > MatchTimes::LongestShot);
// The server waits until this phone has shown what comes before.
static_assert(MatchTimes::Loading > LoadingCurtain::LongestWait);
static_assert(MatchTimes::FirstTurn >
              LoadingCurtain::HoldSeconds + LoadingCurtain::FadeOutSeconds + MatchPace::CountdownSeconds);
static_assert(MatchTimes::HalfTime > HalfTime::Seconds);

}  // namespace

// ---- From the loading to the kick-off

void OnlineDriver::OnCreated() {
    live = &The<LiveMatch>();
    runner = Get<MatchRunner>();
    // If the match has no start message, the default one stands in, so the fields below can be
    // read without further checks.
    start = live->Start().value_or(OnlineStartMessage{});
    localSlot = start.slot;
    againstComputer = start.AgainstComputer();
    // Until the first Pong arrives, the grace period comes from the match's configuration, or from
    // a default one if the start has none.
    serverClocks.shown.grace = start.config.value_or(OnlineConfig{}).reconnect_grace;
    notices = AddSibling<OnlineNotices>();
    AddSibling<HalfTime>();

    runner->Simulation().externalClock = true;
    runner->SetEmoteTransport(std::make_shared<EmoteLine>());
    // The remote side joins only when another phone plays it. A computer opponent is played on
    // this phone, so it gets its strength here instead.
    if (!againstComputer)
        runner->Remote().Join();
    else if (const OnlinePlayer* bot = start.Opponent(localSlot))
        SetComputerStrength(*bot);
    SubscribeToMatch();
    live->ConnectionLost.Add(this, &OnlineDriver::HandleDisconnect);
}

// Turns the events of the simulation and of the remote source into messages. Shots, powers,
// passes, results and goals go through Report, which keeps them for a rejoin. Frames are sent
// directly and not kept, since they only picture a movement whose result is reported anyway.
void OnlineDriver::SubscribeToMatch() {
    runner->LineupsReady.Add(this, &OnlineDriver::HandleLineupsReady);
    MatchSimulation& rules = runner->Simulation();
    rules.ShotAccepted.Add(this, [this](const ShotCommand& shot) {
        if (IsReportedHere(shot.playerSlot)) Report(OnlineOp::Shot, shot.turnIndex, shot.shotIndex, shot);
    });
    rules.PowerArmed.Add(this, [this](PowerCommand power) {
        if (!IsReportedHere(power.playerSlot)) return;
        if (runner->arena) power.poses = runner->arena->CapturePoses();  // after the runner has handled the power
        Report(OnlineOp::Power, power.turnIndex, 0, power);
    });
    rules.TurnPassed.Add(this, [this](int turnIndex, int slot) {
        if (IsReportedHere(slot)) Report(OnlineOp::Pass, turnIndex, 0, OnlinePassMessage{turnIndex, slot});
    });
    auto& remote = runner->Remote();
    remote.LocalTurnResolved.Add(this, [this](const TurnResult& result) {
        Report(OnlineOp::Result, result.turnIndex, result.shotIndex, result);
    });
    remote.LocalGoalReported.Add(this, [this](const TurnResult& shot, int scorer) {
        Report(OnlineOp::Goal, shot.turnIndex, shot.shotIndex,
               OnlineGoalMessage{.shot_index = shot.shotIndex,
                                 .actions = shot.actions,
                                 .finalRush = shot.finalRush,
                                 .turn_index = shot.turnIndex,
                                 .slot = shot.scoringSlot,
                                 .scorer = scorer,
                                 .foul_slot = shot.foulSlot});
    });
    remote.PlaybackStalled.Add(this, [this](float seconds) { network.PlaybackStalled(seconds); });
    if (againstComputer) return;  // there is no other phone to send frames to
    remote.LocalFrameCaptured.Add(this, [this](const TurnFrame& frame) {
        // Only the phone whose slot is active sends frames; the other one would be sending back
        // the pictures it receives.
        if (runner->State().activeSlot != localSlot) return;
        if (const auto compact = encoder.Encode(frame)) live->Send(OnlineOp::Frame, *compact);
    });
}

// Does nothing if the runner has no computer source. The thinking delay is drawn once for the
// match, between 0.9 and 2 seconds.
void OnlineDriver::SetComputerStrength(const OnlinePlayer& bot) {
    auto* computer = runner->aiSource.Get();
    if (!computer) return;
    computer->SetStrength(Match::Runtime::ComputerStrength::OfSkill(bot.skill));
    computer->thinkingDelay = Random::Shared().Range(0.9f, 2.0f);
}

Task<> OnlineDriver::Prepare() {
    if (live->Disconnected()) HandleDisconnect();  // the connection was lost while the pitch was loading
    live->Send(OnlineOp::Ready);
    notices->Wait(OnlineNotices::Reason::Opponent);
    const double latest = Time::RealNow() + PreparationTimeout;
    // An end that arrives first also finishes the wait, because a match can be over before it was
    // kicked off. Against a computer no lineups are awaited; against another phone both must have
    // come from the server.
    const auto ready = [this] {
        return end || (runner->PresentationReady() && (againstComputer || (lineups[0] && lineups[1])));
    };
    co_await Until([=] { return ready() || Time::RealNow() > latest; });
    // Without an end or a complete preparation, the exception tells the caller that there is no
    // match to show.
    if (!ready()) throw std::runtime_error("the match was never kicked off");
}

// Can be called again without harm to a running match: only an idle one is started. Finish relies
// on this when the kick-off was missed.
void OnlineDriver::KickOff() {
    if (runner->State().phase == MatchPhase::Idle) runner->StartMatch();
    notices->Wait(OnlineNotices::Reason::None);
}

// ---- Lineups

/// Called while the match starts, before anything moves.
void OnlineDriver::HandleLineupsReady() {
    // The own lineup is sent before the received ones are applied, so the server gets it as the
    // pitch set it up. Lineups that arrived earlier were stored by ReceiveLineup and are applied
    // here.
    SendLineup();
    if (againstComputer) SetUpComputer();
    for (const auto& lineup : lineups)
        if (lineup) ApplyLineup(*lineup);
}

/// The server knows the cards, and needs only who plays in which position.
void OnlineDriver::SendLineup() {
    const MatchContext& match = runner->Context();
    LineupMessage message{.slot = localSlot, .formation = match.GetFormation(localSlot).Label()};
    for (const LineupSlot& piece : match.GetLineup(localSlot).players) {
        // A piece without a card is left out, so the message can hold fewer players than the
        // lineup.
        if (piece.cardId.empty()) continue;
        const PionRatings& ratings = piece.ratings;
        message.lineup.push_back({.pion = piece.pionId,
                                  .card = piece.cardId,
                                  .name = piece.displayName,
                                  .role = piece.role,
                                  .power = ratings.power,
                                  .glide = ratings.glide,
                                  .stability = ratings.stability,
                                  .control = ratings.control,
                                  .strike = ratings.strike});
    }
    live->Send(OnlineOp::Lineup, message);
}

void OnlineDriver::SetUpComputer() {
    const OnlinePlayer* computer = start.Opponent(localSlot);
    if (!computer) return;
    const int slot = 1 - localSlot;
    // The formation comes first, because the squad is then built from the lineup that results from
    // it. A formation that can't be parsed leaves the present one in place.
    if (const auto formation = Formation::TryParse(computer->formation)) runner->ApplyFormation(slot, *formation);
    if (const auto squad = OnlineSquads::OfComputer(*computer, runner->Context().GetLineup(slot)))
        runner->ReplaceLineup(slot, *squad);
}

// The slot comes from a message and is used as an index, so anything but 0 or 1 is dropped. The
// lineup is stored even when it can be applied at once, because Prepare waits for both entries.
void OnlineDriver::ReceiveLineup(const LineupMessage& lineup) {
    if (lineup.slot != 0 && lineup.slot != 1) return;
    lineups[size_t(lineup.slot)] = lineup;
    if (runner->LineupsApplied()) ApplyLineup(lineup);
}

void OnlineDriver::ApplyLineup(const LineupMessage& lineup) {
    const MatchContext& match = runner->Context();
    const auto formation = Formation::TryParse(lineup.formation);
    // The formation is changed only for the opponent, and only if it differs. The local one was
    // chosen here, and the server merely returns it. The lineup is read again below, after this
    // change.
    if (lineup.slot != localSlot && formation && formation->Label() != match.GetFormation(lineup.slot).Label())
        runner->ApplyFormation(lineup.slot, *formation);
    runner->ReplaceLineup(lineup.slot, OnlineSquads::Checked(lineup, match.GetLineup(lineup.slot)));
}

// ---- During the match

void OnlineDriver::OnFocus(bool) {
    network.HurryPing();  // tells the server, and corrects clocks that stood still in the background
}

void OnlineDriver::OnFrame() {
    // Takes all waiting messages before processing the queue, so that urgent ones such as Pong or
    // Back aren't held up by a shot that is still playing. Whatever arrives proves that the
    // connection works, which resets the silence.
    while (auto message = live->Take()) {
        silence = 0;
        Receive(std::move(*message));
    }
    while (!queue.empty() && Process(queue.front())) queue.pop_front();
    if (ending && !queue.empty() && Time::RealNow() - queue.back().since > LastShotTimeout)
        queue.erase(queue.begin(), std::prev(queue.end()));  // stop waiting for the last shot, and show the end
    if (finished || !live->Joined()) return;
    WatchSilence();
    // No pings are sent during a reconnection; they could not be answered and would count as lost.
    if (reconnecting) return;
    const double now = Time::RealNow();
    if (auto ping = network.NextPing(now)) {
        ping->away = !Input::Focused();
        live->Send(OnlineOp::Ping, *ping);
    }
    if (!againstComputer) network.PlaybackDelayed(runner->Remote().PlaybackDelay());
}

// Parses the body and hands it to the action. An unreadable message is logged, cut to 200
// characters, and otherwise ignored.
template <class Record, class Act>
static void Read(const std::string& body, Act act) {
    if (const auto record = FromJson<Record>(body))
        act(*record);
    else
        LogWarning("[OnlineMatchDriver] Message illisible : " + body.substr(0, 200));
}

// Messages about the connection, the clocks, the lineups and emotes take effect at once. Those
// that depend on the state of the pitch join the queue with their time of arrival, from which
// Process works out how long they waited.
void OnlineDriver::Receive(LiveMatch::Message message) {
    const std::string& body = message.body;
    switch (message.op) {
        case OnlineOp::Kickoff: HandleRejoined(); return KickOff();
        case OnlineOp::Sync: return Read<OnlineSyncMessage>(body, [&](auto& sync) { ReceiveSync(sync); });
        case OnlineOp::LineupRelay: return Read<LineupMessage>(body, [&](auto& lineup) { ReceiveLineup(lineup); });
        case OnlineOp::Settling: return notices->Wait(OnlineNotices::Reason::Saving);
        case OnlineOp::Back: awayUntil = 0; return;
        case OnlineOp::Away:
            return Read<OnlineAwayMessage>(body, [&](auto& away) {
                // At least one second is assumed, so that the absence is noticed even if the
                // server sends zero.
                if (away.slot != localSlot) ReceiveAway(std::max(1, away.seconds));
            });
        case OnlineOp::Pong:
            return Read<PongMessage>(body, [&](auto& pong) {
                // An answer that came too late leaves the previous server times in place. The
                // times are stored together with the moment of arrival and the round trip, which
                // CorrectClocks needs to judge their age.
                if (const auto roundTrip = network.Answered(pong.n, Time::RealNow()))
                    serverClocks = {pong, Time::RealNow(), *roundTrip};
                CorrectClocks();
            });
        case OnlineOp::EmoteRelay:
            return Read<OnlineEmoteMessage>(body, [&](auto& emote) {
                runner->Emotes().Receive({emote.slot, emote.emote_id}, Time::RealNow());
            });
        case OnlineOp::End:  // no Sync follows: if this pitch is out of date, skip the last shots
            missedLastShots |= disconnected || diverged;
            if (missedLastShots ||
                std::ranges::any_of(queue, [this](auto& queued) { return ServerMissedAction(queued); }))
                queue.clear();
            // Only a readable end starts the limit for the last shot in OnFrame.
            ending = FromJson<OnlineEndMessage>(body).has_value();
            return queue.push_back({std::move(message), Time::RealNow()});
        default:
            if (IsOfOwnShot(message)) ReconnectAfterDivergence();
            // Once the pitch has diverged, further actions would be applied to a wrong position,
            // so they are dropped here. An End is still queued above.
            if (!diverged) queue.push_back({std::move(message), Time::RealNow()});
    }
}

void OnlineDriver::ReceiveAway(int seconds) {
    const MatchConfig& rules = runner->Simulation().Config();
    // Estimates the longest time the match can still take, with a final possession for each side.
    // With 30 seconds left and possessions of 10, that is 50; an absence of 60 seconds then
    // outlasts the match, so it ends before the forfeit.
    const float left = runner->State().matchTimeRemaining + 2 * rules.finalPossessionDuration;
    awayUntil = Time::RealNow() + seconds;
    endsBeforeForfeit = rules.endCondition == MatchEndCondition::TotalTime && left < float(seconds);
}

/// Handles a queued message. False: the pitch isn't ready for it, try again in the next frame.
bool OnlineDriver::Process(const QueuedMessage& next) {
    const std::string& body = next.message.body;
    const float waited = float(Time::RealNow() - next.since);
    auto& remote = runner->Remote();
    switch (next.message.op) {
        case OnlineOp::Turn: {
            const auto begun = FromJson<OnlineTurnMessage>(body);
            // An unreadable turn counts as handled, since it would otherwise block the queue for
            // good. A readable one waits until the pitch has caught up and BeginTurn accepts it.
            return !begun || (!remote.IsBehind() && BeginTurn(*begun, waited));
        }
        case OnlineOp::Timeout:
            if (remote.IsBehind() || AwaitsSync(next)) return false;
            Read<OnlineTimeoutMessage>(body,
                                       [&](auto& timeout) { remote.TimeIsUp(timeout.turn_index, timeout.resolving); });
            return true;
        case OnlineOp::HalfTime:
            if (remote.IsBehind()) return false;
            Read<OnlineHalfTimeMessage>(body, [&](auto& half) { remote.PlayHalf(half.half); });
            return true;
        case OnlineOp::End: {
            const auto last = FromJson<OnlineEndMessage>(body);
            const bool showsLastShot = !missedLastShots && (remote.IsBehind() || remote.PlaysShot());
            // A regular end waits for the last shot to finish, up to LastShotTimeout. A forfeit is
            // shown at once, and so is the end if the last shots were missed.
            if (last && !last->IsForfeit() && waited < LastShotTimeout && showsLastShot) return false;
            if (last) Finish(*last);
            return true;
        }
        default:
            if (!againstComputer) PassToPitch(next.message);  // only another phone's actions are relayed
            return true;
    }
}

void OnlineDriver::PassToPitch(const LiveMatch::Message& message) {
    const std::string& body = message.body;
    auto& inbox = runner->Remote().Inbox();
    switch (message.op) {
        case OnlineOp::ShotRelay:
            if (const auto shot = ReadShotCommand(body)) inbox.EnqueueShot(*shot);
            break;
        case OnlineOp::PowerRelay:
            if (auto power = ReadPowerCommand(body)) inbox.EnqueuePower(std::move(*power));
            break;
        case OnlineOp::ResultRelay:
            if (auto result = ReadTurnResult(body)) inbox.EnqueueTurnResult(std::move(*result));
            runner->Remote().TakeMissedResult();  // apply it now: the next turn may follow in the same frame
            break;
        case OnlineOp::FrameRelay:
            Read<CompactFrame>(body, [&](auto& frame) {
                auto picture = decoder.Decode(frame);
                // One piece off the pitch discards the entire frame, so that no partly valid
                // picture is shown.
                if (picture && std::ranges::all_of(picture->poses, &PiecePose::IsOnPitch))
                    inbox.EnqueueFrame(std::move(*picture));
            });
            break;
        case OnlineOp::GoalRelay:
            Read<OnlineGoalMessage>(body, [&](auto& goal) { inbox.EnqueueGoal(goal.Result(), goal.scorer); });
            break;
        default: break;
    }
}

// The server and the pitch must agree on the turn and on whose it is. Between the end of a turn
// here and the server's next Turn message, nobody may act.
bool OnlineDriver::MayAct(int slot) const {
    const MatchState& state = runner->State();
    return !finished && !reconnecting && turn && turn->turn_index == state.turnIndex &&
           turn->slot == state.activeSlot && turn->slot == slot;
}

/// False while the pitch still shows the last shot or a goal. The turn then begins with less time, since the server's
/// clock is already running.
bool OnlineDriver::BeginTurn(const OnlineTurnMessage& next, float waited) {
    if (next.turn_index < runner->State().turnIndex) return true;  // outdated
    // The time that the message waited in the queue is taken off both clocks: a turn of 20 seconds
    // that waited 1.5 begins with 18.5. If the simulation refuses, nothing else has changed yet,
    // and the same message can be tried again.
    if (!runner->Simulation().SyncTurn(next.turn_index, next.slot, next.turn_time - waited, next.match_time - waited,
                                       next.shot_index, next.rattanBonusPion))
        return false;
    // If somebody aims when time runs out, the server sends the same turn again.
    if (auto* finale = Get<Match::Runtime::MatchFinale>()) {
        // Time left in the match means that the last shot ended before the whistle. Otherwise the
        // shot outlasted the time only if its turn began with time left and this is a later turn;
        // a repeated turn has no shot behind it.
        if (next.match_time > 0)
            finale->ShotEndedInTime();
        else if (turn && turn->match_time > 0 && next.turn_index > turn->turn_index)
            finale->ShotOutlastedTime(turn->turn_index);
    }
    runner->Simulation().SetOwedTurns(next.owed_turns);
    // Take the server's essence only at the start of a turn: later, this phone may have spent some that the server
    // doesn't know about yet.
    const bool untouched = next.shot_index == 0 && (!turn || turn->turn_index != next.turn_index);
    if (untouched && next.essence.size() == 2)
        for (int slot : {0, 1}) runner->Powers().SetEssence(slot, next.essence[size_t(slot)]);
    // Actions of earlier turns needn't be sent again after a rejoin, because the server has
    // already moved past them.
    std::erase_if(sentActions, [&](const SentAction& action) { return action.turn < next.turn_index; });
    turn = next;
    network.TurnHeld(waited);
    // A Pong that arrived while this turn was queued may have been ignored, since the pitch was
    // still at another turn. Its times can be used now.
    if (serverClocks.at > Time::RealNow() - waited) CorrectClocks();
    return true;
}

/// The times of a Turn count from when it was read, which is too late after a sleep or a stalled connection. Those of a
/// Pong were right at some moment of its round trip.
void OnlineDriver::CorrectClocks() {
    MatchState& state = runner->Simulation().State();
    const PongMessage& server = serverClocks.shown;
    // Times of another turn or shot say nothing about the current clock. The second check leaves
    // the clocks alone while the ball is out of play or the match is frozen.
    if (server.turn_index != state.turnIndex || server.shot_index != runner->Simulation().ShotIndex()) return;
    if (!state.BallInPlay() || state.Frozen()) return;
    const double since = Time::RealNow() - serverClocks.at;
    const auto correct = [&](float& time, float then) {
        // The Pong is up to one round trip older than its arrival. If it said 20 seconds, came 1
        // second ago and took 0.4, the true time lies between 18.6 and 19. A local clock at 19.5
        // becomes 19, while one at 18.8 stays as it is.
        const double most = std::max(0.0, then - since), least = std::max(0.0, most - serverClocks.roundTrip);
        time = std::clamp(time, float(least), float(most));
    };
    correct(state.turnTimeRemaining, server.turn_time);
    correct(state.matchTimeRemaining, server.match_time);
}

// The action is stored before it is sent, and kept even if sending seems to work, because a
// connection can fail before the loss is noticed. BeginTurn removes it when a later turn begins.
template <class Record>
void OnlineDriver::Report(OnlineOp op, int turnIndex, int shotIndex, const Record& record) {
    sentActions.push_back({op, turnIndex, shotIndex, ToJson(record)});
    if (!disconnected) live->Send(op, sentActions.back().body);  // else resent in order after the rejoin
}

// ---- The end

void OnlineDriver::Finish(OnlineEndMessage message) {
    // A second end is ignored, so the analytics event and the services below are used once.
    if (std::exchange(finished, true)) return;
    KickOff();  // a phone that missed the kick-off still has to show the result
    reconnecting = false;
    awayUntil = 0;
    notices->Wait(OnlineNotices::Reason::None);
    // Closing the statistics here means that OnDestroyed gets no second report for the same match.
    if (const auto report = network.Close("end", Match::Runtime::Matches::Plan().mode))
        The<GameAnalytics>().Log("online_network", *report);
    The<CollectionService>().ReadAgain();  // the cards have gained experience
    The<RankedService>().ReadAgain();
    // The end must be stored before FinishPitch, which reads it. It also releases Prepare if that
    // is still waiting.
    end = std::move(message);
    FinishPitch();
}

void OnlineDriver::FinishPitch() {
    MatchSimulation& rules = runner->Simulation();
    // Scorers and totals are set before the match is forced to finish, so they are in place when
    // the result appears. They are skipped if the server sent none.
    if (end->scorers) rules.SetScorers(*end->scorers);
    if (end->shots.size() == 2) rules.SetTotals({end->shots[0], end->shots[1]}, end->turns);
    std::array<int, 2> scores = runner->State().scores;
    // Without two scores from the server, the pitch's own count stands. A forfeit is applied
    // afterwards, to whichever scores were chosen.
    if (end->scores.size() >= 2) scores = {end->scores[0], end->scores[1]};
    scores = ForfeitScore::Apply(scores[0], scores[1], end->forfeit_slot);
    // If the simulation has already finished by itself, it isn't finished a second time.
    if (runner->State().phase != MatchPhase::Finished) rules.ForceFinish(scores[0], scores[1]);
}

void OnlineDriver::OnDestroyed() {
    if (!finished && live->Start()) live->Suspend();  // the pitch was left in mid-match: home resumes it
    if (const auto report = network.Close("exit", Match::Runtime::Matches::Plan().mode))
        The<GameAnalytics>().Log("online_network", *report);
}

}  // namespace Vorlane
