#pragma once
// Connects the pitch to the server during an online match. The server decides whose turn it is, how long it lasts and
// when the match ends. The phone whose player shoots simulates the shot and sends its result; the other phone shows it.
// The driver is added to the MatchRunner's object while the match loads; OnlineLead uses it.
//
//   to the server:  ready → own lineup → shots, frames, results, goals, powers → forfeit
//   from it:        kick-off → both lineups → turns, the other side's shots, half-time → the end
//
// Messages about the pitch are queued and handled in order, each one when the pitch has finished showing what came
// before: after a stall, several turns may arrive at once.
//
// The connection may be lost at any moment. Then the phone rejoins, gets the current state as a Sync, and resends what
// the server is still waiting for: see OnlineDriverConnection.cpp.

#include <array>
#include <deque>
#include <optional>

#include "engine/Component.h"
#include "match/FrameCodec.h"
#include "match/MatchSimulation.h"
#include "online/LiveMatch.h"
#include "online/NetworkStats.h"

namespace Vorlane::Match::Runtime {
class MatchRunner;
class RemoteSide;
}  // namespace Vorlane::Match::Runtime

namespace Vorlane {

class OnlineNotices;

class OnlineDriver : public Component {
public:
    /// Ends when the pitch is ready and, against a person, both lineups have come from the server. Called once, before
    /// the curtain opens.
    Task<> Prepare();

    /// Whether the server has given this turn to that side.
    bool MayAct(int slot) const;
    /// The player gives up. If the server doesn't answer, the phone leaves the match by itself.
    void Forfeit();

    /// None until the server has ended the match.
    const std::optional<OnlineEndMessage>& End() const { return end; }
    double AwayUntil() const { return awayUntil; }  // real time; 0 while the opponent is connected
    /// Whether the match's time ends before the absent opponent would lose by forfeit.
    bool EndsBeforeForfeit() const { return endsBeforeForfeit; }
    const NetworkStats& Network() const { return network; }

private:
    void OnCreated() override;
    void OnFrame() override;
    void OnFocus(bool focused) override;
    void OnDestroyed() override;
    void SubscribeToMatch();
    void SetComputerStrength(const OnlinePlayer& bot);

    /// A message about the pitch that is waiting for its turn.
    struct QueuedMessage {
        LiveMatch::Message message;
        double since;  // real time
    };

    // Incoming messages.
    void Receive(LiveMatch::Message message);
    void KickOff();
    bool Process(const QueuedMessage& next);
    void PassToPitch(const LiveMatch::Message& message);
    bool BeginTurn(const OnlineTurnMessage& turn, float waited);
    void CorrectClocks();

    void ReceiveAway(int seconds);
    void ReceiveLineup(const LineupMessage& lineup);
    void ApplyLineup(const LineupMessage& lineup);
    void ReceiveSync(const OnlineSyncMessage& sync);
    void Finish(OnlineEndMessage message);
    void FinishPitch();

    // Outgoing messages.
    bool IsReportedHere(int slot) const { return againstComputer || slot == localSlot; }
    void HandleLineupsReady();
    void SendLineup();
    void SetUpComputer();
    template <class Record>
    void Report(OnlineOp op, int turn, int shot, const Record& record);

    // OnlineDriverConnection.cpp
    void HandleDisconnect();
    void WatchSilence();
    Task<> Reconnect();
    bool ServerMissedAction(const QueuedMessage& queued) const;
    bool IsOfOwnShot(const LiveMatch::Message& relayed) const;
    void ReconnectAfterDivergence();
    bool AwaitsSync(const QueuedMessage& queued);
    void GiveUpReconnecting();
    Task<> LeaveUnlessAnswered();
    void HandleRejoined();
    bool ResendShotEnd(const OnlineSyncMessage& sync);

    LiveMatch* live = nullptr;
    Ref<Match::Runtime::MatchRunner> runner;
    Ref<OnlineNotices> notices;
    OnlineStartMessage start;
    int localSlot = 0;
    bool againstComputer = false;

    std::array<std::optional<LineupMessage>, 2> lineups;  // as checked by the server; none until received
    std::deque<QueuedMessage> queue;                      // the pitch isn't ready for the first one yet
    std::optional<OnlineTurnMessage> turn;                // the latest turn that has begun on this phone
    Match::FrameEncoder encoder;
    Match::FrameDecoder decoder;
    NetworkStats network;
    struct {
        PongMessage shown;
        double at = 0, roundTrip = 0;  // real time of the answer; seconds since its ping
    } serverClocks;                    // as last told by the server

    /// An action that this phone has reported, kept to be resent if it got lost.
    struct SentAction {
        OnlineOp op;
        int turn, shot;  // `shot` is 0 for a power or a passed turn
        std::string body;
    };
    std::vector<SentAction> sentActions;  // of the current turn, since the last Sync

    bool reconnecting = false;      // trying to rejoin
    bool disconnected = false;      // until the server has answered on the new connection
    bool awaitsRejoinSync = false;  // the next Sync answers the rejoin; any other Sync refuses an action
    bool diverged = false;  // the server has another result of this phone's shot: ignore messages until the next Sync

    std::optional<OnlineEndMessage> end;
    bool ending = false;           // the server has ended the match; the last shot may still be playing here
    bool missedLastShots = false;  // show the end at once
    bool finished = false;         // the match is over for this phone: send nothing more
    float silence = 0;             // seconds since the last message from the server
    double awayUntil = 0;
    bool endsBeforeForfeit = false;
};

}  // namespace Vorlane
