/*
 * Live messages from phones are turned into searches and matches here, and each match is followed
 * until its result is saved and it can be dropped. Handlers check in memory first and leave store
 * work to `storeWork` or `DoLater`; searching and joining then change memory in `AfterCommit`.
 * `mutex` guards the tables but not the matches, so code copies a pointer or id under it and
 * unlocks before it calls a match that does real work. `Tick` drives the rest: it saves a result,
 * `Publish` follows the commit, and a later tick removes the match.
 */
#include "server/RunningMatches.h"

#include <algorithm>

#include "server/Challenges.h"
#include "server/ClientVersions.h"
#include "server/CountedMatches.h"
#include "server/MatchResults.h"
#include "server/MatchSeats.h"
#include "server/Ratings.h"
#include "server/Server.h"

namespace Vorlane {

// The handlers capture `this`, so this object has to stay at its address for as long as the
// channels can call them. Match times come from `clock`, which is fed by the server's steady
// clock.
RunningMatches::RunningMatches(Server& server) : server(server), clock([&server] { return server.SteadyClock(); }) {
    LiveChannels& live = server.Live();
    live.OnMessage("search", [this](const LiveMessage& message) { HandleSearch(message); });
    live.OnMessage("stop_search", [this](const LiveMessage& message) { HandleStopSearch(message); });
    live.OnMessage("join", [this](const LiveMessage& message) { HandleJoin(message); });
    live.OnMessage("leave", [this](const LiveMessage& message) { HandleLeave(message); });
    live.OnMessage("send", [this](const LiveMessage& message) { HandleSend(message); });
    // A closed channel ends only the searches made on it. `joinedMatch` stays as it is, so the
    // phone can come back to its match through `Rejoin`.
    live.OnClosed([this](const std::string&, int channel) {
        std::lock_guard lock(mutex);
        searches.RemoveChannel(channel);
    });
}

// `re` repeats the number of the request, which tells the phone what was refused. When a message
// can't be read as its type, callers take that number from `message.Number()`.
void RunningMatches::Refuse(int channel, int64_t request, const std::string& error) {
    server.Live().Send(channel, ToJson(LiveAnswer{.re = request, .error = error}));
}

std::string RunningMatches::SessionOf(const LiveMessage& message) const {
    return server.Live().SessionOf(message.channel);
}

// ---- Searching

void RunningMatches::HandleSearch(const LiveMessage& message) {
    const auto search = message.Read<LiveSearch>();
    if (!search) return Refuse(message.channel, message.Number(), "bad_request");
    // Has to come before `Quit`, which forgets the joined match: afterwards no other phone would
    // be found playing. With `abandons` the player has agreed to lose that match.
    if (!search->abandons && IsPlayingElsewhere(message.account, SessionOf(message)))
        return Refuse(message.channel, search->id, PlaysElsewhere);
    // Takes effect at once, so a search that is refused later, say for an old client, has still
    // ended the account's earlier search and match.
    Quit(message.account);
    // Runs after this handler has returned, so it owns copies instead of referring to `message`.
    // `Search` throws its refusals before it registers `AfterCommit`, so a refused request doesn't
    // get an ok as well.
    message.storeWork = [this, account = message.account, channel = message.channel, search = *search](Work& work) {
        try {
            Search(work, account, channel, search);
        } catch (const Refusal& refusal) {
            Refuse(channel, search.id, refusal.error);
        }
    };
}

void RunningMatches::Search(Work& work, const std::string& account, int channel, const LiveSearch& search) {
    const TicketLabels& labels = search.ticket.strings;
    const int protocol = std::atoi(labels.match_protocol.c_str());
    if (!IsUpToDate(work.settings, labels.client_version, protocol)) throw Refusal{UpdateRequired};
    const auto query = SearchQuery::Parse(search.ticket.query);
    const std::string tournament = labels.tournament.value_or("");
    // Labels and query describe the same search twice and have to agree. Without a tournament the
    // mode must be "ranked"; with one it must be "tournament", and the query has to name the same
    // tournament.
    const bool consistent = labels.mode == (tournament.empty() ? "ranked" : "tournament");
    if (!consistent || !query || query->mode != labels.mode || query->tournament != tournament)
        throw Refusal{"bad_request"};

    // Everything the matchmaker needs from the store is read into the ticket now, because
    // `FindOpponent` works under the mutex and has no access to the store.
    Matchmaker::Ticket ticket{.id = work.random.Hex(32),
                              .account = account,
                              .channel = channel,
                              .mode = labels.mode,
                              .config = work.settings.matches.rules,
                              .protocol = protocol,
                              .rating = Ratings::Of(work, account).rating,
                              .query = *query,
                              .since = Now(),
                              .usedUp = CountedMatches::UsedUpWith(work, account),
                              .address = server.Live().AddressOf(channel),
                              .reliable = CountedMatches::IsReliable(work, account)};
    if (!tournament.empty()) {
        // A tournament match has its own rules, which replace the general ones set above.
        const TournamentMatch match = TournamentMatches::NextToSearch(work, account, tournament);
        ticket.tournament = match.info;
        ticket.config = match.config;
    }
    work.AfterCommit([this, ticket, request = search.id] {
        if (IsPlaying(ticket.account)) return Refuse(ticket.channel, request, "match_active");  // joined meanwhile
        // The phone has to know its ticket id before `FindOpponent`, which may send a `LiveFound`
        // with that id right away.
        server.Live().Send(ticket.channel, ToJson(LiveAnswer{.re = request, .ok = true, .ticket = ticket.id}));
        FindOpponent(ticket);
    });
}

void RunningMatches::HandleStopSearch(const LiveMessage& message) {
    const auto stop = message.Read<LiveStopSearch>();
    if (!stop) return Refuse(message.channel, message.Number(), "bad_request");
    {
        std::lock_guard lock(mutex);
        searches.Remove(message.account, stop->ticket);
    }
    // Also ok when the search is already gone, for example because an opponent was found just
    // before. The phone may then still receive that match.
    server.Live().Send(message.channel, ToJson(LiveAnswer{.re = stop->id, .ok = true}));
}

void RunningMatches::StopSearching(const std::string& account) {
    std::lock_guard lock(mutex);
    searches.RemoveAll(account);
}

void RunningMatches::FindOpponent(const Matchmaker::Ticket& ticket) {
    const auto tell = [this](const Matchmaker::Ticket& found, const std::string& match) {
        server.Live().Send(found.channel, ToJson(LiveFound{.ticket = found.id, .match = match}));
    };
    // A phone that searches again instead of joining a found match would spoil one after another.
    const MatchPtr waiting = FindWaitingFor(ticket.account, Lobby::Kind::Found);
    // Only a match of the same mode will do: a waiting ranked match doesn't answer a tournament
    // search. The phone gets the old match's id under its new ticket, and no search is stored.
    if (waiting && waiting->Setup().mode == ticket.mode) return tell(ticket, waiting->Setup().id);

    std::unique_lock lock(mutex);
    // Checked under the mutex that `OnClosed` takes as well. A channel that closes after this
    // check has its search removed by that handler; one that closed earlier is caught here.
    // Otherwise a search without a phone could stay behind.
    if (!server.Live().IsOpen(ticket.channel)) return;
    const int64_t now = server.Now();
    // Either returns an opponent or keeps the ticket for later searches. The filter reads
    // `spoilers`, which the same mutex guards.
    const auto opponent =
        searches.Search(ticket, [&](const Matchmaker::Ticket& other) { return spoilers.MayMeet(ticket, other, now); });
    if (!opponent) return;
    // Each account's group is seen from its own side, so the order of the arguments matters. The
    // match keeps the groups so that `JudgePlayers` can count a spoilt match in the group where it
    // was counted as found.
    const std::map<std::string, std::string> groups{{ticket.account, Spoilers::GroupOf(ticket, *opponent)},
                                                    {opponent->account, Spoilers::GroupOf(*opponent, ticket)}};
    for (const auto& [account, group] : groups) spoilers.AddFound(group);
    // Under the same lock, so that `ranked_bot` always finds either the search or its match.
    const MatchPtr match = Create({.mode = ticket.mode,
                                   .config = ticket.config,
                                   .tournament = ticket.tournament,
                                   .expected = {ticket.account, opponent->account},
                                   .groups = groups});
    const std::string& id = match->Setup().id;
    matches[id] = match;
    // The match is in `matches` before either phone hears of it, so a quick join finds it. `id`
    // stays valid without the lock because `match` keeps the setup alive.
    lock.unlock();
    tell(ticket, id);
    tell(*opponent, id);
}

// Called from both `Tick` and `Quit`. `TakeSpoiler` names an account only once, so the second call
// doesn't count it again. Matches that didn't come from a search have no groups and aren't judged.
void RunningMatches::JudgePlayers(RunningMatch& match) {
    const auto& groups = match.Setup().groups;
    if (groups.empty()) return;
    const std::string spoiler = match.TakeSpoiler();
    if (spoiler.empty()) return;
    std::lock_guard lock(mutex);
    spoilers.AddSpoilt(groups.at(spoiler), spoiler, server.Now());
}

// ---- Joining

RunningMatches::MatchPtr RunningMatches::Create(MatchSetup setup) const {
    setup.id = server.Random().Hex(32);
    return std::make_shared<RunningMatch>(std::move(setup), server.Live(), server.Random(), Now());
}

std::string RunningMatches::Open(MatchSetup setup) {
    const bool againstComputer = setup.kind == Lobby::Kind::Computer;
    // The campaign has to be set before `Create`, as a match can't change its setup afterwards. If
    // the hooks have no campaign to give, the mode stays as it was.
    if (TestHooks* hooks = server.Hooks(); hooks && againstComputer && !setup.tournament)
        if ((setup.campaign = hooks->TakeCampaign())) setup.mode = "adventure";
    const MatchPtr match = Create(std::move(setup));
    const std::string& id = match->Setup().id;
    std::string previous;
    {
        std::lock_guard lock(mutex);
        matches[id] = match;
        // Remembers the newest match against the computer and takes out the one before. If an
        // account opens A and then B, `previous` is A, which is cancelled below unless somebody
        // has joined it.
        if (againstComputer) previous = std::exchange(computerMatch[match->Setup().expected.front()], id);
    }
    // Outside the block above, because `Find` locks the same mutex, which one thread can't lock
    // twice.
    if (const MatchPtr unused = Find(previous)) unused->CancelIfEmpty(Now());
    return id;
}

void RunningMatches::HandleJoin(const LiveMessage& message) {
    const auto join = message.Read<LiveJoin>();
    if (!join) return Refuse(message.channel, message.Number(), "bad_request");
    const MatchPtr match = Find(join->match);
    if (!match) {
        // A match that is no longer in memory may still have a stored end, so the store decides
        // whether it is gone.
        message.storeWork = [this, account = message.account, channel = message.channel, join = *join](Work& work) {
            SendStoredEnd(work, account, channel, join);
        };
        return;
    }
    if (!match->Expects(message.account)) return Refuse(message.channel, join->id, "not_invited");
    // A finished match skips `Quit`, so asking for an old result doesn't throw the player out of a
    // current match or search.
    if (!match->IsOverFor(message.account)) {  // else the phone only asks for the result
        if (!join->abandons && IsPlayingElsewhere(message.account, SessionOf(message)))
            return Refuse(message.channel, join->id, PlaysElsewhere);
        Quit(message.account, join->match);
    }
    // Enough for an account that already has its seat. A first join goes on to the store, where
    // the seat is read.
    if (match->Rejoin(message.account, *join, message.channel, Now())) return;
    // Holding `match` keeps it alive even if `Tick` removes it before this work runs.
    message.storeWork = [this, match, account = message.account, channel = message.channel, join = *join](Work& work) {
        try {
            Join(work, match, account, channel, join);
        } catch (const Refusal& refusal) {
            Refuse(channel, join.id, refusal.error);
        }
    };
}

void RunningMatches::Join(Work& work, const MatchPtr& match, const std::string& account, int channel,
                          const LiveJoin& join) {
    if (!IsUpToDate(work.settings, join.about.client_version, std::atoi(join.about.match_protocol.c_str())))
        throw Refusal{UpdateRequired};
    const MatchSetup& setup = match->Setup();
    std::optional<TournamentMatch> tournament;
    if (setup.tournament) tournament = TournamentMatches::Next(work, account, setup.tournament->id);
    MatchSeat seat = MatchSeats::Of(work, account, join.about, tournament);
    if (setup.mode != "friendly") seat.usedUp = CountedMatches::UsedUpWith(work, account);
    // Part of the same work as the reads above, while the player is seated only after the commit.
    // If the work fails, nobody has joined in memory.
    MatchResults::StoreOpen(work, setup, account);
    work.AfterCommit([this, match, account, channel, request = join, seat = std::move(seat)] {
        const std::string& id = match->Setup().id;
        // Also has to precede the new entry in `joinedMatch`: overwriting the old one first would
        // leave the earlier match unknown to `Quit`, and its opponent waiting.
        Quit(account, id);  // the account may have joined another match since
        {
            std::lock_guard lock(mutex);
            joinedMatch[account] = id;
        }
        match->Join(account, request, channel, seat, Now());
        // Somebody who only waits for a friend can still accept another one's challenge.
        const MatchSetup& joined = match->Setup();
        // The host is first in `expected` and the guest last. In a challenge of A to B, A's
        // joining leaves challenges to A open, while B's joining declines the others to B. It
        // follows `Join`, when B can no longer accept this one and it isn't declined too.
        if (joined.kind != Lobby::Kind::Challenge || joined.expected.back() == account) DeclineChallengesTo(account);
    });
}

/// The match is over and no longer in memory: sends its stored end to a phone that missed it.
void RunningMatches::SendStoredEnd(Work& work, const std::string& account, int channel, const LiveJoin& join) {
    const auto messages = MatchResults::MissedMessages(work, join.match, account, join.fresh);
    if (messages.empty()) return Refuse(channel, join.id, "match_gone");
    server.Live().Send(channel, ToJson(LiveAnswer{.re = join.id, .ok = true, .match = join.match}));
    for (const LiveMatchMessage& message : messages) server.Live().Send(channel, ToJson(message));
}

void RunningMatches::HandleLeave(const LiveMessage& message) {
    const auto leave = message.Read<LiveLeave>();
    if (!leave) return Refuse(message.channel, message.Number(), "bad_request");
    const MatchPtr match = Find(leave->match);
    // A phone that isn't the one playing can't end the match for it, yet still gets its ok below.
    // `joinedMatch` keeps its entry; `FindPlayedBy` asks the match itself whether it is over for
    // the account.
    if (match && match->Expects(message.account) && !match->IsPlayingElsewhere(message.account, SessionOf(message)))
        match->Leave(message.account, Now());
    server.Live().Send(message.channel, ToJson(LiveAnswer{.re = leave->id, .ok = true}));
}

void RunningMatches::HandleSend(const LiveMessage& message) {
    const auto sent = message.Read<LiveSend>();
    // Sends are not answered, so an unreadable one, or one for an unknown match, is dropped
    // silently.
    if (!sent) return;
    if (const MatchPtr match = Find(sent->match))
        match->Receive(message.account, message.channel, sent->op, sent->body);
}

void RunningMatches::Quit(const std::string& account, const std::string& exceptMatch) {
    StopSearching(account);
    std::string id;
    {
        std::lock_guard lock(mutex);
        const auto joined = joinedMatch.find(account);
        // Staying in `exceptMatch` keeps the entry; only the searches have ended.
        if (joined == joinedMatch.end() || joined->second == exceptMatch) return;
        id = joined->second;
        // Erased under the lock, so of two calls at the same time only one leaves the match.
        joinedMatch.erase(joined);
    }
    const MatchPtr match = Find(id);
    if (!match) return;
    match->Leave(account, Now());
    // Judged now instead of at the next tick, so that a search that follows at once already takes
    // the spoilt match into account.
    JudgePlayers(*match);
}

void RunningMatches::DeclineChallengesTo(const std::string& account) {
    // Each match is asked with its own host, so only the guest has to fit. `front()` requires that
    // every match has at least one expected account.
    for (const MatchPtr& match : All())
        if (match->IsChallenge(match->Setup().expected.front(), account)) match->Decline(Now());
}

// ---- Time

void RunningMatches::Tick() {
    // First, so that all matches of this round see the same fresh time.
    clock.Tick();
    const double now = Now();
    for (const MatchPtr& match : All()) {
        // `match->Tick` returns the record again every 5 s until `Publish`, so a save that failed
        // is tried again without any bookkeeping here.
        if (auto record = match->Tick(now)) Save(match, std::move(*record));
        // Has to come before the removal below, after which no tick would ask this match for a
        // spoiler.
        JudgePlayers(*match);
        if (!match->CanBeRemoved(now)) continue;
        if (match->WasCancelled())
            server.DoLater([match](Work& work) {
                MatchResults::Cancel(work, match->Setup().id);
                if (match->EndedEarly()) Challenges::DeleteNoticeOf(work, match->Setup());
            });
        Remove(*match);
    }
}

void RunningMatches::Remove(const RunningMatch& match) {
    std::lock_guard lock(mutex);
    const std::string& id = match.Setup().id;
    const auto isThis = [&](const auto& entry) { return entry.second == id; };
    // Drops the entries of both players, but not of one who has joined another match since: that
    // entry holds a different id.
    std::erase_if(joinedMatch, isThis);
    const auto latest = computerMatch.find(match.Setup().expected.front());
    // Only if no newer match has replaced it. After A and then B were opened, removing A leaves
    // the entry for B.
    if (latest != computerMatch.end() && isThis(*latest)) computerMatch.erase(latest);
    matches.erase(id);
}

bool RunningMatches::IsBusy() const {
    std::lock_guard lock(mutex);
    return searches.Any() || !matches.empty();
}

void RunningMatches::Save(const MatchPtr& match, MatchRecord record) {
    server.DoLater([match, record = std::move(record)](Work& work) {
        auto ends = MatchResults::Save(work, record);
        // Phones get their end messages only once the result is committed, so they aren't told of
        // one that could still be lost.
        work.AfterCommit([match, ends = std::move(ends)] { match->Publish(ends); });
    });
}

// ---- Queries

RunningMatches::MatchPtr RunningMatches::Find(const std::string& id) const {
    std::lock_guard lock(mutex);
    const auto found = matches.find(id);
    return found == matches.end() ? nullptr : found->second;
}

// A copy of the pointers, so callers can loop without the mutex and call matches that lock their
// own. Matches may be added or removed meanwhile; those in the copy stay alive.
std::vector<RunningMatches::MatchPtr> RunningMatches::All() const {
    std::lock_guard lock(mutex);
    std::vector<MatchPtr> all;
    all.reserve(matches.size());
    for (auto& [id, match] : matches) all.push_back(match);
    return all;
}

RunningMatches::MatchPtr RunningMatches::FindWaitingFor(const std::string& account, Lobby::Kind kind) const {
    for (const MatchPtr& match : All())
        if (match->Setup().kind == kind && match->IsWaitingFor(account)) return match;
    return nullptr;
}

RunningMatches::MatchPtr RunningMatches::FindChallenge(const std::string& host, const std::string& guest) const {
    for (const MatchPtr& match : All())
        if (match->IsChallenge(host, guest)) return match;
    return nullptr;
}

RunningMatches::MatchPtr RunningMatches::FindPlayedBy(const std::string& account) const {
    std::string id;
    {
        std::lock_guard lock(mutex);
        const auto joined = joinedMatch.find(account);
        if (joined == joinedMatch.end()) return nullptr;
        // Copied because the lock ends here and `Find` takes it again. The entry may outlast the
        // play, for example after `HandleLeave`, hence the question to the match below.
        id = joined->second;
    }
    const MatchPtr match = Find(id);
    return match && match->IsPlaying(account) ? match : nullptr;
}

bool RunningMatches::IsSearching(const std::string& account) const {
    std::lock_guard lock(mutex);
    return searches.Has(account);
}

bool RunningMatches::IsPlayed(const std::string& tournament) const {
    return std::ranges::any_of(All(),
                               [&](const MatchPtr& match) { return match->IsOf(tournament) && !match->IsOver(); });
}

bool RunningMatches::IsPlayingElsewhere(const std::string& account, const std::string& session) const {
    const MatchPtr running = FindPlayedBy(account);
    return running && running->IsPlayingElsewhere(account, session);
}

void RunningMatches::ForgetPhone(const std::string& account, const std::string& session) {
    if (const MatchPtr running = FindPlayedBy(account)) running->ForgetPhone(account, session);
}

bool RunningMatches::HasPendingResult(const std::string& account) const {
    // Looks through all matches instead of `joinedMatch`, since `Quit` erases that entry while the
    // result may still be pending.
    return std::ranges::any_of(All(), [&](const MatchPtr& match) { return match->HasPendingResult(account); });
}

}  // namespace Vorlane
