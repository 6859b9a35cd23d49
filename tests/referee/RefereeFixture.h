/*
 * Plays a match between a Referee and two scripted phones on a simulated clock, so minutes of play
 * take no real waiting. What the referee and the scripts send goes through the queue inFlight and
 * arrives after delay seconds. Step moves the clock by 0.05 s and drives everything else:
 * delivery, the referee, the phones, their absences and the saving of the result. A test sets
 * terms, delay and saving first, then calls Open or BeginIdleMatch, and then lets the scripts play
 * or sends messages by hand.
 */
#pragma once
#include <gtest/gtest.h>

#include "base/Files.h"
#include "referee/Referee.h"
#include "referee/ScriptedPlayer.h"

namespace Vorlane {

/// A referee and two scripted phones, whose connections each have their own delay.
class RefereeTest : public testing::Test {
protected:
    void SetUp() override {
        // The catalogue is shared by all tests of the process, so the first one loads it. The path
        // is relative, so the tests must run from the directory that holds content.
        if (CollectionCatalog::Players().empty())
            ASSERT_TRUE(CollectionCatalog::Load(Files::ReadText("content/Collection/Catalogue.json").value_or("")));
        terms.config.pions = 5;
        terms.config.fouls = true;
        for (int slot : {0, 1}) {
            MatchSeat& seat = terms.seats[size_t(slot)];
            seat.player.username = slot ? "Ben" : "Awa";
            seat.player.emote_packs = {{"emotepackfree"}};
            seat.cards.formation = "2-2";
            for (const PlayerCard* card : CollectionCatalog::StarterSquad()) {
                seat.cards.items.push_back({card->id, 1});
                seat.cards.squad.push_back(card->id);
            }
        }
    }

    /// Begins a new match, with connected phones.
    void Open(const std::string& first = "shoot", const std::string& second = "shoot") {
        // Everything from the previous match is cleared, so a test can open several in a loop. The
        // clock now runs on, and syncs keeps its last messages.
        open = {true, true};
        returnsAt = {};
        inFlight.clear();
        sent = {};
        sentCount = 0;
        savedAt.reset();
        for (int slot : {0, 1})
            players[size_t(slot)] =
                std::make_unique<ScriptedPlayer>(slot ? second : first, [this, slot](OnlineOp op, std::string body) {
                    // What a phone sends while it is cut off is lost, not queued for later.
                    if (open[size_t(slot)]) inFlight.push_back({now + delay, slot, true, op, std::move(body)});
                });
        referee = std::make_unique<Referee>(terms, now, Phones{[this](int slot, OnlineOp op, const std::string& body) {
                                                // Counts messages to both phones, Pongs included.
                                                // The list sent leaves Pongs out, so that its last
                                                // entry is the answer a test looks for. Both also
                                                // record messages to a phone that is cut off and
                                                // won't get them.
                                                ++sentCount;
                                                if (op != OnlineOp::Pong) sent[size_t(slot)].push_back(op);
                                                if (op == OnlineOp::Sync) syncs[size_t(slot)] = body;
                                                if (open[size_t(slot)])
                                                    inFlight.push_back({now + delay, slot, false, op, body});
                                            }});
    }

    /// Begins the first turn of a match in which neither player acts by itself.
    void BeginIdleMatch() {
        Open("idle", "idle");
        ASSERT_TRUE(WaitUntil([this] { return WasSent(0, OnlineOp::Turn); }));
    }

    void Disconnect(int slot) {
        // Closed before the referee hears of it, so that nothing it sends in response is queued
        // for this phone. Messages under way in either direction are lost with the connection.
        open[size_t(slot)] = false;
        std::erase_if(inFlight, [slot](const MessageInFlight& message) { return message.slot == slot; });
        referee->HandleDisconnect(slot);
    }
    void Reconnect(int slot, bool fresh = false) {
        // Must be open before the referee is told, because the messages that it sends at once on a
        // return would otherwise be dropped. With fresh, the game has been restarted and has
        // forgotten the match.
        open[size_t(slot)] = true;
        referee->HandleReconnect(slot, fresh);
    }

