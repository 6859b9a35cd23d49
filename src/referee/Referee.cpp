/*
 * Runs a match as a chain of stages, driven by two inputs: Receive for messages and Tick for time.
 * What phones report during play passes through one queue per phone to turns, which judges it and
 * keeps the score, while this code decides when the match ends. EndMatch only records the result;
 * the owner has to read it, save it and call Publish. Cancel skips that wait and publishes by
 * itself.
 */
#include "referee/Referee.h"

#include <algorithm>

#include "cards/EmoteItems.h"
#include "match/FinalPossessions.h"
#include "match/Pieces.h"
#include "referee/Lineups.h"

namespace Vorlane {
namespace {

// The match advances in fixed steps. A Tick 0.12 seconds after the last step makes two of them and
// leaves 0.02 for the next call.
constexpr double StepSeconds = 0.05;
constexpr double LineupTimeout = 2;  // seconds; then a side plays with its saved squad
constexpr double PatientWait = 10;   // seconds; then it's no fault to leave an opponent that still loads
constexpr double SlowSaving = 0.3;   // seconds; then the players are told that the result is being saved
constexpr int MostRefusals = 10;
constexpr size_t MostQueued = 128;  // queued reports per phone: more than a stalled connection delivers at once

}  // namespace

OnlineEndMessage FinalResult::EndMessage() const {
    return {.scores = {scores[0], scores[1]},
            .scorers = scorers,
            .shots = {shots[0], shots[1]},
            .turns = turns,
            .winner = winner,
            .reason = reason,
            .forfeit_slot = forfeitSlot};
}

bool FinalResult::GivenUpEarly() const {
    constexpr int FirstSeriousTurn = 4;
    if (forfeitSlot < 0) return false;
    const bool wasLosing = sides[size_t(1 - forfeitSlot)].goals > sides[size_t(forfeitSlot)].goals;
    // Shots plus one limits the turn count: 6 turns with one shot each give 3, which is early,
    // while 6 turns with three shots give 4, which isn't.
    return !wasLosing && std::min(turns, shots[0] + shots[1] + 1) < FirstSeriousTurn;
}

Referee::Referee(MatchTerms matchTerms, double now, Phones bothPhones)
    : terms(std::move(matchTerms)),
      phones{[this, send = std::move(bothPhones.send)](int slot, OnlineOp op, const std::string& body) {
          // Checked here for every message, so the other methods can send to both slots without
          // asking who plays there or who is connected.
          if (IsPerson(slot) && connections[size_t(slot)].open) send(slot, op, body);
      }},
      turns(
          terms.config, terms.AgainstComputer(),
          [this](int pion) {
              // Looked up on each call, because the lineups arrive after turns is built. The
              // computer's is never stored, so its pieces get None.
              const auto& lineup = lineups[size_t(Match::Pieces::SlotOf(pion))];
              return lineup ? Lineups::PowerOf(*lineup, pion) : Match::PowerId::None;
          },
          phones),
      now(now),
      stageBegan(now) {
    for (int slot : {0, 1}) {
        connections[size_t(slot)].lastMessage = now;
        SendStart(slot);
    }
}

// ---- Up to the first turn

void Referee::SendStart(int slot) {
    phones.Send(slot, OnlineOp::Start, terms.StartFor(slot));
}

void Referee::HandleReady(int slot) {
    connections[size_t(slot)].ready = true;
    const bool allReady = std::ranges::all_of(
        std::array{0, 1}, [&](int side) { return connections[size_t(side)].ready || !IsPerson(side); });
    if (stage != Stage::Loading || !allReady) return;
    stage = Stage::Lineups;
    stageBegan = now;
    phones.SendToBoth(OnlineOp::Kickoff);
}

void Referee::HandleLineup(int slot, const std::string& body) {
    const auto announced = FromJson<LineupMessage>(body);
    // A lineup may come while the other phone still loads, and a newer one replaces it until the
    // turns begin.
    if (stage > Stage::Lineups || !announced || announced->slot != slot) return;
    lineups[size_t(slot)] = Lineups::Check(terms.seats[size_t(slot)], slot, terms.config, *announced);
}

/// The computer's squad is made by the phone that plays it.
void Referee::BeginTurns() {
    for (int slot : {0, 1}) {
        auto& lineup = lineups[size_t(slot)];
        if (!IsPerson(slot)) continue;
        if (!lineup) lineup = Lineups::Check(terms.seats[size_t(slot)], slot, terms.config, {});
        // The phone gets its own lineup too, since the check may have replaced cards that it
        // announced.
        phones.SendToBoth(OnlineOp::LineupRelay, *lineup);
    }
    stage = Stage::Playing;
    for (Connection& connection : connections) connection.lastMessage = now;
    turns.Begin(MatchTimes::FirstTurn);
}

// ---- Time

void Referee::Tick(double time) {
    while (time - now >= StepSeconds && stage != Stage::Over) Step(now + StepSeconds);
}

void Referee::Step(double time) {
    now = time;
    if (StandsStill()) {
        // Moving the start along with now freezes the stage's wait: 5 seconds at a standstill use
        // up nothing of LineupTimeout. The turn's clock stops too, because the switch below is
        // skipped.
        stageBegan += StepSeconds;
        return CheckConnections();
    }
    switch (stage) {
        case Stage::Loading:
            if (now - stageBegan >= MatchTimes::Loading) Cancel("opponent_missing", SlotNotReady());
            break;
        case Stage::Lineups: {
            const bool allKnown = std::ranges::all_of(
                std::array{0, 1}, [&](int slot) { return lineups[size_t(slot)] || !IsPerson(slot); });
            if (allKnown || now - stageBegan >= LineupTimeout) BeginTurns();
            break;
        }
        case Stage::Playing:
            turns.Tick(float(StepSeconds));
            if (turns.Over()) EndMatch(terms.config.end_condition, -1);
            // A report that came too early may fit now that the clocks have moved. If the match
            // has just ended, this does nothing.
            for (int slot : {0, 1}) HandleQueuedReports(slot);
            break;
        case Stage::Settling:
            if (settlingSent || now - stageBegan < SlowSaving) break;
            settlingSent = true;
            phones.SendToBoth(OnlineOp::Settling);
            break;
        default: break;
    }
    if (stage < Stage::Settling) CheckConnections();
}

// ---- Messages from phones

void Referee::Receive(int slot, OnlineOp op, const std::string& body) {
    if (!IsPerson(slot)) return;
    Connection& connection = connections[size_t(slot)];
    connection.lastMessage = now;
    if (connection.away && connection.open) MarkBack(slot);
    // Pings are answered in every stage, even while the result is being saved, so they come before
    // the check that drops everything else.
    if (op == OnlineOp::Ping) {
        if (const auto ping = FromJson<PingMessage>(body)) AnswerPing(slot, *ping);
        return;
    }
    if (stage >= Stage::Settling) return;
    switch (op) {
        case OnlineOp::Ready: return HandleReady(slot);
        case OnlineOp::Lineup: return HandleLineup(slot, body);
        case OnlineOp::Emote: return RelayEmote(slot, body);
        case OnlineOp::Forfeit: return Leave(slot);
        case OnlineOp::LoadingFailed:
            if (stage == Stage::Loading) Cancel("loading_failed", slot);
            return;
        default:
            if (stage == Stage::Playing) QueueReport(slot, {op, body});
    }
}

void Referee::AnswerPing(int slot, const PingMessage& ping) {
    if (ping.away && terms.AgainstComputer()) MarkAway(slot);
    PongMessage pong = turns.Clocks();
    pong.n = ping.n;
    pong.grace = std::min(float(Grace(slot)), terms.config.reconnect_grace);
    phones.Send(slot, OnlineOp::Pong, pong);
}

/// Reports keep their order: the shot after a pass must not overtake the pass.
void Referee::QueueReport(int slot, Report report) {
    auto& queue = connections[size_t(slot)].queue;
    // When the queue is full, the new report is dropped and the older ones stay.
    if (queue.size() < MostQueued) queue.push_back(std::move(report));
    // Only a report that is alone is tried at once. Otherwise the one at the front is still too
    // early, and Step tries it again.
    if (queue.size() == 1) HandleQueuedReports(slot);
}

void Referee::HandleQueuedReports(int slot) {
    auto& queue = connections[size_t(slot)].queue;
    while (stage == Stage::Playing && !queue.empty()) {
        const ReportStatus status = turns.Handle(slot, queue.front().op, queue.front().body);
        // The report stays at the front and holds back all later ones.
        if (status == ReportStatus::TooEarly) return;
        queue.pop_front();
        AnswerReport(slot, status);
    }
}

/// After a refused report, sends the phone the real state. A phone with too many refusals loses the match.
void Referee::AnswerReport(int slot, ReportStatus status) {
    // Comes first, because the report just handled may have ended the match, and then its status
    // no longer matters.
    if (turns.Over()) return EndMatch(terms.config.end_condition, -1);
    if (status != ReportStatus::Refused && status != ReportStatus::TooLate) return;
    // A late report isn't counted. Nine refusals each bring a Sync, and the tenth forfeits.
    if (status == ReportStatus::Refused && ++connections[size_t(slot)].refusals >= MostRefusals) return Forfeit(slot);
    phones.Send(slot, OnlineOp::Sync, turns.BuildSync(slot));
}

void Referee::RelayEmote(int slot, const std::string& body) {
    const auto emote = FromJson<OnlineEmoteMessage>(body);
    const auto& packs = terms.seats[size_t(slot)].player.emote_packs;
    constexpr size_t LongestName = 32;
    if (!emote || emote->slot != slot || !packs || emote->emote_id.size() > LongestName) return;
    const std::string pack = EmoteItems::PackOf(emote->emote_id);
    if (std::ranges::find(*packs, pack) == packs->end() || !emotes.TrySend(slot, emote->emote_id, now)) return;
    phones.Send(1 - slot, OnlineOp::EmoteRelay, *emote);
}

// ---- The end

void Referee::Leave(int slot) {
    if (stage == Stage::Loading) {
        // If slot 0 is ready and leaves while slot 1 still loads, the match is cancelled for slot
        // 1 after 12 seconds, but for slot 0 after 4.
        const bool waitedLong = SlotNotReady() == 1 - slot && now - stageBegan >= PatientWait;
        Cancel("opponent_left", waitedLong ? 1 - slot : slot);
    } else if (stage < Stage::Settling) {
        Forfeit(slot);
    }
}

void Referee::Forfeit(int slot) {
    EndMatch("forfeit", slot);
}

/// The only side whose phone still loads; below 0 when both do.
int Referee::SlotNotReady() const {
    if (connections[0].ready == connections[1].ready) return -1;
    return connections[0].ready ? 1 : 0;
}

/// Nothing has to be saved, so the end is sent at once.
void Referee::Cancel(const std::string& why, int missingSlot) {
    result = FinalResult{.reason = "cancelled", .forfeitSlot = missingSlot};
    OnlineEndMessage end{.scores = {0, 0}, .reason = "cancelled", .cancel_reason = why};
    Publish({end, end});
}

void Referee::EndMatch(const std::string& reason, int forfeitSlot) {
    // The first end stands: a forfeit that comes while the result is being saved changes nothing.
    if (stage >= Stage::Settling) return;
    const auto [score0, score1] = turns.Scores();
    result = FinalResult{.reason = reason,
                         .scores = Match::ForfeitScore::Apply(score0, score1, forfeitSlot),
                         .forfeitSlot = forfeitSlot,
                         .scorers = turns.Scorers(),
                         .shots = turns.ShotsTaken(),
                         .turnsMissed = turns.TurnsMissed(),
                         .turns = turns.TurnsPlayed(),
                         .sides = {SideResult(0), SideResult(1)}};
    if (result->scores[0] != result->scores[1]) result->winner = result->scores[0] > result->scores[1] ? 0 : 1;
    stage = Stage::Settling;
    stageBegan = now;
}

FinalResult::Side Referee::SideResult(int slot) const {
    FinalResult::Side side{.goals = turns.Scores()[size_t(slot)]};
    // Without a lineup, goals can't be assigned to cards. That is so for the computer, and for a
    // match left before the lineup was known.
    if (!lineups[size_t(slot)]) return side;
    const std::vector<Match::GoalTally> scorers = turns.Scorers();
    for (const LineupCard& card : lineups[size_t(slot)]->lineup) {
        side.cards.push_back(card.card);
        // Tallies belong to pieces, but the result needs cards: a piece's 2 goals are stored under
        // the card that plays on it. Cards without goals get no entry.
        const auto tally = std::ranges::find(scorers, card.pion, &Match::GoalTally::pionId);
        if (tally != scorers.end() && tally->goals > 0) side.goalsOf[card.card] = tally->goals;
    }
    return side;
}

std::vector<LineupMessage> Referee::CheckedLineups() const {
    // Holds none, one or two entries, so the index doesn't tell the side.
    std::vector<LineupMessage> known;
    for (const auto& lineup : lineups)
        if (lineup) known.push_back(*lineup);
    return known;
}

void Referee::Publish(std::array<OnlineEndMessage, 2> messages) {
    // Kept as well as sent, because a phone whose channel is closed gets nothing from the loop
    // below.
    ends = std::move(messages);
    stage = Stage::Over;
    for (int slot : {0, 1}) phones.Send(slot, OnlineOp::End, ends[size_t(slot)]);
}

}  // namespace Vorlane
