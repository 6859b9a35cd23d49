#pragma once
// Plays the pitch's part of an online match: the server says whose turn it is, how long, and when it is over; the phone
// whose side plays says what its shot did, and the other one shows it. It stands beside the match's runner from the
// loading until the scene goes, and OnlineLead answers the match through it.
//
//   to the server:  ready → own lineup → shots, pictures, results, goals, powers → forfeit
//   from it:        kick-off → both lineups → turns, the other side's shots, half-time → the end
//
// What happens on the pitch happens here in the order in which the server tells it, each thing once the pitch has shown
// what came before: a line may stall and then bring several turns at once.
//
// The line may go at any moment. Then the phone joins again, hears how things are, and sends once more what the server
// still waits for. OnlineLine.cpp has that part.

#include <array>
#include <deque>
#include <optional>

#include "engine/Component.h"
#include "engine/Routine.h"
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
    /// Ends when both sides stand on the pitch as the server has checked them. Called once, before the curtain opens.
    Task<> Prepare();

    /// Whether the server has given this turn to that side.
    bool MayAct(int slot) const;
    /// The player gives up. Without an answer, the phone goes home by itself.
    void Forfeit();

    /// None until the server has ended the match.
    const std::optional<OnlineEndMessage>& End() const { return end; }
    double AwayUntil() const { return awayUntil; }  // real time; 0 while the opponent is there
    const NetworkStats& Network() const { return network; }

private:
    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;
    void FollowMatch();
    void TuneComputer(const OnlinePlayer& bot);

    /// Something that the server has told about the pitch.
    struct News {
        LiveMatch::Message message;
        double since;  // real time
    };

    // What comes.
    void Take(LiveMatch::Message message);
    void KickOff();
    bool Show(const News& news);
    void Relay(const LiveMatch::Message& message);
    bool BeginTurn(const OnlineTurnMessage& turn, float waited);
    void TakeGoal(const OnlineGoalMessage& goal);
    void TakeLineup(const LineupMessage& lineup);
    void ApplyLineup(const LineupMessage& lineup);
    void TakeSync(const OnlineSyncMessage& sync);
    void Finish(OnlineEndMessage message);
    void EndPitch();

    // What goes.
    bool Reports(int slot) const { return againstComputer || slot == localSlot; }
    void LineupsReady();
    void SendLineup();
    void FieldComputer();
    template <class Record>
    void Report(OnlineOp op, int turn, int shot, const Record& record);

    // OnlineLine.cpp
    void LineLost();
    void WatchSilence();
    Task<> ComeBack();
    bool WentUnheard(const News& told) const;
    bool PlayedHere(const LiveMatch::Message& relayed) const;
    void GoAstray();
    bool AwaitsCorrection(const News& told);
    void GiveUpLine();
    Task<> GoHomeWithoutAnswer();
    void ServerAnswers();
    bool SendWhatIsAwaited(const OnlineSyncMessage& sync);

    LiveMatch* live = nullptr;
    Ref<Match::Runtime::MatchRunner> runner;
    Ref<OnlineNotices> notices;
    OnlineStartMessage start;
    int localSlot = 0;
    bool againstComputer = false;

    std::array<std::optional<LineupMessage>, 2> lineups;  // as checked, from the moment they came
    std::deque<News> news;                                // the pitch isn't ready for the first of it yet
    std::optional<OnlineTurnMessage> turn;                // the latest that has begun here
    Match::FrameEncoder encoder;
    Match::FrameDecoder decoder;
    NetworkStats network;

    /// Something that this phone has done in a turn. It may not have arrived.
    struct Deed {
        OnlineOp op;
        int turn, shot;  // 0 for a power or a passed turn
        std::string body;
    };
    std::vector<Deed> deeds;   // since the server has last said how things are
    bool unheard = false;      // the line is lost, and the server hasn't answered on a new one yet
    bool joinedAgain = false;  // the next Sync is that answer, not a refusal

    std::optional<OnlineEndMessage> end;
    bool astray = false;      // this phone shows a shot that ended otherwise for everybody else, until the next Sync
    bool ending = false;      // the server has ended the match, and the last shot may still be shown
    bool missedRest = false;  // but not to a phone that was away for it
    bool finished = false;    // nothing is sent any more
    bool reconnecting = false;
    float silence = 0;  // seconds in which the server has said nothing
    double awayUntil = 0;
};

}  // namespace Vorlane
