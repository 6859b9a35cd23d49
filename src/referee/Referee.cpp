#include "referee/Referee.h"

#include <algorithm>

#include "cards/EmoteItems.h"
#include "match/FinalPossessions.h"
#include "match/Pieces.h"
#include "referee/Lineups.h"

namespace Vorlane {
namespace {

constexpr double Beat = 0.05;  // seconds
constexpr double LongestLoading = 40, LineupsWithin = 2, SlowSaving = 0.3;
constexpr float CurtainOpens = 3;    // seconds; a shorter wait would cut the countdown short
constexpr double LongestLeap = 600;  // seconds; no match lasts longer, so a larger jump of the clock is cut
constexpr int MostRefusals = 10;
constexpr size_t MostWaiting = 128;  // queued reports per phone: more than a stalled connection delivers at once

}  // namespace

OnlineEndMessage MatchVerdict::Told() const {
    return {.scores = {scores[0], scores[1]},
            .scorers = scorers,
            .shots = {shots[0], shots[1]},
            .turns = turns,
            .winner = winner,
            .reason = reason,
            .forfeit_slot = forfeitSlot};
}

OnlineStartMessage MatchTerms::StartFor(int slot) const {
    OnlineStartMessage start{.slot = slot, .config = config, .mode = mode, .tournament = tournament};
    if (campaign) start.adventure = campaign->stage;
    for (int side : {0, 1}) {
        start.players.push_back(seats[size_t(side)].player);
        start.players.back().slot = side;
    }
    return start;
}

Referee::Referee(MatchTerms given, double now, Phones way)
    : terms(std::move(given)),
      phones{[this, send = std::move(way.send)](int slot, OnlineOp op, const std::string& body) {
          if (IsPerson(slot) && lines[size_t(slot)].open) send(slot, op, body);
      }},
      turns(
          terms.config, terms.AgainstComputer(),
          [this](int pion) {
              const auto& lineup = lineups[size_t(Match::Pieces::SlotOf(pion))];
              return lineup ? Lineups::PowerOf(*lineup, pion) : Match::PowerId::None;
          },
          phones),
      now(now),
      since(now) {
    for (int slot : {0, 1}) {
        lines[size_t(slot)].heard = now;
        Start(slot);
    }
}

// ---- Up to the first turn

void Referee::Start(int slot) {
    phones.Tell(slot, OnlineOp::Start, terms.StartFor(slot));
}

void Referee::GetReady(int slot) {
    lines[size_t(slot)].ready = true;
    const bool all =
        std::ranges::all_of(std::array{0, 1}, [&](int side) { return lines[size_t(side)].ready || !IsPerson(side); });
    if (stage != Stage::Loading || !all) return;
    stage = Stage::Lineups;
    since = now;
    phones.TellBoth(OnlineOp::Kickoff);
}

void Referee::TakeLineup(int slot, const std::string& body) {
    const auto announced = FromJson<LineupMessage>(body);
    if (stage > Stage::Lineups || !announced || announced->slot != slot) return;
    lineups[size_t(slot)] = Lineups::Check(terms.seats[size_t(slot)], slot, terms.config, *announced);
}

/// The computer's squad is made by the phone that plays it.
void Referee::BeginTurns() {
    for (int slot : {0, 1}) {
        auto& lineup = lineups[size_t(slot)];
        if (!IsPerson(slot)) continue;
        if (!lineup) lineup = Lineups::Saved(terms.seats[size_t(slot)], slot, terms.config);
        phones.TellBoth(OnlineOp::LineupRelay, *lineup);
    }
    stage = Stage::Playing;
    for (Line& line : lines) line.heard = now;
    turns.Begin(CurtainOpens);
}

// ---- Time

void Referee::Tick(double time) {
    if (time - now > LongestLeap) now = time - LongestLeap;
    while (time - now >= Beat && stage != Stage::Over) Step(now + Beat);
}

void Referee::Step(double time) {
    now = time;
    switch (stage) {
        case Stage::Loading:
            if (now - since >= LongestLoading) Cancel("opponent_missing");
            break;
        case Stage::Lineups: {
            const bool all = std::ranges::all_of(std::array{0, 1},
                                                 [&](int slot) { return lineups[size_t(slot)] || !IsPerson(slot); });
            if (all || now - since >= LineupsWithin) BeginTurns();
            break;
        }
        case Stage::Playing:
            turns.Tick(float(Beat));
            if (turns.Over()) Conclude(terms.config.end_condition, -1);
            for (int slot : {0, 1}) HearWaiting(slot);
            break;
        case Stage::Settling:
            if (!settlingTold && now - since >= SlowSaving) TellSettling();
            break;
        default: break;
    }
    if (stage < Stage::Settling) WatchLines();
}

// ---- Messages from phones

void Referee::Hear(int slot, OnlineOp op, const std::string& body) {
    if (!IsPerson(slot)) return;
    Line& line = lines[size_t(slot)];
    line.heard = now;
    if (line.away && line.open) ComeBack(slot);
    if (op == OnlineOp::Ping) {
        if (const auto ping = FromJson<PingMessage>(body)) phones.Tell(slot, OnlineOp::Pong, *ping);
        return;
    }
    if (stage >= Stage::Settling) return;
    switch (op) {
        case OnlineOp::Ready: return GetReady(slot);
        case OnlineOp::Lineup: return TakeLineup(slot, body);
        case OnlineOp::Emote: return ShowEmote(slot, body);
        case OnlineOp::Forfeit: return Leave(slot);
        case OnlineOp::LoadingFailed:
            if (stage == Stage::Loading) Cancel("loading_failed");
            return;
        default:
            if (stage == Stage::Playing) TakeReport(slot, {op, body});
    }
}

/// Reports keep their order: the shot after a pass must not overtake the pass.
void Referee::TakeReport(int slot, Report report) {
    auto& waiting = lines[size_t(slot)].waiting;
    if (waiting.size() < MostWaiting) waiting.push_back(std::move(report));
    if (waiting.size() == 1) HearWaiting(slot);
}

void Referee::HearWaiting(int slot) {
    auto& waiting = lines[size_t(slot)].waiting;
    while (stage == Stage::Playing && !waiting.empty()) {
        const Turns::Verdict heard = turns.Hear(slot, waiting.front().op, waiting.front().body);
        if (heard == Turns::Verdict::Early) return;
        waiting.pop_front();
        Judge(slot, heard);
    }
}

/// After a refused report, sends the phone the real state. A phone with too many refusals loses the match.
void Referee::Judge(int slot, Turns::Verdict heard) {
    if (turns.Over()) return Conclude(terms.config.end_condition, -1);
    if (heard != Turns::Verdict::Refused && heard != Turns::Verdict::Missed) return;
    if (heard == Turns::Verdict::Refused && ++lines[size_t(slot)].refusals >= MostRefusals) return Forfeit(slot);
    phones.Tell(slot, OnlineOp::Sync, turns.Describe(slot));
}

void Referee::ShowEmote(int slot, const std::string& body) {
    const auto emote = FromJson<OnlineEmoteMessage>(body);
    const auto& packs = terms.seats[size_t(slot)].player.emote_packs;
    constexpr size_t LongestName = 32;
    if (!emote || emote->slot != slot || !packs || emote->emote_id.size() > LongestName) return;
    const std::string pack = EmoteItems::PackOf(emote->emote_id);
    if (std::ranges::find(*packs, pack) == packs->end() || !emotes.TrySend(slot, emote->emote_id, now)) return;
    phones.Tell(1 - slot, OnlineOp::EmoteRelay, *emote);
}

// ---- The end

void Referee::Leave(int slot) {
    if (stage == Stage::Loading)
        Cancel("opponent_left");
    else if (stage < Stage::Settling)
        Forfeit(slot);
}

void Referee::Forfeit(int slot) {
    Conclude("forfeit", slot);
}

/// Nothing has to be saved, so the end is sent at once.
void Referee::Cancel(const std::string& why) {
    verdict = MatchVerdict{.reason = "cancelled"};
    OnlineEndMessage end{.scores = {0, 0}, .reason = "cancelled", .cancel_reason = why};
    Publish({end, end});
}

void Referee::Conclude(const std::string& reason, int forfeitSlot) {
    if (stage >= Stage::Settling) return;
    MatchVerdict result{.reason = reason,
                        .scores = turns.Scores(),
                        .forfeitSlot = forfeitSlot,
                        .scorers = turns.Scorers(),
                        .shots = turns.ShotsTaken(),
                        .turns = turns.Played()};
    result.scores = Match::ForfeitScore::Apply(result.scores[0], result.scores[1], forfeitSlot);
    if (result.scores[0] != result.scores[1]) result.winner = result.scores[0] > result.scores[1] ? 0 : 1;
    for (int slot : {0, 1}) result.sides[size_t(slot)] = Record(slot);
    verdict = std::move(result);
    stage = Stage::Settling;
    since = now;
}

MatchVerdict::Side Referee::Record(int slot) const {
    MatchVerdict::Side side{.goals = turns.Scores()[size_t(slot)]};
    if (!lineups[size_t(slot)]) return side;
    const std::vector<Match::GoalTally> scorers = turns.Scorers();
    for (const LineupCard& card : lineups[size_t(slot)]->lineup) {
        side.cards.push_back(card.card);
        const auto tally = std::ranges::find(scorers, card.pion, &Match::GoalTally::pionId);
        if (tally != scorers.end() && tally->goals > 0) side.goalsOf[card.card] = tally->goals;
    }
    return side;
}

std::vector<LineupMessage> Referee::CheckedLineups() const {
    std::vector<LineupMessage> known;
    for (const auto& lineup : lineups)
        if (lineup) known.push_back(*lineup);
    return known;
}

void Referee::TellSettling() {
    settlingTold = true;
    phones.TellBoth(OnlineOp::Settling);
}

void Referee::Publish(std::array<OnlineEndMessage, 2> messages) {
    ends = std::move(messages);
    stage = Stage::Over;
    for (int slot : {0, 1}) phones.Tell(slot, OnlineOp::End, ends[size_t(slot)]);
}

}  // namespace Vorlane
