#include "server/RunningMatches.h"

#include <algorithm>

#include "server/Challenges.h"
#include "server/ClientVersions.h"
#include "server/MatchResults.h"
#include "server/MatchSeats.h"
#include "server/Ratings.h"
#include "server/Server.h"

namespace Vorlane {

RunningMatches::RunningMatches(Server& server) : server(server) {
    LiveChannels& live = server.Live();
    live.Hear("search", [this](const LiveMessage& message) { HearSearch(message); });
    live.Hear("stop_search", [this](const LiveMessage& message) { HearStop(message); });
    live.Hear("join", [this](const LiveMessage& message) { HearJoin(message); });
    live.Hear("leave", [this](const LiveMessage& message) { HearLeave(message); });
    live.Hear("send", [this](const LiveMessage& message) { HearSend(message); });
    live.HearClosed([this](const std::string&, int channel) {
        std::lock_guard lock(gate);
        searches.RemoveChannel(channel);
    });
}

void RunningMatches::Refuse(int channel, int64_t request, const std::string& error) {
    server.Live().Answer(channel, ToJson(LiveAnswer{.re = request, .error = error}));
}

// ---- Searching

void RunningMatches::HearSearch(const LiveMessage& message) {
    const auto search = message.Read<LiveSearch>();
    if (!search) return Refuse(message.channel, message.Number(), "bad_request");
    const MatchPtr running = search->abandons ? nullptr : Playing(message.account);
    if (running && running->PlaysElsewhere(message.account, message.channel))
        return Refuse(message.channel, search->id, PlaysElsewhere);
    Quit(message.account);
    server.DoLater([this, account = message.account, channel = message.channel, search = *search](Work& work) {
        try {
            Search(work, account, channel, search);
        } catch (const Refusal& refusal) {
            Refuse(channel, search.id, refusal.error);
        }
    });
}

void RunningMatches::Search(Work& work, const std::string& account, int channel, const LiveSearch& search) {
    const TicketLabels& labels = search.ticket.strings;
    const int protocol = std::atoi(labels.match_protocol.c_str());
    if (!IsUpToDate(work.settings, labels.client_version, protocol)) throw Refusal{UpdateRequired};
    const auto query = SearchQuery::Parse(search.ticket.query);
    const std::string tournament = labels.tournament.value_or("");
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
    work.AfterCommit([this, ticket, request = search.id] {
        if (Plays(ticket.account)) return Refuse(ticket.channel, request, "match_active");  // joined meanwhile
        {
            std::lock_guard lock(gate);
            if (!server.Live().IsOpen(ticket.channel)) return;
            searches.Add(ticket);
        }
        server.Live().Answer(ticket.channel, ToJson(LiveAnswer{.re = request, .ok = true, .ticket = ticket.id}));
        PairUp();
    });
}

void RunningMatches::HearStop(const LiveMessage& message) {
    const auto stop = message.Read<LiveStopSearch>();
    if (!stop) return Refuse(message.channel, message.Number(), "bad_request");
    {
        std::lock_guard lock(gate);
        searches.Remove(message.account, stop->ticket);
    }
    server.Live().Answer(message.channel, ToJson(LiveAnswer{.re = stop->id, .ok = true}));
}

void RunningMatches::StopSearching(const std::string& account) {
    std::lock_guard lock(gate);
    searches.RemoveAll(account);
}

/// Replaces tickets by their match under one lock, so that `ranked_bot` always finds one or the other.
void RunningMatches::PairUp() {
    std::vector<std::pair<int, LiveFound>> news;  // by channel
    {
        std::lock_guard lock(gate);
        paired = server.SteadyClock();
        for (const auto& [first, second] : searches.Pair()) {
            const MatchPtr match = Make({.mode = first.mode,
                                         .config = first.config,
                                         .tournament = first.tournament,
                                         .expected = {first.account, second.account}});
            const std::string& id = match->Setup().id;
            matches[id] = match;
            for (const Matchmaker::Ticket* ticket : {&first, &second})
                news.push_back({ticket->channel, {.ticket = ticket->id, .match = id}});
        }
    }
    for (const auto& [channel, found] : news) server.Live().Answer(channel, ToJson(found));
}

bool RunningMatches::PairingIsDue() const {
    std::lock_guard lock(gate);
    return server.SteadyClock() - paired >= 1;
}

// ---- Joining

RunningMatches::MatchPtr RunningMatches::Make(MatchSetup setup) const {
    if (setup.id.empty()) setup.id = server.Chances().Hex(32);
    return std::make_shared<RunningMatch>(std::move(setup), server.Live(), server.Chances(), server.SteadyClock());
}

std::string RunningMatches::Open(MatchSetup setup) {
    const bool computer = setup.kind == Lobby::Kind::Computer;
    if (TestHooks* faults = server.TestFaults(); faults && computer && !setup.tournament)
        if ((setup.campaign = faults->TakeCampaign())) setup.mode = "adventure";
    const MatchPtr match = Make(std::move(setup));
    const std::string& id = match->Setup().id;
    std::string older;
    {
        std::lock_guard lock(gate);
        matches[id] = match;
        if (computer) older = std::exchange(offers[match->Setup().expected.front()], id);
    }
    if (const MatchPtr unused = Find(older)) unused->TakeBack(server.SteadyClock());
    return id;
}

void RunningMatches::HearJoin(const LiveMessage& message) {
    const auto join = message.Read<LiveJoin>();
    if (!join) return Refuse(message.channel, message.Number(), "bad_request");
    const MatchPtr match = Find(join->match);
    if (!match)
        return server.DoLater([this, account = message.account, channel = message.channel, join = *join](Work& work) {
            TellEnding(work, account, channel, join);
        });
    if (!match->Expects(message.account)) return Refuse(message.channel, join->id, "not_invited");
    Quit(message.account, join->match);
    if (match->Rejoin(message.account, *join, message.channel, server.SteadyClock())) return;
    server.DoLater([this, match, account = message.account, channel = message.channel, join = *join](Work& work) {
        try {
            Join(work, match, account, channel, join);
        } catch (const Refusal& refusal) {
            Refuse(channel, join.id, refusal.error);
        }
    });
}

void RunningMatches::Join(Work& work, const MatchPtr& match, const std::string& account, int channel,
                          const LiveJoin& join) {
    if (!IsUpToDate(work.settings, join.about.client_version, std::atoi(join.about.match_protocol.c_str())))
        throw Refusal{UpdateRequired};
    const MatchSetup& setup = match->Setup();
    std::optional<TournamentMatch> tournament;
    if (setup.tournament) tournament = TournamentMatches::Next(work, account, setup.tournament->id);
    MatchSeat seat = MatchSeats::Of(work, account, join.about, tournament);
    MatchResults::Note(work, setup, account);
    work.AfterCommit([this, match, account, channel, request = join, seat = std::move(seat)] {
        const std::string& id = match->Setup().id;
        Quit(account, id);  // the account may have joined another match since
        {
            std::lock_guard lock(gate);
            seats[account] = id;
        }
        match->Join(account, request, channel, seat, server.SteadyClock());
    });
}

/// The match is over and no longer in memory: sends its stored end to a phone that missed it.
void RunningMatches::TellEnding(Work& work, const std::string& account, int channel, const LiveJoin& join) {
    const auto messages = MatchResults::Remember(work, join.match, account, join.fresh);
    if (messages.empty()) return Refuse(channel, join.id, "match_gone");
    server.Live().Answer(channel, ToJson(LiveAnswer{.re = join.id, .ok = true, .match = join.match}));
    for (const LiveMatchMessage& message : messages) server.Live().Answer(channel, ToJson(message));
}

void RunningMatches::HearLeave(const LiveMessage& message) {
    const auto leave = message.Read<LiveLeave>();
    if (!leave) return Refuse(message.channel, message.Number(), "bad_request");
    if (const MatchPtr match = Find(leave->match); match && match->Expects(message.account))
        match->Leave(message.account, server.SteadyClock());
    server.Live().Answer(message.channel, ToJson(LiveAnswer{.re = leave->id, .ok = true}));
}

void RunningMatches::HearSend(const LiveMessage& message) {
    const auto sent = message.Read<LiveSend>();
    if (!sent) return;
    if (const MatchPtr match = Find(sent->match)) match->Hear(message.account, message.channel, sent->op, sent->body);
}

void RunningMatches::Quit(const std::string& account, const std::string& butMatch) {
    StopSearching(account);
    std::string joined;
    {
        std::lock_guard lock(gate);
        const auto seat = seats.find(account);
        if (seat == seats.end() || seat->second == butMatch) return;
        joined = seat->second;
        seats.erase(seat);
    }
    if (const MatchPtr match = Find(joined)) match->Leave(account, server.SteadyClock());
}

// ---- Time

void RunningMatches::Beat() {
    const double now = server.SteadyClock();
    if (PairingIsDue()) PairUp();
    for (const MatchPtr& match : Matches()) {
        if (auto record = match->Beat(now)) Save(match, std::move(*record));
        if (!match->IsForgotten(now)) continue;
        if (match->WasCancelled())
            server.DoLater([match](Work& work) {
                MatchResults::Cancel(work, match->Setup().id);
                if (match->WasWithdrawn()) Challenges::Withdraw(work, match->Setup());
            });
        std::lock_guard lock(gate);
        const MatchSetup& setup = match->Setup();
        matches.erase(setup.id);
        std::erase_if(seats, [&](const auto& seat) { return seat.second == setup.id; });
        if (const auto offer = offers.find(setup.expected.front()); offer != offers.end() && offer->second == setup.id)
            offers.erase(offer);
    }
}

double RunningMatches::Now() const {
    return server.SteadyClock();
}

bool RunningMatches::IsBusy() const {
    std::lock_guard lock(gate);
    return searches.Any() || !matches.empty();
}

void RunningMatches::Save(const MatchPtr& match, MatchRecord record) {
    server.DoLater([match, record = std::move(record)](Work& work) {
        auto ends = MatchResults::Save(work, record);
        work.AfterCommit([match, ends = std::move(ends)] { match->Publish(ends); });
    });
}

// ---- Queries

RunningMatches::MatchPtr RunningMatches::Find(const std::string& id) const {
    std::lock_guard lock(gate);
    const auto found = matches.find(id);
    return found == matches.end() ? nullptr : found->second;
}

std::vector<RunningMatches::MatchPtr> RunningMatches::Matches() const {
    std::lock_guard lock(gate);
    std::vector<MatchPtr> all;
    all.reserve(matches.size());
    for (auto& [id, match] : matches) all.push_back(match);
    return all;
}

std::shared_ptr<RunningMatch> RunningMatches::Waiting(const std::string& account, Lobby::Kind kind) const {
    for (const MatchPtr& match : Matches())
        if (match->Setup().kind == kind && match->Awaits(account)) return match;
    return nullptr;
}

std::shared_ptr<RunningMatch> RunningMatches::Challenge(const std::string& host, const std::string& guest) const {
    for (const MatchPtr& match : Matches())
        if (match->IsChallenge(host, guest)) return match;
    return nullptr;
}

bool RunningMatches::Holds(const std::string& account) const {
    return std::ranges::any_of(Matches(), [&](const MatchPtr& match) { return match->Holds(account); });
}

std::shared_ptr<RunningMatch> RunningMatches::Playing(const std::string& account) const {
    std::string id;
    {
        std::lock_guard lock(gate);
        const auto seat = seats.find(account);
        if (seat == seats.end()) return nullptr;
        id = seat->second;
    }
    const MatchPtr match = Find(id);
    return match && match->Plays(account) ? match : nullptr;
}

}  // namespace Vorlane
