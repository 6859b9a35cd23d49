/*
 * Runs one match from the first arrival to the last message. Guests collect until Gather finds
 * them complete, gives up or calls for a computer; Begin then hands over to a Referee, whose
 * messages go out through Tell. Beat drives time: it notices lost channels and, once there is a
 * verdict, returns the record to save, until Publish brings the end messages back. The private
 * methods take no lock and rely on the public ones to hold gate.
 */
#include "server/MatchTable.h"

#include <algorithm>

#include "server/MatchSeats.h"

namespace Vorlane {
namespace {

constexpr double EndIsTold = 120;  // seconds for which a late phone can still get the end
constexpr double SaveAgain = 5;    // seconds between attempts to save

}  // namespace

MatchTable::MatchTable(MatchSetup given, LiveChannels& live, Chance& chance, double now)
    : setup(std::move(given)), live(live), chance(chance), gathering(setup.kind, setup.expected, now) {}

MatchTable::Guest* MatchTable::Find(const std::string& account) {
    const auto found = std::ranges::find(guests, account, &Guest::account);
    return found == guests.end() ? nullptr : &*found;
}

bool MatchTable::Expects(const std::string& account) const {
    return std::ranges::find(setup.expected, account) != setup.expected.end();
}

void MatchTable::Tell(const Guest& guest, OnlineOp op, const std::string& body) {
    if (guest.channel) live.Answer(guest.channel, ToJson(LiveMatchMessage{.match = setup.id, .op = op, .body = body}));
}

// ---- Coming and going

/// Must be sent before any message of the match.
void MatchTable::Welcome(const LiveRequest& request, int channel) {
    live.Answer(channel, ToJson(LiveAnswer{.re = request.id, .ok = true, .match = setup.id}));
}

bool MatchTable::Rejoin(const std::string& account, const LiveJoin& request, int channel, double now) {
    std::lock_guard lock(gate);
    return SitAgain(account, request, channel, now);
}

// Separate from Rejoin because Join calls it with gate already locked, and one thread can't lock a
// std::mutex twice. The new channel replaces the old one and is welcomed before the referee or
// SendHome can send anything to it.
bool MatchTable::SitAgain(const std::string& account, const LiveJoin& request, int channel, double now) {
    Guest* guest = Find(account);
    if (!guest) return false;
    guest->channel = channel;
    guest->session = live.SessionOf(channel);
    Welcome(request, channel);
    if (referee)
        referee->Return(SlotOf(*guest), request.fresh);
    else if (over)
        SendHome(now);
    else
        gathering.Join(account, now);
    return true;
}

void MatchTable::Join(const std::string& account, const LiveJoin& request, int channel, MatchSeat seat, double now) {
    std::lock_guard lock(gate);
    if (SitAgain(account, request, channel, now)) return;  // it asked twice
    if (referee || over) {
        live.Answer(channel, ToJson(LiveAnswer{.re = request.id, .error = "match_gone"}));
        return;
    }
    Welcome(request, channel);
    guests.push_back({account, live.SessionOf(channel), channel, std::move(seat)});
    gathering.Join(account, now);
    Gather(now);
}

void MatchTable::Leave(const std::string& account, double now) {
    std::lock_guard lock(gate);
    Guest* guest = Find(account);
    // In a running match the guest stays in the list, as its index is its slot. Before the start
    // it can be erased.
    if (referee && guest) return referee->Leave(SlotOf(*guest));
    if (referee) return;
    gathering.Leave(account, now);
    std::erase_if(guests, [&](const Guest& one) { return one.account == account; });
    Gather(now);
}

void MatchTable::TakeBack(double now) {
    std::lock_guard lock(gate);
    if (!referee && guests.empty()) gathering.Leave(setup.expected.front(), now);
}

void MatchTable::Decline(double now) {
    std::lock_guard lock(gate);
    gathering.Decline(now);
}

void MatchTable::Hear(const std::string& account, int channel, OnlineOp op, const std::string& body) {
    std::lock_guard lock(gate);
    const Guest* guest = Find(account);
    // Ignores a phone whose place another channel has taken.
    if (referee && guest && guest->channel == channel) referee->Hear(SlotOf(*guest), op, body);
}

// ---- Time

std::optional<MatchRecord> MatchTable::Beat(double now) {
    std::lock_guard lock(gate);
    // Comes first, so that the referee or the gathering knows of lost channels before it looks at
    // the time.
    WatchLines(now);
    if (!referee) {
        if (!over) Gather(now);
        return {};
    }
    referee->Tick(now);
    if (referee->Published()) {
        if (!over) over = now;
        return {};
    }
    // Until the result is published, the record is handed out again after 5 seconds: first at 100,
    // not at 103, again at 105. MatchResults::Save answers a repeat with the stored ends.
    if (!referee->Verdict() || (saving && now - *saving < SaveAgain)) return {};
    saving = now;
    MatchRecord record{.id = setup.id,
                       .terms = referee->Terms(),
                       .verdict = *referee->Verdict(),
                       .lineups = referee->CheckedLineups()};
    for (const Guest& guest : guests) record.accounts[size_t(SlotOf(guest))] = guest.account;
    return record;
}

void MatchTable::WatchLines(double now) {
    for (Guest& guest : guests) {
        if (!guest.channel || live.IsOpen(guest.channel)) continue;
        // With 0 here, a loss is reported once and not at each beat.
        guest.channel = 0;
        if (referee)
            referee->Lose(SlotOf(guest));
        else
            gathering.Lose(guest.account, now);
    }
}

void MatchTable::Gather(double now) {
    if (referee || over) return;
    switch (gathering.Look(now)) {
        case Gathering::State::Waiting: return;
        case Gathering::State::Off: return SendHome(now);
        case Gathering::State::NeedsComputer:
            // Begin takes the number of guests as the number of persons, so those who aren't here
            // must go first.
            std::erase_if(guests, [&](const Guest& guest) { return !gathering.IsHere(guest.account); });
            return Begin(now);
        case Gathering::State::Complete: return Begin(now);
    }
}

void MatchTable::Begin(double now) {
    MatchTerms terms{
        .mode = setup.mode, .config = setup.config, .tournament = setup.tournament, .campaign = setup.campaign};
    const bool alone = guests.size() < 2;
    // Two persons get their slots by lot. This has to happen before the seats are filled, since a
    // guest's index is its slot from then on. A single person stays at 0, and the computer gets 1.
    if (!alone && chance.Below(2)) std::swap(guests[0], guests[1]);
    for (const Guest& guest : guests) terms.seats[size_t(SlotOf(guest))] = guest.seat;
    if (alone) terms.seats[1] = setup.computer ? *setup.computer : MatchSeats::Bot(chance, guests[0].seat.player);
    referee =
        std::make_unique<Referee>(std::move(terms), now, Phones{[this](int slot, OnlineOp op, const std::string& body) {
                                      // The computer's slot has no guest, so its messages end
                                      // here. Tell can do without a lock, as the referee is called
                                      // from methods that hold gate.
                                      if (size_t(slot) < guests.size()) Tell(guests[size_t(slot)], op, body);
                                  }});
}

/// Ends the match because the opponent is missing.
void MatchTable::SendHome(double now) {
    if (!over) over = now;
    const OnlineEndMessage end{.scores = {0, 0}, .reason = "cancelled", .cancel_reason = "opponent_missing"};
    for (const Guest& guest : guests) Tell(guest, OnlineOp::End, ToJson(end));
}

void MatchTable::Publish(std::array<OnlineEndMessage, 2> ends) {
    std::lock_guard lock(gate);
    // Saving can be repeated, so a second answer may arrive; it is dropped.
    if (referee && !referee->Published()) referee->Publish(std::move(ends));
}

// ---- Queries

bool MatchTable::Plays(const std::string& account) const {
    std::lock_guard lock(gate);
    const Guest* guest = Find(account);
    if (!guest || over) return false;
    return !referee || referee->Holds(SlotOf(*guest));
}

bool MatchTable::PlaysElsewhere(const std::string& account, int channel) const {
    // Plays locks gate itself, so it must return before the lock below. The guest may leave in
    // between, hence the second Find.
    if (!Plays(account)) return false;
    std::lock_guard lock(gate);
    const Guest* guest = Find(account);
    return guest && guest->session != live.SessionOf(channel);
}

bool MatchTable::Holds(const std::string& account) const {
    std::lock_guard lock(gate);
    // Doesn't ask the referee whether it still holds the slot, so someone who left a running match
    // counts until the end is published.
    return Find(account) && !over && !(referee && referee->Published());
}

bool MatchTable::Awaits(const std::string& account) const {
    std::lock_guard lock(gate);
    return !referee && !over && Expects(account) && !Find(account);
}

bool MatchTable::IsChallenge(const std::string& host, const std::string& guest) const {
    if (gathering.Which() != Gathering::Kind::Challenge || gathering.Host() != host || !Awaits(guest)) return false;
    std::lock_guard lock(gate);
    return !gathering.IsDeclined();
}

bool MatchTable::WasCancelled() const {
    std::lock_guard lock(gate);
    // Beat sets saving only when there is a verdict, so over without it means that the guests were
    // sent home.
    return over && !saving;
}

bool MatchTable::WasWithdrawn() const {
    std::lock_guard lock(gate);
    return over && !referee && gathering.WasWithdrawn(*over);
}

bool MatchTable::IsForgotten(double now) const {
    std::lock_guard lock(gate);
    // A match that had a referee stays for EndIsTold: over at 1000, it is forgotten from 1120. One
    // cancelled before it began goes at once.
    return over && now - *over >= (referee ? EndIsTold : 0);
}

}  // namespace Vorlane
