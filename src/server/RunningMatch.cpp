#include "server/RunningMatch.h"

#include <algorithm>

#include "server/MatchSeats.h"

namespace Vorlane {
namespace {

constexpr double EndIsTold = 120;  // seconds for which a late phone can still get the end
constexpr double SaveAgain = 5;    // seconds between attempts to save

}  // namespace

RunningMatch::RunningMatch(MatchSetup given, LiveChannels& live, Chance& chance, double now)
    : setup(std::move(given)), live(live), chance(chance), lobby(setup.kind, setup.expected, now) {}

RunningMatch::Guest* RunningMatch::Find(const std::string& account) {
    const auto found = std::ranges::find(guests, account, &Guest::account);
    return found == guests.end() ? nullptr : &*found;
}

bool RunningMatch::Expects(const std::string& account) const {
    return std::ranges::find(setup.expected, account) != setup.expected.end();
}

void RunningMatch::Tell(const Guest& guest, OnlineOp op, const std::string& body) {
    if (guest.channel) live.Answer(guest.channel, ToJson(LiveMatchMessage{.match = setup.id, .op = op, .body = body}));
}

// ---- Coming and going

/// Must be sent before any message of the match.
void RunningMatch::Welcome(const LiveRequest& request, int channel) {
    live.Answer(channel, ToJson(LiveAnswer{.re = request.id, .ok = true, .match = setup.id}));
}

bool RunningMatch::Rejoin(const std::string& account, const LiveJoin& request, int channel, double now) {
    std::lock_guard lock(gate);
    return SitAgain(account, request, channel, now);
}

bool RunningMatch::SitAgain(const std::string& account, const LiveJoin& request, int channel, double now) {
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
        lobby.Join(account, now);
    return true;
}

void RunningMatch::Join(const std::string& account, const LiveJoin& request, int channel, MatchSeat seat, double now) {
    std::lock_guard lock(gate);
    if (SitAgain(account, request, channel, now)) return;  // it asked twice
    if (referee || over) {
        live.Answer(channel, ToJson(LiveAnswer{.re = request.id, .error = "match_gone"}));
        return;
    }
    Welcome(request, channel);
    guests.push_back({account, live.SessionOf(channel), channel, std::move(seat)});
    lobby.Join(account, now);
    Gather(now);
}

void RunningMatch::Leave(const std::string& account, double now) {
    std::lock_guard lock(gate);
    Guest* guest = Find(account);
    if (referee && guest) return referee->Leave(SlotOf(*guest));
    if (referee) return;
    lobby.Leave(account, now);
    std::erase_if(guests, [&](const Guest& one) { return one.account == account; });
    Gather(now);
}

void RunningMatch::TakeBack(double now) {
    std::lock_guard lock(gate);
    if (!referee && guests.empty()) lobby.Leave(setup.expected.front(), now);
}

void RunningMatch::Decline(double now) {
    std::lock_guard lock(gate);
    lobby.Decline(now);
}

void RunningMatch::Hear(const std::string& account, int channel, OnlineOp op, const std::string& body) {
    std::lock_guard lock(gate);
    const Guest* guest = Find(account);
    if (referee && guest && guest->channel == channel) referee->Hear(SlotOf(*guest), op, body);
}

// ---- Time

std::optional<MatchRecord> RunningMatch::Beat(double now) {
    std::lock_guard lock(gate);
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
    if (!referee->Verdict() || (saving && now - *saving < SaveAgain)) return {};
    saving = now;
    MatchRecord record{.id = setup.id,
                       .terms = referee->Terms(),
                       .verdict = *referee->Verdict(),
                       .lineups = referee->CheckedLineups()};
    for (const Guest& guest : guests) record.accounts[size_t(SlotOf(guest))] = guest.account;
    return record;
}

void RunningMatch::WatchLines(double now) {
    for (Guest& guest : guests) {
        if (!guest.channel || live.IsOpen(guest.channel)) continue;
        guest.channel = 0;
        if (referee)
            referee->Lose(SlotOf(guest));
        else
            lobby.Lose(guest.account, now);
    }
}

void RunningMatch::Gather(double now) {
    if (referee || over) return;
    switch (lobby.Look(now)) {
        case Lobby::State::Waiting: return;
        case Lobby::State::Off: return SendHome(now);
        case Lobby::State::NeedsComputer:
            std::erase_if(guests, [&](const Guest& guest) { return !lobby.IsHere(guest.account); });
            return Begin(now);
        case Lobby::State::Complete: return Begin(now);
    }
}

void RunningMatch::Begin(double now) {
    MatchTerms terms{
        .mode = setup.mode, .config = setup.config, .tournament = setup.tournament, .campaign = setup.campaign};
    const bool alone = guests.size() < 2;
    if (!alone && chance.Below(2)) std::swap(guests[0], guests[1]);
    for (const Guest& guest : guests) terms.seats[size_t(SlotOf(guest))] = guest.seat;
    if (alone) terms.seats[1] = setup.computer ? *setup.computer : MatchSeats::Bot(chance, guests[0].seat.player);
    referee =
        std::make_unique<Referee>(std::move(terms), now, Phones{[this](int slot, OnlineOp op, const std::string& body) {
                                      if (size_t(slot) < guests.size()) Tell(guests[size_t(slot)], op, body);
                                  }});
}

/// Ends the match because the opponent is missing.
void RunningMatch::SendHome(double now) {
    if (!over) over = now;
    const OnlineEndMessage end{.scores = {0, 0}, .reason = "cancelled", .cancel_reason = "opponent_missing"};
    for (const Guest& guest : guests) Tell(guest, OnlineOp::End, ToJson(end));
}

void RunningMatch::Publish(std::array<OnlineEndMessage, 2> ends) {
    std::lock_guard lock(gate);
    if (referee && !referee->Published()) referee->Publish(std::move(ends));
}

// ---- Queries

bool RunningMatch::Plays(const std::string& account) const {
    std::lock_guard lock(gate);
    const Guest* guest = Find(account);
    if (!guest || over) return false;
    return !referee || referee->Holds(SlotOf(*guest));
}

bool RunningMatch::PlaysElsewhere(const std::string& account, int channel) const {
    if (!Plays(account)) return false;
    std::lock_guard lock(gate);
    const Guest* guest = Find(account);
    return guest && guest->session != live.SessionOf(channel);
}

bool RunningMatch::Holds(const std::string& account) const {
    std::lock_guard lock(gate);
    return Find(account) && !over && !(referee && referee->Published());
}

bool RunningMatch::Awaits(const std::string& account) const {
    std::lock_guard lock(gate);
    return !referee && !over && Expects(account) && !Find(account);
}

bool RunningMatch::IsChallenge(const std::string& host, const std::string& guest) const {
    if (lobby.Which() != Lobby::Kind::Challenge || lobby.Host() != host || !Awaits(guest)) return false;
    std::lock_guard lock(gate);
    return !lobby.IsDeclined();
}

bool RunningMatch::WasCancelled() const {
    std::lock_guard lock(gate);
    return over && !saving;
}

bool RunningMatch::WasWithdrawn() const {
    std::lock_guard lock(gate);
    return over && !referee && lobby.WasWithdrawn(*over);
}

bool RunningMatch::IsForgotten(double now) const {
    std::lock_guard lock(gate);
    return over && now - *over >= (referee ? EndIsTold : 0);
}

}  // namespace Vorlane
