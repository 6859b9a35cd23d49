#pragma once
// A simulated player for tests, scripts and benchmarks. It answers the referee as a phone would, and plays by a script
// with one word for each of its turns:
//
//     shoot  somewhere soft     goal   a shot that scores     keep   a pass to a team-mate, then a shot
//     pass   gives its turn up  idle   lets its time run out  emote  shows one, then shoots
//     power  arms one if it can, then shoots                  foul   hits an opponent first
//     away   disconnects for 5 s                              gone   for good
//     forfeit                                                 absent  as the first: never stands on the pitch
//
// The last word repeats until the match ends.

#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "match/FrameCodec.h"
#include "match/Pieces.h"
#include "protocol/MatchEnd.h"
#include "protocol/MatchPlay.h"
#include "protocol/MatchStart.h"

namespace Vorlane {

class ScriptedPlayer {
public:
    ScriptedPlayer(const std::string& script, std::function<void(OnlineOp, std::string)> send);

    void Hear(OnlineOp op, const std::string& body);
    void Tick(double now);  // seconds

    // What it knows of the match.
    std::optional<OnlineStartMessage> start;
    std::optional<OnlineEndMessage> end;
    std::array<int, 2> scores{};
    int turn = 0, active = -1, half = 1;
    std::string lying;  // the last result, as text; empty after a kick-off
    /// Set when the script disconnects: for how many seconds, below 0 for good. The owner closes the channel and resets
    /// this.
    std::optional<double> absence;

    bool sendsFrames = false;

private:
    void Later(double delay, std::function<void()> act) { plans.push_back({now + delay, std::move(act)}); }
    void TakeTurn(int slot, int shotsBefore);
    void Play(const std::string& word);
    void Shoot(float power = 0.6f);
    void ReportResult(bool passed, bool fouled = false);
    void ReportGoal();
    void SendFrame();
    void ArmPower();
    void Recall(const OnlineSyncMessage& sync);
    std::string NextWord();
    std::vector<Match::PiecePose> Poses() const;
    int Shooter() const { return bonus >= 0 ? bonus : Match::Pieces::Id(active, 1); }
    template <class Record>
    void Say(OnlineOp op, const Record& record) {
        send(op, ToJson(record));
    }

    struct Plan {
        double due;
        std::function<void()> act;
    };
    std::deque<std::string> script;
    std::function<void(OnlineOp, std::string)> send;
    std::deque<Plan> plans;
    std::array<LineupMessage, 2> lineups;
    Match::FrameEncoder encoder;
    double now = 0, pinged = 0, shotAt = -1;
    int pings = 0, shots = 0, bonus = -1;
};

}  // namespace Vorlane
