#pragma once
// A match between two phones and a referee, in one process. Each phone has its own world and pitch. A test controls the
// connections: delays, pauses, and disconnects at any message.

#include <deque>

#include "../backend/BackendFixture.h"
#include "../match_scene/MatchFixture.h"
#include "online/LiveMatch.h"
#include "online/OnlineLead.h"
#include "referee/Referee.h"

namespace Vorlane {

/// The server's end of both connections.
class RefereeTransport : public ServerTransport {
public:
    double now = 0;
    std::function<double()> delay = [] { return 0.02; };
    /// Called before each delivery, except for frames and pings. If it returns true, that phone is disconnected.
    std::function<bool(int slot, OnlineOp op)> disconnectsAt = [](int, OnlineOp) { return false; };
    /// May change a phone's message before the referee gets it.
    std::function<void(OnlineOp op, std::string& body)> changeMessage = [](OnlineOp, std::string&) {};
    std::array<double, 2> unreachableUntil{};  // until then, reconnecting fails
    std::array<double, 2> stalledUntil{};      // until then, messages are held back
    std::optional<Referee> referee;
    MatchTerms terms;
    int delivered = 0;
    /// The connection seems open but loses everything, until the phone reconnects.
    std::array<bool, 2> losesEverything{};
    std::array<bool, 2> losesSent{};  // the same, but only for what the phone sends
    /// When the turn will be over, as the server has told last. None once a power has stopped its clock.
    struct Clock {
        int turn, shot;
        double end;
    };
    std::optional<Clock> clock;
    std::array<int, 2> searches{};  // for another match, by phone

    void Step(double seconds);
    void Disconnect(int slot, double seconds = 0);
    bool NothingInFlight() const { return inFlight.empty(); }
    bool Connected(int slot) const { return connections[size_t(slot)].open; }

private:
    struct Connection {
        LiveEvents events;
        bool open = false, joined = false;
        int number = 0;
    };
    struct MessageInFlight {
        double due;
        int slot, connection;
        bool fromPhone;
        std::string text;
    };
    struct Link : LiveLink {
        Link(RefereeTransport& transport, int slot, int connection)
            : transport(transport), slot(slot), connection(connection) {}
        ~Link() override {
            if (transport.connections[size_t(slot)].number == connection) transport.CloseConnection(slot);
        }
        void Send(std::string text) override { transport.Enqueue(slot, connection, true, std::move(text)); }
        RefereeTransport& transport;
        int slot, connection;
    };

    void Call(ServerCall call, std::function<void(ServerAnswer)> answered) override {
        const bool asksVersion = call.procedure == "client_compatibility";
        answered({asksVersion ? 200 : 404,
                  ToJson(Compatibility{.ok = true, .compatible = true, .match_protocol = MatchProtocol})});
    }
    std::unique_ptr<LiveLink> OpenLive(std::string token, LiveEvents events) override;
    void Enqueue(int slot, int connection, bool fromPhone, std::string text);
    void Deliver(const MessageInFlight& message);
    void Receive(int slot, const std::string& text);
    void Join(int slot, const LiveJoin& join);
    void NoteClock(OnlineOp op, const std::string& body);
    void CloseConnection(int slot);
    void Save();

    std::array<Connection, 2> connections;
    std::deque<MessageInFlight> inFlight;
    int lastConnection = 0;
};

class MatchOnPhones : public ::testing::Test {
protected:
    using Phone = Match::Runtime::Phone;
    using PowerId = Match::PowerId;
    /// Long enough that its time doesn't run out during a test. The default is a short match with two halves.
    static inline const OnlineConfig LongMatch{.match_duration = 180, .turn_duration = 15, .pions = 5, .fouls = true};

    MatchOnPhones();
    void Begin();
    /// The two halves of `Begin`: both phones learn their opponent; both open their pitch.
    void JoinMatch();
    void EnterPitch();
    /// Kills the game on that phone and starts it again.
    void Restart(int slot);
    void Step();
    bool StepUntil(const std::function<bool()>& done, double seconds);
    /// That phone's game is in the background: no frames, but its connection stays open.
    void Sleep(int slot, double seconds) { asleepUntil[size_t(slot)] = transport->now + seconds; }
    bool Asleep(int slot) const { return transport->now < asleepUntil[size_t(slot)]; }
    /// How many seconds more the phone shows than the server still grants. None unless both play the same shot of a
    /// turn whose time is known, and somebody may shoot: a phone that missed the last shot waits for its result.
    std::optional<double> ClockError(int slot) const;
    void Wait(double seconds) {
        StepUntil([] { return false; }, seconds);
    }
    /// Both sides shoot whenever they may. False if the match isn't over on both phones in time.
    bool PlayToTheEnd(double seconds);
    /// Players shoot without waiting until the other phone has shown everything.
    bool hurry = false;
    void PlayTurn(int slot);
    /// Both phones are aiming the same shot, and no message is on its way.
    bool AreInSync() const;
    void ExpectSamePitch();

    Phone& Of(int slot) { return *phones[size_t(slot)]; }
    const Phone& Of(int slot) const { return *phones[size_t(slot)]; }

    EmptyPhone folder;
    std::shared_ptr<RefereeTransport> transport = std::make_shared<RefereeTransport>();
    std::array<std::unique_ptr<Phone>, 2> phones;
    std::array<std::shared_ptr<OnlineLead>, 2> leads;
    Random random{7};
    std::function<void()> eachFrame;  // called after each frame
    int compared = 0;
    std::array<int, 3> lastCompared{-1, -1, -1};
    /// Turn and shot number of each shot that a phone has played or shown.
    std::array<std::set<std::pair<int, int>>, 2> shots;
    std::set<PowerId> powers;  // used so far
    float usePower = 0.3f;     // probability for each turn
    double nextShotAt = 0;
    std::array<double, 2> asleepUntil{}, lastFrame{};
    std::array<bool, 2> mustRestart{};                        // restart this phone before the next frame
    std::function<void(int slot)> phoneStarted = [](int) {};  // called in that phone's world before it joins

private:
    /// Both slots, or only slot 0 against the computer.
    std::vector<int> Slots() const;
    void StartPhone(int slot);
    bool KnowsOpponent(int slot);
    void ExpectSameBeforeShot(int slot, const Match::ShotCommand& shot);

    /// The shooter's positions before each shot, by turn and shot number.
    std::map<std::pair<int, int>, std::vector<Match::PiecePose>> before;
};

}  // namespace Vorlane