    void Wait(double seconds) {
        // Stops early when the match has ended.
        for (const double until = now + seconds; now < until && !Ended();) Step();
    }
    /// Runs the match until `done` is true; false if that takes more than `seconds` of match time.
    template <class Test>
    bool WaitUntil(Test done, double seconds = 400) {
        // The test comes before the step, so a condition that already holds takes no match time.
        for (const double until = now + seconds; now < until; Step())
            if (done()) return true;
        return done();
    }
    void Step() {
        now += 0.05;
        // Delivery comes first, so what the referee or a phone sends later in this step arrives in
        // the next one at the earliest.
        Deliver();
        referee->Tick(now);
        for (int slot : {0, 1}) {
            if (IsPerson(slot)) players[size_t(slot)]->Tick(now);
            if (!IsPerson(slot) || !players[size_t(slot)]->absence) continue;
            const double absence = *std::exchange(players[size_t(slot)]->absence, std::nullopt);
            Disconnect(slot);
            // An absence of zero or less means that the phone doesn't come back by itself.
            if (absence > 0) returnsAt[size_t(slot)] = now + absence;
        }
        for (int slot : {0, 1})
            if (returnsAt[size_t(slot)] && now >= *returnsAt[size_t(slot)]) {
                returnsAt[size_t(slot)].reset();
                Reconnect(slot);
            }
        // On the step where the result appears, savedAt is still empty. With saving at 0 the
        // result is then published at once; with 1, the next line notes the time and this one
        // publishes a second later.
        if (referee->Result() && !referee->Published() && now >= savedAt.value_or(now + saving)) Save();
        if (referee->Result() && !savedAt) savedAt = now + saving;
    }
    void Save() {
        const OnlineEndMessage end = referee->Result()->EndMessage();
        referee->Publish({end, end});
    }
    bool IsPerson(int slot) const { return terms.seats[size_t(slot)].IsPerson(); }
    bool Ended() const {
        // A phone that is cut off isn't waited for, and neither is the computer's seat. Tests that
        // need the end on both phones must also check open.
        return referee->Published() && (players[0]->end || !open[0]) && (!IsPerson(1) || players[1]->end || !open[1]);
    }
    bool WasSent(int slot, OnlineOp op) const {
        return std::ranges::find(sent[size_t(slot)], op) != sent[size_t(slot)].end();
    }
    int Count(int slot, OnlineOp op) const { return int(std::ranges::count(sent[size_t(slot)], op)); }
    // Throws if this phone has never been sent a Sync.
    OnlineSyncMessage LastSync(int slot) const { return FromJson<OnlineSyncMessage>(syncs[size_t(slot)]).value(); }
    ScriptedPlayer& Phone(int slot) { return *players[size_t(slot)]; }
    template <class Record>
    void Send(int slot, OnlineOp op, const Record& record) {
        // Goes straight to the referee, without delay and even if the phone is cut off, so its
        // effects can be checked on the next line.
        referee->Receive(slot, op, ToJson(record));
    }
    /// Phone 0 reports a shot of the first turn, with piece 1.
    void Shoot(float power = 0.5f, int shot = 1) {
        Send(0, OnlineOp::Shot, Match::ShotCommand{1, shot, 0, 1, 1, 0, power});
    }

    MatchTerms terms;
    std::unique_ptr<Referee> referee;
    std::array<std::unique_ptr<ScriptedPlayer>, 2> players;
    std::array<bool, 2> open{true, true};
    std::array<std::vector<OnlineOp>, 2> sent;  // messages that the referee has sent to each phone
    std::array<std::optional<double>, 2> returnsAt;
    // In seconds: the clock, the time a message takes one way, and the time between a result and
    // its publication.
    double now = 1000, delay = 0, saving = 0;
    int sentCount = 0;

private:
    struct MessageInFlight {
        double due;
        int slot;
        bool fromPhone;
        OnlineOp op;
        std::string body;
    };
    void Deliver() {
        // Looks at the front only, which is enough because messages are queued in order of time
        // and delay stays the same during a match.
        while (!inFlight.empty() && inFlight.front().due <= now) {
            // Taken out before it is handled, as handling it may queue an answer. With a delay of
            // 0, that answer is delivered in this same loop.
            const MessageInFlight message = std::move(inFlight.front());
            inFlight.pop_front();
            if (message.fromPhone)
                referee->Receive(message.slot, message.op, message.body);
            else
                players[size_t(message.slot)]->Receive(message.op, message.body);
        }
    }
    std::deque<MessageInFlight> inFlight;
    std::array<std::string, 2> syncs;
    std::optional<double> savedAt;
};

}  // namespace Vorlane
