#pragma once
// A match between two phones, each with its own world and pitch, and a referee. The lines between them are the test's:
// they may be slow, stutter, and be cut at any message.

#include <deque>

#include "../backend/BackendFixture.h"
#include "../match_scene/MatchFixture.h"
#include "online/LiveMatch.h"
#include "online/OnlineLead.h"
#include "referee/Referee.h"

namespace Vorlane {

/// The server's end of both lines.
class RefereeDoor : public ServerDoor {
public:
    double now = 0;
    std::function<double()> delay = [] { return 0.02; };
    /// Told of each message but pictures and pings, before it is delivered; true cuts that phone's line instead.
    std::function<bool(int slot, OnlineOp op)> cuts = [](int, OnlineOp) { return false; };
    /// May change what a phone has said, on its way to the referee.
    std::function<void(OnlineOp op, std::string& body)> garbles = [](OnlineOp, std::string&) {};
    std::array<double, 2> deadUntil{};     // nobody gets through
    std::array<double, 2> stalledUntil{};  // then everything comes at once
    std::optional<Referee> referee;
    MatchTerms terms;
    int delivered = 0;
    std::array<bool, 2> swallows{};  // that phone's line seems open, but nothing gets through until it is a new one
    std::array<bool, 2> mute{};      // the same for what it says alone

    void Step(double seconds);
    void Cut(int slot, double seconds = 0);
    bool Quiet() const { return wires.empty(); }
    bool Connected(int slot) const { return lines[size_t(slot)].open; }

private:
    struct Line {
        LiveEvents events;
        bool open = false, joined = false;
        int number = 0;
    };
    struct Wire {
        double due;
        int slot, line;
        bool up;
        std::string text;
    };
    struct Link : LiveLink {
        Link(RefereeDoor& door, int slot, int line) : door(door), slot(slot), line(line) {}
        ~Link() override {
            if (door.lines[size_t(slot)].number == line) door.Hang(slot);
        }
        void Send(std::string text) override { door.Put(slot, line, true, std::move(text)); }
        RefereeDoor& door;
        int slot, line;
    };

    void Call(ServerCall call, std::function<void(ServerAnswer)> answered) override {
        answered({call.procedure == "client_compatibility" ? 200 : 404, "{}"});
    }
    std::unique_ptr<LiveLink> OpenLive(std::string token, LiveEvents events) override;
    void Put(int slot, int line, bool up, std::string text);
    void Deliver(const Wire& wire);
    void Hear(int slot, const std::string& text);
    void Join(int slot, const LiveJoin& join);
    void Hang(int slot);
    void Save();

    std::array<Line, 2> lines;
    std::deque<Wire> wires;
    int lastLine = 0;
};

class MatchOnPhones : public ::testing::Test {
protected:
    using Phone = Match::Runtime::Phone;
    using PowerId = Match::PowerId;

    MatchOnPhones();
    void Begin();
    /// The two halves of `Begin`: both phones know whom they meet; both open their pitch.
    void Meet();
    void EnterPitch();
    /// That phone is killed, and its game begins anew.
    void Restart(int slot);
    void Step();
    bool StepUntil(const std::function<bool()>& done, double seconds);
    /// Both sides shoot whenever they may, until the match is over on both phones. False when it never is.
    bool PlayToTheEnd(double seconds);
    /// Players who don't wait until the other phone has seen everything.
    bool hurry = false;
    void PlayTurn(int slot);
    /// Both aim the same shot and nothing is on its way.
    bool Agree() const;
    void ExpectSamePitch();

    Phone& Of(int slot) { return *phones[size_t(slot)]; }
    const Phone& Of(int slot) const { return *phones[size_t(slot)]; }

    EmptyPhone folder;
    std::shared_ptr<RefereeDoor> door = std::make_shared<RefereeDoor>();
    std::array<std::unique_ptr<Phone>, 2> phones;
    std::array<std::shared_ptr<OnlineLead>, 2> leads;
    Random random{7};
    std::function<void()> watch;  // after each frame
    int compared = 0;
    std::array<int, 3> lastCompared{-1, -1, -1};
    /// Turn and number of each shot that a phone has played or shown.
    std::array<std::set<std::pair<int, int>>, 2> shots;
    std::set<PowerId> powers;  // used so far
    float usePower = 0.3f;     // how often
    double thinksUntil = 0;
    std::array<bool, 2> killed{};                           // between this frame and the next
    std::function<void(int slot)> switchedOn = [](int) {};  // in that phone's world, before it joins

private:
    /// Against the computer there is one only.
    std::vector<int> Slots() const;
    void SwitchOn(int slot);
    bool KnowsOpponent(int slot);
    void ExpectSameBeforeShot(int slot, const Match::ShotCommand& shot);

    /// By turn and number of a shot: the shooter's pitch.
    std::map<std::pair<int, int>, std::vector<Match::PiecePose>> before;
};

}  // namespace Vorlane
