// Calls that create a match: against the computer when a search has found nobody, challenges, and cups. Also tells a
// phone whether another one of the player needs the live channel.

#include "protocol/Live.h"
#include "server/Challenges.h"
#include "server/ClientVersions.h"
#include "server/Procedures.h"
#include "server/RunningMatches.h"
#include "server/Topics.h"
#include "server/TournamentMatches.h"

namespace Vorlane {
namespace {

using Kind = Lobby::Kind;

MatchReply Reply(const std::string& match) {
    return {.ok = true, .match_id = match};
}

/// Protects a match that runs on another phone of the player.
template <class Request>
void RefuseIfPlayingElsewhere(const Caller& caller, const Request& request) {
    if (!request.abandons && caller.matches.IsPlayingElsewhere(caller.account, caller.session))
        throw Refusal{PlaysElsewhere};
}

/// All checks come first, so that a refusal doesn't stop the player's search.
MatchReply PlayAgainstBot(Caller& caller, const FallbackRequest& request) {
    RefuseOldClient(caller, request);
    MatchSetup setup{.config = caller.settings.matches.rules, .kind = Kind::Computer, .expected = {caller.account}};
    if (!request.tournament.empty()) {
        const TournamentMatch next = TournamentMatches::NextToSearch(caller, caller.account, request.tournament);
        setup.mode = "tournament";
        setup.tournament = next.info;
        setup.config = next.config;
    }
    caller.matches.StopSearching(caller.account);
    if (const auto paired = caller.matches.FindWaitingFor(caller.account, Kind::Found))
        return Reply(paired->Setup().id);
    return Reply(caller.matches.Open(std::move(setup)));
}

/// Returns the player's running or waiting match of this cup, if there is one.
MatchReply PlayCup(Caller& caller, const CpuCupRequest& request) {
    RefuseOldClient(caller, request);
    RefuseIfPlayingElsewhere(caller, request);
    const auto running = caller.matches.FindPlayedBy(caller.account);
    if (running && running->IsOf(request.id)) return Reply(running->Setup().id);
    if (running && !request.abandons) throw Refusal{"match_active"};
    TournamentMatch next = TournamentMatches::Next(caller, caller.account, request.id);
    if (!next.opponent) throw Refusal{"closed"};
    const auto waiting = caller.matches.FindWaitingFor(caller.account, Kind::Computer);
    if (waiting && waiting->IsOf(request.id)) return Reply(waiting->Setup().id);
    return Reply(caller.matches.Open({.mode = "tournament",
                                      .config = next.config,
                                      .tournament = next.info,
                                      .kind = Kind::Computer,
                                      .expected = {caller.account},
                                      .computer = MatchSeat{.player = std::move(*next.opponent)}}));
}

MatchReply Invite(Caller& caller, const InviteRequest& request) {
    RefuseOldClient(caller, request);
    RefuseIfPlayingElsewhere(caller, request);
    return Reply(Challenges::Send(caller, caller.account, request.user_id));
}

MatchReply Decline(Caller& caller, const InviteRequest& request) {
    Challenges::Decline(caller, caller.account, request.user_id);
    return {.ok = true};
}

LiveState DescribeLive(Caller& caller, const Nothing&) {
    const std::string& account = caller.account;
    return {.open = caller.live.IsOnlineElsewhere(account, caller.session),
            .busy = caller.matches.IsSearching(account) || caller.matches.IsPlaying(account)};
}

}  // namespace

void AddMatches(Procedures& procedures) {
    procedures.Add("ranked_bot", &PlayAgainstBot);
    procedures.Add("cpu_tournament_play", &PlayCup);
    procedures.Add("friend_invite", &Invite);
    procedures.Add("friend_decline", &Decline);
    procedures.Add("live_state", &DescribeLive);
}

}  // namespace Vorlane
