/*
 * Carries phone messages about matches from the live channels to the list of searches or to a
 * table, and drives both with a beat. A search that passes its checks becomes a ticket, two paired
 * tickets become a table, and a join gives the account a seat there. Whatever needs the store goes
 * through `DoLater`, and its effect on shared state waits for `AfterCommit`. `gate` guards the
 * maps and the searches. It isn't recursive, so methods copy what they need and release it before
 * they let a table work or call another method that locks it.
 */
#include "server/MatchHall.h"

#include <algorithm>

#include "server/Challenges.h"
#include "server/ClientVersions.h"
#include "server/MatchResults.h"
#include "server/MatchSeats.h"
#include "server/Ratings.h"
#include "server/Server.h"

namespace Vorlane {

// The handlers keep `this`, so the hall must live for as long as the channels can call them.
MatchHall::MatchHall(Server& server) : server(server) {
    LiveChannels& live = server.Live();
    live.Hear("search", [this](const LiveMessage& message) { HearSearch(message); });
    live.Hear("stop_search", [this](const LiveMessage& message) { HearStop(message); });
    live.Hear("join", [this](const LiveMessage& message) { HearJoin(message); });
    live.Hear("leave", [this](const LiveMessage& message) { HearLeave(message); });
    live.Hear("send", [this](const LiveMessage& message) { HearSend(message); });
    // A closed channel ends its searches but keeps the account's seat, so that the phone can
    // rejoin its match over a new channel.
    live.HearClosed([this](const std::string&, int channel) {
        std::lock_guard lock(gate);
        searches.RemoveChannel(channel);
    });
}

void MatchHall::Refuse(int channel, int64_t request, const std::string& error) {
    server.Live().Answer(channel, ToJson(LiveAnswer{.re = request, .error = error}));
}

// ---- Searching

void MatchHall::HearSearch(const LiveMessage& message) {
    const auto search = message.Read<LiveSearch>();
    if (!search) return Refuse(message.channel, message.Number(), "bad_request");
    // With `abandons` the running match isn't even looked up, so the refusal below is skipped and
    // `Quit` leaves that match.
    const Table running = search->abandons ? nullptr : Playing(message.account);
    if (running && running->PlaysElsewhere(message.account, message.channel))
        return Refuse(message.channel, search->id, PlaysElsewhere);
    Quit(message.account);
    // Copies everything, since the work runs after `message` is gone. A refusal has no caller to
    // reach by then, so it is caught inside and sent as the answer to this request.
    server.DoLater([this, account = message.account, channel = message.channel, search = *search](Work& work) {
        try {
            Search(work, account, channel, search);
        } catch (const Refusal& refusal) {
            Refuse(channel, search.id, refusal.error);
        }
    });
}

void MatchHall::Search(Work& work, const std::string& account, int channel, const LiveSearch& search) {
    const TicketLabels& labels = search.ticket.strings;
    // Text without a leading number gives 0, which then has to pass the version check like any
    // other protocol.
    const int protocol = std::atoi(labels.match_protocol.c_str());
    if (!IsUpToDate(work.settings, labels.client_version, protocol)) throw Refusal{UpdateRequired};
    const auto query = SearchQuery::Parse(search.ticket.query);
    const std::string tournament = labels.tournament.value_or("");
    // The labels and the query state the same things twice and must agree: without a tournament
    // the mode has to be "ranked", with one it has to be "tournament". `query` is tested for null
    // before it is read.
    const bool consistent = labels.mode == (tournament.empty() ? "ranked" : "tournament");
    if (!consistent || !query || query->mode != labels.mode || query->tournament != tournament)
        throw Refusal{"bad_request"};

    Matchmaker::Ticket ticket{.id = work.chance.Hex(32),
                              .account = account,
                              .channel = channel,
                              .mode = labels.mode,
                              .config = work.settings.matches.rules,
                              .protocol = protocol,
                              .rating = Ratings::Of(work, account).rating,
                              .query = *query,
                              .since = server.SteadyClock()};
    if (!tournament.empty()) {
        const TournamentMatch match = TournamentMatches::NextToSearch(work, account, tournament);
        ticket.tournament = match.info;
        ticket.config = match.config;
    }
    // The account may have taken a seat while this work waited, hence another look. It comes
    // before the lock because `Plays` takes `gate` itself.
    work.AfterCommit([this, ticket, request = search.id] {
        if (Plays(ticket.account)) return Refuse(ticket.channel, request, "match_active");  // joined meanwhile
        {
            std::lock_guard lock(gate);
            // Checked under the lock that the close handler also needs: a channel that closed
            // earlier gets no ticket, and a handler that runs later finds the ticket and removes
            // it.
            if (!server.Live().IsOpen(ticket.channel)) return;
            searches.Add(ticket);
        }
        // Sent before the pairing below, whose `LiveFound` refers to this ticket id.
        server.Live().Answer(ticket.channel, ToJson(LiveAnswer{.re = request, .ok = true, .ticket = ticket.id}));
        PairUp();
    });
}

void MatchHall::HearStop(const LiveMessage& message) {
    const auto stop = message.Read<LiveStopSearch>();
    if (!stop) return Refuse(message.channel, message.Number(), "bad_request");
    {
        std::lock_guard lock(gate);
        searches.Remove(message.account, stop->ticket);
    }
    server.Live().Answer(message.channel, ToJson(LiveAnswer{.re = stop->id, .ok = true}));
}

void MatchHall::StopSearching(const std::string& account) {
    std::lock_guard lock(gate);
    searches.RemoveAll(account);
}

/// Replaces tickets by their match under one lock, so that `ranked_bot` always finds one or the other.
void MatchHall::PairUp() {
    std::vector<std::pair<int, LiveFound>> news;  // by channel
    {
        std::lock_guard lock(gate);
        // Also set when a new ticket caused the round, which puts off the next one from `Beat` by
        // a full second.
        paired = server.SteadyClock();
        for (const auto& [first, second] : searches.Pair()) {
            const Table table = Make({.mode = first.mode,
                                      .config = first.config,
                                      .tournament = first.tournament,
                                      .expected = {first.account, second.account}});
            const std::string& match = table->Setup().id;
            // The table is listed before either phone hears of it, so a join that follows at once
            // finds it.
            tables[match] = table;
            for (const Matchmaker::Ticket* ticket : {&first, &second})
                news.push_back({ticket->channel, {.ticket = ticket->id, .match = match}});
        }
    }
    for (const auto& [channel, found] : news) server.Live().Answer(channel, ToJson(found));
}

bool MatchHall::PairingIsDue() const {
    std::lock_guard lock(gate);
    return server.SteadyClock() - paired >= 1;
}

// ---- Joining

MatchHall::Table MatchHall::Make(MatchSetup setup) const {
    // Takes no lock, so `PairUp` may call it while holding `gate`. An id that the caller has set
    // is kept; no table goes without one, which lets an empty string mean "no match" elsewhere.
    if (setup.id.empty()) setup.id = server.Chances().Hex(32);
    return std::make_shared<MatchTable>(std::move(setup), server.Live(), server.Chances(), server.SteadyClock());
}

std::string MatchHall::Open(MatchSetup setup) {
    const bool computer = setup.kind == Gathering::Kind::Computer;
    if (Faults* faults = server.TestFaults(); faults && computer && !setup.tournament)
        if ((setup.campaign = faults->TakeCampaign())) setup.mode = "adventure";
    const Table table = Make(std::move(setup));
    const std::string& id = table->Setup().id;
    std::string older;
    {
        std::lock_guard lock(gate);
        tables[id] = table;
        // An account has one current offer against the computer. The exchange stores the new id
        // and yields the previous one, or an empty string the first time, for which `Find` returns
        // null.
        if (computer) older = std::exchange(offers[table->Setup().expected.front()], id);
    }
    if (const Table unused = Find(older)) unused->TakeBack(server.SteadyClock());
    return id;
}

// Three ways lead on from here: a match no longer in memory is answered from the store, a player
// who was already in is put back by `Rejoin` without the store, and a first join is queued for
// `Join`.
void MatchHall::HearJoin(const LiveMessage& message) {
    const auto join = message.Read<LiveJoin>();
    if (!join) return Refuse(message.channel, message.Number(), "bad_request");
    const Table table = Find(join->match);
    if (!table)
        return server.DoLater([this, account = message.account, channel = message.channel, join = *join](Work& work) {
            TellEnding(work, account, channel, join);
        });
    if (!table->Expects(message.account)) return Refuse(message.channel, join->id, "not_invited");
    // Leaves another match, but not this one: otherwise a phone that reconnects would give up its
    // own game.
    Quit(message.account, join->match);
    if (table->Rejoin(message.account, *join, message.channel, server.SteadyClock())) return;
    server.DoLater([this, table, account = message.account, channel = message.channel, join = *join](Work& work) {
        try {
            Join(work, table, account, channel, join);
        } catch (const Refusal& refusal) {
            Refuse(channel, join.id, refusal.error);
        }
    });
}

void MatchHall::Join(Work& work, const Table& table, const std::string& account, int channel, const LiveJoin& join) {
    if (!IsUpToDate(work.settings, join.about.client_version, std::atoi(join.about.match_protocol.c_str())))
        throw Refusal{UpdateRequired};
    const MatchSetup& setup = table->Setup();
    std::optional<TournamentMatch> tournament;
    if (setup.tournament) tournament = TournamentMatches::Next(work, account, setup.tournament->id);
    MatchSeat seat = MatchSeats::Of(work, account, join.about, tournament);
    MatchResults::Note(work, setup, account);
    // Seats nobody until the work is committed, so a refusal thrown above leaves seats and table
    // untouched.
    work.AfterCommit([this, table, account, channel, request = join, seat = std::move(seat)] {
        const std::string& match = table->Setup().id;
        Quit(account, match);  // the account may have joined another match since
        {
            std::lock_guard lock(gate);
            seats[account] = match;
        }
        table->Join(account, request, channel, seat, server.SteadyClock());
    });
}

/// The match is over and no longer in memory: sends its stored end to a phone that missed it.
void MatchHall::TellEnding(Work& work, const std::string& account, int channel, const LiveJoin& join) {
    const auto messages = MatchResults::Remember(work, join.match, account, join.fresh);
    if (messages.empty()) return Refuse(channel, join.id, "match_gone");
    // The join is answered first; the stored messages follow on the same channel in the order they
    // were remembered.
    server.Live().Answer(channel, ToJson(LiveAnswer{.re = join.id, .ok = true, .match = join.match}));
    for (const LiveMatchMessage& message : messages) server.Live().Answer(channel, ToJson(message));
}

void MatchHall::HearLeave(const LiveMessage& message) {
    const auto leave = message.Read<LiveLeave>();
    if (!leave) return Refuse(message.channel, message.Number(), "bad_request");
    if (const Table table = Find(leave->match); table && table->Expects(message.account))
        table->Leave(message.account, server.SteadyClock());
    // Also answers ok when the match is gone or never expected this account, so a phone can repeat
    // its leave without harm.
    server.Live().Answer(message.channel, ToJson(LiveAnswer{.re = leave->id, .ok = true}));
}

void MatchHall::HearSend(const LiveMessage& message) {
    const auto sent = message.Read<LiveSend>();
    // Unlike the other messages, a malformed one gets no answer.
    if (!sent) return;
    if (const Table table = Find(sent->match)) table->Hear(message.account, message.channel, sent->op, sent->body);
}

// Searches end even if the account has no seat or keeps it. The seat is erased under the lock, so
// of two simultaneous calls just one tells the table.
void MatchHall::Quit(const std::string& account, const std::string& butMatch) {
    StopSearching(account);
    std::string joined;
    {
        std::lock_guard lock(gate);
        const auto seat = seats.find(account);
        if (seat == seats.end() || seat->second == butMatch) return;
        joined = seat->second;
        seats.erase(seat);
    }
    if (const Table table = Find(joined)) table->Leave(account, server.SteadyClock());
}

// ---- Time

void MatchHall::Beat() {
    const double now = server.SteadyClock();
    if (PairingIsDue()) PairUp();
    for (const Table& table : Tables()) {
        if (auto record = table->Beat(now)) Save(table, std::move(*record));
        if (!table->IsForgotten(now)) continue;
        if (table->WasCancelled())
            server.DoLater([table](Work& work) {
                MatchResults::Cancel(work, table->Setup().id);
                if (table->WasWithdrawn()) Challenges::Withdraw(work, table->Setup());
            });
        std::lock_guard lock(gate);
        const MatchSetup& setup = table->Setup();
        tables.erase(setup.id);
        // Compares the match, not the account: whoever has joined another match since keeps that
        // seat. The offer below is likewise erased only if no newer one replaced it. `expected`
        // must not be empty, since its first entry is read.
        std::erase_if(seats, [&](const auto& seat) { return seat.second == setup.id; });
        if (const auto offer = offers.find(setup.expected.front()); offer != offers.end() && offer->second == setup.id)
            offers.erase(offer);
    }
}

double MatchHall::Now() const {
    return server.SteadyClock();
}

bool MatchHall::IsBusy() const {
    std::lock_guard lock(gate);
    // Finished tables count too until `Beat` erases them, as they still need beats to be saved and
    // forgotten.
    return searches.Any() || !tables.empty();
}

void MatchHall::Save(const Table& table, MatchRecord record) {
    server.DoLater([table, record = std::move(record)](Work& work) {
        auto ends = MatchResults::Save(work, record);
        // Players hear of the result only once it is stored.
        work.AfterCommit([table, ends = std::move(ends)] { table->Publish(ends); });
    });
}

// ---- Queries

MatchHall::Table MatchHall::Find(const std::string& id) const {
    std::lock_guard lock(gate);
    const auto found = tables.find(id);
    return found == tables.end() ? nullptr : found->second;
}

// The copied pointers keep the tables alive without the lock, so a caller may still see one that
// has just been erased from the map.
std::vector<MatchHall::Table> MatchHall::Tables() const {
    std::lock_guard lock(gate);
    std::vector<Table> all;
    all.reserve(tables.size());
    for (auto& [id, table] : tables) all.push_back(table);
    return all;
}

// Goes through all tables in no particular order: if several match, any of them may be returned.
std::shared_ptr<MatchTable> MatchHall::Waiting(const std::string& account, Gathering::Kind kind) const {
    for (const Table& table : Tables())
        if (table->Setup().kind == kind && table->Awaits(account)) return table;
    return nullptr;
}

std::shared_ptr<MatchTable> MatchHall::Challenge(const std::string& host, const std::string& guest) const {
    for (const Table& table : Tables())
        if (table->IsChallenge(host, guest)) return table;
    return nullptr;
}

bool MatchHall::Holds(const std::string& account) const {
    return std::ranges::any_of(Tables(), [&](const Table& table) { return table->Holds(account); });
}

// A seat alone isn't enough, because it outlasts the player's part in the match: the table must
// still exist and confirm that the account plays.
std::shared_ptr<MatchTable> MatchHall::Playing(const std::string& account) const {
    std::string match;
    {
        std::lock_guard lock(gate);
        const auto seat = seats.find(account);
        if (seat == seats.end()) return nullptr;
        match = seat->second;
    }
    const Table table = Find(match);
    return table && table->Plays(account) ? table : nullptr;
}

}  // namespace Vorlane
