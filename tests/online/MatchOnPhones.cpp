/*
 * Runs a referee and the phones of a match in one process, joined by a simulated network, and
 * plays whole matches on them. What a phone sends waits in one list until Step delivers it to the
 * referee, whose answers go back through the same list. The phones step first and the transport
 * after them, and waiting and deadlines go by the transport's clock. A match starts in a fixed
 * order: build the phones, let them connect, join, wait for the start message, then enter the
 * pitch. Delays, lost messages, cuts, sleep and restarts disturb this, while the two pitches are
 * compared at each moment at which both phones are in sync.
 */
#include "MatchOnPhones.h"

#include "base/Files.h"
#include "cards/Catalogue.h"
#include "match_scene/BallDissolve.h"
#include "online/OnlineDriver.h"

namespace Vorlane {

using namespace Match;
using namespace Match::Runtime;

// ---- The connections

std::unique_ptr<LiveLink> RefereeTransport::OpenLive(std::string token, LiveEvents events) {
    // The comparison gives the slot: 1 for the second seat's account and 0 for any other.
    const int slot = ReadToken(token)->uid == "ben";
    if (now < unreachableUntil[size_t(slot)]) {
        // The phone hears of the failure before it gets the link, which carries -1 instead of the
        // number of a connection.
        events.closed("nobody there");
        return std::make_unique<Link>(*this, slot, -1);
    }
    // The record must be complete before opened() runs, because the phone may send at once. The
    // new number keeps apart what was sent over an earlier connection of the same phone.
    connections[size_t(slot)] = {.events = std::move(events), .open = true, .number = ++lastConnection};
    // Losses end with the connection that had them; a new one works normally.
    losesEverything[size_t(slot)] = losesSent[size_t(slot)] = false;
    connections[size_t(slot)].events.opened();
    return std::make_unique<Link>(*this, slot, lastConnection);
}

/// Even with varying delays, messages keep their order.
void RefereeTransport::Enqueue(int slot, int connection, bool fromPhone, std::string text) {
    if (losesEverything[size_t(slot)] || (fromPhone && losesSent[size_t(slot)])) return;
    double due = now + delay();
    // A message never becomes due before an earlier one of the same phone and direction: after one
    // due at 5.0, one that would be due at 4.8 waits until 5.0 as well. The other direction and
    // the other phone aren't held up.
    for (const MessageInFlight& message : inFlight)
        if (message.slot == slot && message.fromPhone == fromPhone) due = std::max(due, message.due);
    inFlight.push_back({due, slot, connection, fromPhone, std::move(text)});
}

void RefereeTransport::Step(double seconds) {
    now += seconds;
    // Deliveries add messages to the list and a cut removes some, so the loop goes by index and
    // reads the size anew each time. After a delivery the index stays, since the next message has
    // moved up.
    for (size_t i = 0; i < inFlight.size();) {
        // A stalled phone's messages wait in both directions but aren't lost.
        if (inFlight[i].due > now || now < stalledUntil[size_t(inFlight[i].slot)]) {
            ++i;
            continue;
        }
        // Taken out of the list before it is delivered, because a delivery may change the list and
        // would leave a reference dangling.
        const MessageInFlight message = std::move(inFlight[i]);
        inFlight.erase(inFlight.begin() + ptrdiff_t(i));
        // What was sent over a connection that has since been replaced or closed is dropped.
        if (connections[size_t(message.slot)].open && connections[size_t(message.slot)].number == message.connection)
            Deliver(message);
    }
    if (!referee) return;
    // The referee's time moves after the deliveries, so a shot that arrives in the same step as
    // the end of the turn is received first.
    referee->Tick(now);
    if (referee->Result() && !referee->Published()) Save();
}

void RefereeTransport::Deliver(const MessageInFlight& message) {
    const auto document = JsonDocument::Parse(message.text);
    const auto op = document->Root()["op"].Integer();
    // Frames, pings and pongs depend on timing and would make the count vary. Messages without an
    // op, such as a join, don't count either.
    const bool counts = op && OnlineOp(*op) != OnlineOp::Frame && OnlineOp(*op) != OnlineOp::FrameRelay &&
                        OnlineOp(*op) != OnlineOp::Ping && OnlineOp(*op) != OnlineOp::Pong;
    // The count rises before disconnectsAt is asked, so a test can cut the connection at a certain
    // message. That message is lost with the connection.
    const bool cut = counts && ++delivered && disconnectsAt(message.slot, OnlineOp(*op));
    if (cut) return Disconnect(message.slot);
    if (message.fromPhone)
        Receive(message.slot, message.text);
    else
        connections[size_t(message.slot)].events.received(message.text);
}

void RefereeTransport::Receive(int slot, const std::string& text) {
    const auto request = FromJson<LiveRequest>(text).value();
    if (request.action == "join") return Join(slot, FromJson<LiveJoin>(text).value());
    searches[size_t(slot)] += request.action == "search";
    // Without a referee there is no match to leave, and the next line ends the call.
    if (request.action == "leave" && referee) return referee->Leave(slot);
    if (request.action != "send" || !referee) return;
    auto sent = FromJson<LiveSend>(text).value();
    // Lets a test alter the message before the referee sees it.
    changeMessage(sent.op, sent.body);
    // After a power, the noted end of the turn no longer holds. ClockError has no answer until a
    // turn message or a pong sets the clock again.
    if (sent.op == OnlineOp::Power) clock.reset();
    referee->Receive(slot, sent.op, sent.body);
}

void RefereeTransport::Join(int slot, const LiveJoin& join) {
    Connection& connection = connections[size_t(slot)];
    // Queued before anything the referee sends, so the phone gets the answer to its join first.
    Enqueue(slot, connection.number, false, ToJson(LiveAnswer{.re = join.id, .ok = true, .match = "M"}));
    connection.joined = true;
    // Once a match runs, a join is a return to it and must not start a second referee.
    if (referee) return referee->HandleReconnect(slot, join.fresh);
    // The match begins with the last phone that joins; against the computer the first is enough.
    if (!connections[0].joined || (!connections[1].joined && !terms.AgainstComputer())) return;
    referee.emplace(terms, now, Phones{[this](int to, OnlineOp op, const std::string& body) {
                        // The clock is noted when the message is sent, not when it arrives,
                        // because it stands for the server's time. A delay then shows up as an
                        // error of the phone's clock.
                        NoteClock(op, body);
                        Enqueue(to, connections[size_t(to)].number, false,
                                ToJson(LiveMatchMessage{.match = "M", .op = op, .body = body}));
                    }});
}

// Keeps the moment at which the turn ends rather than the time left: a message sent at 12 with 6 s
// left gives 18. A pong without a turn changes nothing.
void RefereeTransport::NoteClock(OnlineOp op, const std::string& body) {
    if (op == OnlineOp::Turn)
        if (const auto turn = FromJson<OnlineTurnMessage>(body))
            clock = {turn->turn_index, turn->shot_index, now + turn->turn_time};
    if (op == OnlineOp::Pong)
        if (const auto pong = FromJson<PongMessage>(body); pong && pong->turn_index > 0)
            clock = {pong->turn_index, pong->shot_index, now + pong->turn_time};
}

void RefereeTransport::Disconnect(int slot, double seconds) {
    Connection& connection = connections[size_t(slot)];
    // Set even if the connection is already closed, so that a second call can change how long the
    // phone stays unreachable.
    unreachableUntil[size_t(slot)] = now + seconds;
    if (!connection.open) return;
    CloseConnection(slot);
    connection.events.closed("cut");
}

void RefereeTransport::CloseConnection(int slot) {
    connections[size_t(slot)].open = false;
    // Both directions are emptied for this phone; messages of the other one stay on their way.
    std::erase_if(inFlight, [slot](const MessageInFlight& message) { return message.slot == slot; });
    if (referee) referee->HandleDisconnect(slot);
}

void RefereeTransport::Save() {
    const OnlineEndMessage end = referee->Result()->EndMessage();
    referee->Publish({end, end});
}

// ---- The phones

MatchOnPhones::MatchOnPhones() {
    // The catalogue is shared by all tests of the process, so it is loaded by the first that needs
    // it.
    if (CollectionCatalog::Players().empty())
        CollectionCatalog::Load(Files::ReadText("content/Collection/Catalogue.json").value_or(""));
    auto& terms = transport->terms;
    terms.config = {.match_duration = 24, .turn_duration = 6, .pions = 5, .fouls = true, .halves = 2};
    std::vector<const PlayerCard*> gifted;
    for (const PlayerCard* card : CollectionCatalog::Players())
        if (card->power != PowerId::None) gifted.push_back(card);
    for (int slot : {0, 1}) {
        MatchSeat& seat = terms.seats[size_t(slot)];
        seat.player = {.slot = slot, .user_id = slot ? "ben" : "awa", .username = slot ? "Ben" : "Awa"};
        seat.cards.formation = "2-2";
        for (const PlayerCard* card : CollectionCatalog::StarterSquad()) seat.cards.squad.push_back(card->id);
        // Replaces starters by cards with a power and the same role, so that powers occur in the
        // matches. A card is taken out once used, so no two pieces of either side share it. Place
        // 0 keeps its starter, as does a place for which no card fits.
        for (size_t place = 1; place < 5 && !gifted.empty(); ++place) {
            const auto fits = std::ranges::find(gifted, CollectionCatalog::FindPlayer(seat.cards.squad[place])->role,
                                                &PlayerCard::role);
            if (fits == gifted.end()) continue;
            seat.cards.squad[place] = (*fits)->id;
            gifted.erase(fits);
        }
        // Comes after the replacements, so that each side owns the very cards it fields.
        for (const std::string& id : seat.cards.squad) seat.cards.items.push_back({id, 1});
    }
}

void MatchOnPhones::Begin() {
    JoinMatch();
    EnterPitch();
}

std::vector<int> MatchOnPhones::Slots() const {
    return transport->terms.AgainstComputer() ? std::vector{0} : std::vector{0, 1};
}

// Also serves Restart, so it replaces the lead along with the phone. The handlers are added before
// phoneStarted and the session, so they miss nothing that these set off.
void MatchOnPhones::StartPhone(int slot) {
    OnlineStartMessage start{.slot = slot, .config = transport->terms.config, .mode = transport->terms.mode};
    for (const MatchSeat& seat : transport->terms.seats) start.players.push_back(seat.player);
    leads[size_t(slot)] = std::make_shared<OnlineLead>(start);
    MatchPlan plan{.rules = RulesOf(transport->terms.config), .lead = leads[size_t(slot)]};
    const OpponentKind opponent = transport->terms.AgainstComputer() ? OpponentKind::Ai : OpponentKind::Remote;
    phones[size_t(slot)] =
        std::make_unique<Phone>(Phone::Setup{.opponent = opponent, .localSlot = slot, .plan = std::move(plan)});
    World::Use here(Of(slot).world);
    Of(slot).Rules().ShotAccepted.Add([this, slot](const ShotCommand& shot) {
        // A shot that is repeated with the same turn and number is entered once.
        shots[size_t(slot)].insert({shot.turnIndex, shot.shotIndex});
        ExpectSameBeforeShot(slot, shot);
    });
    Of(slot).Rules().PowerArmed.Add([this](const PowerCommand& power) { powers.insert(power.power); });
    phoneStarted(slot);
    Backend::Use(transport);
    The<BackendSession>().AdoptSession(Session(slot ? "ben" : "awa"));
}

bool MatchOnPhones::KnowsOpponent(int slot) {
    World::Use here(Of(slot).world);
    return The<LiveMatch>().Start().has_value();
}

void MatchOnPhones::JoinMatch() {
    for (int slot : Slots()) StartPhone(slot);
    // Gives the phones time to open their connections before they join.
    for (int frame = 0; frame < 20; ++frame) Step();
    for (int slot : Slots()) {
        World::Use here(Of(slot).world);
        The<LiveMatch>().Join("M");
    }
    StepUntil([this] { return std::ranges::all_of(Slots(), [this](int slot) { return KnowsOpponent(slot); }); }, 10);
}

void MatchOnPhones::EnterPitch() {
    for (int slot : Slots()) {
        World::Use here(Of(slot).world);
        Matches::Prepare(Of(slot).Runner());
    }
}

void MatchOnPhones::Restart(int slot) {
    {
        // The braces end the use of this world before the phone that owns it is destroyed below.
        World::Use here(Of(slot).world);
        if (LiveMatch::Unfinished().empty()) return;  // it already knows the result
    }
    phones[size_t(slot)].reset();
    StartPhone(slot);
    // A try takes 20 steps and then up to 5 s of waiting for the start message.
    for (int tries = 0; tries < 10 && !KnowsOpponent(slot); ++tries) {  // the new connection may fail, too
        asleepUntil[size_t(slot)] = 0;                                  // the player looks at the phone
        for (int frame = 0; frame < 20; ++frame) Step();
        World::Use here(Of(slot).world);
        if (LiveMatch::Unfinished().empty()) return;  // the match was cancelled
        The<LiveMatch>().Resume();
        StepUntil([this, slot] { return KnowsOpponent(slot); }, 5);
    }
    World::Use here(Of(slot).world);
    Matches::Prepare(Of(slot).Runner());
}

// The condition is checked before each step, so nothing moves if it already holds. It is called
// once more for the return value and must bear that.
bool MatchOnPhones::StepUntil(const std::function<bool()>& done, double seconds) {
    for (const double until = transport->now + seconds; transport->now < until && !done();) Step();
    return done();
}

void MatchOnPhones::Step() {
    for (size_t slot : {0, 1}) {
        // A sleeping phone isn't stepped and its last frame time stays, while the transport's
        // clock runs on. After 3 s of sleep its next step is therefore about 3 s long, as on a
        // real phone that wakes up.
        if (!phones[slot] || Asleep(int(slot))) continue;
        const double since = transport->now - std::exchange(lastFrame[slot], transport->now);
        phones[slot]->Step(std::max(Phone::Frame, float(since)));
    }
    // The server's events run in the world of the phone that they are for.
    World::Use here(Of(0).world);
    transport->Step(Phone::Frame);
    if (eachFrame) eachFrame();
}

// True when nothing is under way or being lost and both phones aim at the same shot with the
// permission to act. It reads both phones, so it suits matches between two people.
bool MatchOnPhones::AreInSync() const {
    if (!transport->NothingInFlight()) return false;
    for (int slot : {0, 1}) {
        if (!transport->Connected(slot) || Asleep(slot) || transport->losesEverything[size_t(slot)] ||
            transport->losesSent[size_t(slot)])
            return false;
        const Phone& phone = Of(slot);
        World::Use here(const_cast<World&>(phone.world));
        if (phone.State().phase != MatchPhase::Aiming || BallDissolve::InProgress() ||
            !leads[size_t(slot)]->MayAct(phone.State().activeSlot))
            return false;
    }
    return Of(0).State().turnIndex == Of(1).State().turnIndex && Of(0).Rules().ShotIndex() == Of(1).Rules().ShotIndex();
}

// Positive if the phone shows more time than the server has left: 4.2 s on the phone, with the end
// at 20 and the time at 16, gives 0.2. There is no answer while the noted clock belongs to another
// turn or shot, or while the phone's time doesn't run.
std::optional<double> MatchOnPhones::ClockError(int slot) const {
    const MatchState& state = Of(slot).State();
    const auto& clock = transport->clock;
    if (!clock || state.phase != MatchPhase::Aiming || state.Frozen() || clock->turn != state.turnIndex ||
        clock->shot != Of(slot).Rules().ShotIndex() || !leads[size_t(slot)]->MayAct(state.activeSlot))
        return {};
    return state.turnTimeRemaining - std::max(0.0, clock->end - transport->now);
}

void MatchOnPhones::ExpectSamePitch() {
    const Phone &left = Of(0), &right = Of(1);
    // Compares a moment once, however often it is called. The shot number also sets the tolerance
    // for the essence: at shot 0 of a turn both phones must have the same, later they may be 8
    // apart.
    const std::array moment{left.State().turnIndex, left.Rules().ShotIndex(), left.State().activeSlot};
    if (moment == lastCompared) return;
    lastCompared = moment;
    ++compared;
    EXPECT_EQ(left.State().scores, right.State().scores);
    EXPECT_EQ(left.State().activeSlot, right.State().activeSlot);
    // The phones may disagree for a moment whether a shot fell into the last quarter of the match, where a pass earns 8
    // more. The next turn corrects it.
    for (int slot : {0, 1})
        EXPECT_NEAR(left.Runner().Powers().Essence(slot), right.Runner().Powers().Essence(slot), moment[1] ? 8 : 0)
            << "of side " << slot << " in turn " << moment[0];
    for (int id = -1; id < Phone::Pieces; ++id)
        EXPECT_LT(Length(left.At(id) - right.At(id)), 0.02f) << "piece " << id << " in turn " << moment[0];
}

/// The shooter's positions come first. If its shot got lost, the repeated shot with the same number replaces them.
void MatchOnPhones::ExpectSameBeforeShot(int slot, const ShotCommand& shot) {
    // Empty until the shooter's phone has accepted the shot, in which case nothing is compared.
    // Poses are matched by index, so both phones must list their pieces in the same order.
    std::vector<PiecePose>& shooters = before[{shot.turnIndex, shot.shotIndex}];
    const std::vector<PiecePose> poses = Of(slot).Arena().CapturePoses();
    if (slot == shot.playerSlot) shooters = poses;
    for (size_t i = 0; i < shooters.size(); ++i)
        EXPECT_LT(std::hypot(poses[i].x - shooters[i].x, poses[i].z - shooters[i].z), 0.02f)
            << "piece " << poses[i].pieceId << " before shot " << shot.shotIndex << " of turn " << shot.turnIndex;
}

/// The best placed piece shoots towards the ball, sometimes after using a power.
void MatchOnPhones::PlayTurn(int slot) {
    if (Asleep(slot)) return;
    Phone& phone = Of(slot);
    World::Use here(phone.world);
    const MatchState& state = phone.State();
    if (state.phase != MatchPhase::Aiming || state.activeSlot != slot || !leads[size_t(slot)]->MayAct(slot) ||
        state.Frozen() || BallDissolve::InProgress())
        return;
    // The opponent's first piece tells which goal to aim at, because the sides change ends: if
    // piece 5 stands at a positive x, side 0 shoots towards 10.
    const Vec2 ball = phone.At(-1), goal(phone.At(5 * (1 - slot)).x > 0 ? 10 : -10, 0);
    const int required = phone.Rules().RequiredShooter();
    int best = required;
    float straightest = -2;
    // A required shooter skips the search. Otherwise a free piece scores at least -1 and beats the
    // initial -2, so best stays negative only if all five are bound, and the turn is passed.
    for (int id = slot * 5; id < slot * 5 + 5 && required < 0; ++id) {
        if (state.IsBound(id)) continue;
        const float straight = glm::dot(glm::normalize(ball - phone.At(id)), glm::normalize(goal - ball));
        if (straight > straightest) straightest = straight, best = id;
    }
    if (best < 0) return void(phone.Runner().PassTurn());
    // If the power freezes the match, the shot is left to a later call, when the freeze is over.
    if (random.Value() < usePower && phone.Runner().Powers().Use(best) && state.Frozen()) return;
    phone.Shoot(best, ball - phone.At(best) + Vec2(0, random.Range(-0.2f, 0.2f)), random.Range(0.4f, 1.0f));
}

bool MatchOnPhones::PlayToTheEnd(double seconds) {
    // Counts the steps in a row in which the phones were in sync. The pitches are compared at 3
    // and the next shot comes after that, so it can't disturb the comparison.
    int quiet = 0;
    for (const double until = transport->now + seconds; transport->now < until;) {
        Step();
        // A restart destroys the phone, so it waits until no step is running.
        for (int slot : {0, 1})
            if (mustRestart[size_t(slot)]) Restart(slot), mustRestart[size_t(slot)] = false;
        quiet = AreInSync() ? quiet + 1 : 0;
        if (quiet == 3) ExpectSamePitch();
        // In a hurry, shots come at random times whether or not the phones agree. Otherwise they
        // wait for quiet, except while a phone is cut off: the phones can't be in sync then, and
        // the other one must be able to go on.
        if (hurry ? transport->now >= nextShotAt : quiet > 3 || !transport->Connected(0) || !transport->Connected(1)) {
            for (int slot : {0, 1}) PlayTurn(slot);
            nextShotAt = transport->now + random.Range(0.1f, 1.5f);
        }
        if (Of(0).State().phase == MatchPhase::Finished && Of(1).State().phase == MatchPhase::Finished) return true;
    }
    return false;
}

}  // namespace Vorlane
