#pragma once
// A simulated player for tests, scripts and benchmarks. It answers the referee as a phone would, and plays by a script
// with one word for each of its turns:
//
//     shoot  somewhere soft     goal   a shot that scores     keep   a pass to a team-mate, then a shot
//     pass   gives its turn up  idle   lets its time run out  emote  shows one, then shoots
//     power  arms one if it can, then shoots                  foul   hits an opponent first
//     away   disconnects for 5 s                              gone   for good
//     forfeit                                                 absent  as the first word: never gets ready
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

    void Receive(OnlineOp op, const std::string& body);
    void Tick(double now);  // seconds

    // What it knows of the match.
    std::optional<OnlineStartMessage> start;
    std::optional<OnlineEndMessage> end;
    std::array<int, 2> scores{};
    int turn = 0, active = -1, half = 1;
    std::string lastResult;  // as text; empty after a kick-off
    /// Set when the script disconnects: for how many seconds, below 0 for good. The owner closes the channel and resets
    /// this.
    std::optional<double> absence;

    bool sendsFrames = false;

private:
    void Later(double delay, std::function<void()> run) { tasks.push_back({now + delay, std::move(run)}); }
    void TakeTurn(int slot, int shotsBefore);
    void Play(const std::string& word);
    void Shoot();
    void Shoot(float power, std::function<void()> reportEnd);
    void ReportResult(bool passed, bool fouled = false);
    void ReportGoal();
    void SendFrame();
    void ArmPower();
    void HandleSync(const OnlineSyncMessage& sync);
    std::string NextWord();
    std::vector<Match::PiecePose> Poses() const;
    int Shooter() const { return bonusShooter >= 0 ? bonusShooter : Match::Pieces::Id(active, 1); }
    template <class Record>
    void Send(OnlineOp op, const Record& record) {
        send(op, ToJson(record));
    }

    struct Task {
        double due;
        std::function<void()> run;
    };
    std::deque<std::string> script;
    std::function<void(OnlineOp, std::string)> send;
    std::deque<Task> tasks;
    std::array<LineupMessage, 2> lineups;
    Match::FrameEncoder encoder;
    double now = 0, lastPing = 0;
    double lastFrame = -1;  // when the running shot's latest frame was sent; below 0 while no shot is under way
    int pingCount = 0, shots = 0;
    int bonusShooter = -1;  // the only piece that may take the bonus shot of a RattanWeave
};

}  // namespace Vorlane
