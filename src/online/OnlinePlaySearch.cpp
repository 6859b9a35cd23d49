// The part of OnlinePlay that searches for an opponent. A ticket waits at the server's matchmaker, first for players of
// similar rating, then in a wider range. After ten seconds the server is asked for a bot.

#include "backend/Backend.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "engine/TaskTools.h"
#include "engine/Time.h"
#include "online/MatchQuery.h"
#include "online/OnlinePlay.h"
#include "online/VersionCheck.h"
#include "player/RankedService.h"

namespace Vorlane {
namespace {

constexpr double widenAfter = 5, botAfter = 10;  // seconds since the first ticket
constexpr int narrow = 150, wide = 300;          // allowed rating difference
constexpr int maxTries = 3;                      // to place a ticket
constexpr float retryDelay = 1;                  // seconds
constexpr double renewAfter = 30;                // seconds; the server reports a refusal only when a ticket is placed

int OwnRating() {
    const auto& ranked = The<RankedService>();
    return ranked.Loaded() ? ranked.Current().rating : NewcomersRating;
}

}  // namespace

void OnlinePlay::Search(std::string wanted) {
    if (!MayBegin()) return;
    const int attempt = Begin({.tournament = std::move(wanted)});
    endsOtherMatch = std::exchange(playsElsewhere, false);
    if (!The<RankedService>().Loaded()) The<RankedService>().Refresh();
    RunSearch(attempt);
}

Task<> OnlinePlay::RunSearch(int attempt) {
    const bool connected = co_await Connect(attempt);
    if (attempt != currentAttempt) co_return;
    const std::string& refusal = The<VersionCheck>().Failure();
    if (!connected) co_return Fail(refusal.empty() ? SearchError({Outcome::Offline}) : refusal);

    const auto placed = co_await PlaceTicket(attempt, narrow);
    if (attempt != currentAttempt) co_return;
    if (!placed) co_return Fail(SearchError(placed));
    const double since = Time::SinceStart();
    Enter(State::Searching);
    JoinFoundMatch();

    co_await SearchUntil(attempt, since + widenAfter);
    if (IsSearching(attempt)) {
        const auto widened = co_await PlaceTicket(attempt, wide);
        if (widened.end == Outcome::Refused && IsSearching(attempt)) co_return Fail(SearchError(widened));
    }
    co_await SearchUntil(attempt, since + botAfter);
    if (IsSearching(attempt)) co_await AskForBot(attempt);
    // No bot came, so keep searching for a player. The server may have dropped the ticket when it was asked for a bot,
    // so place a new one.
    while (IsSearching(attempt)) {
        const auto renewed = co_await PlaceTicket(attempt, wide);
        if (!renewed && IsSearching(attempt)) co_return Fail(SearchError(renewed));
        co_await SearchUntil(attempt, Time::SinceStart() + renewAfter);
    }
}

Task<> OnlinePlay::SearchUntil(int attempt, double moment) {
    co_await Until([this, attempt, moment] { return !IsSearching(attempt) || Time::SinceStart() >= moment; });
}

/// Replaces the current ticket.
Task<Outcome> OnlinePlay::PlaceTicket(int attempt, int ratingWindow) {
    DropTicket();
    Outcome outcome;
    for (int tries = 0; tries < maxTries; ++tries) {
        if (tries > 0) co_await Delay(retryDelay);
        if (attempt != currentAttempt || live.Joined()) co_return {Outcome::Stale};
        const auto answer = co_await The<LiveChannel>().Ask(
            "search", LiveSearch{.ticket = DescribeSearch(ratingWindow), .abandons = endsOtherMatch});
        outcome = answer.outcome;
        if (outcome.end == Outcome::Refused) break;
        if (!outcome || !answer->ticket) continue;
        if (attempt != currentAttempt || state == State::Joining || InMatch()) {
            The<LiveChannel>().Send("stop_search", LiveStopSearch{.ticket = *answer->ticket});
            co_return {Outcome::Stale};
        }
        ticket = *answer->ticket;
        tickets.insert(ticket);
        JoinFoundMatch();
        co_return {};
    }
    The<VersionCheck>().DemandsUpdate(outcome.code);
    playsElsewhere = outcome.code == PlaysElsewhere;
    LogWarning("[OnlineMatchSession] Recherche impossible : " + outcome.code);
    co_return outcome;
}

SearchTicket OnlinePlay::DescribeSearch(int ratingWindow) const {
    const int rating = OwnRating();
    const CompatibilityCall game = VersionCheck::ThisGame();
    SearchTicket search{
        .query = MatchQuery(rating, ratingWindow, tournament),
        .strings = {.client_version = game.client_version, .match_protocol = std::to_string(game.match_protocol)},
        .numbers = {.rating = rating, .team_id = OwnTeam()}};
    if (!tournament.empty()) {
        search.strings.mode = "tournament";
        search.strings.tournament = tournament;
    }
    return search;
}

void OnlinePlay::DropTicket() {
    if (!ticket.empty()) The<LiveChannel>().Send("stop_search", LiveStopSearch{.ticket = std::exchange(ticket, "")});
}

Task<> OnlinePlay::AskForBot(int attempt) {
    auto request = VersionCheck::FromThisGame<FallbackRequest>();
    request.rating = OwnRating();
    request.team_id = OwnTeam();
    request.tournament = tournament;
    const auto reply = co_await Backend::Call<MatchReply>("ranked_bot", std::move(request));
    if (!IsSearching(attempt)) co_return;
    if (reply && !reply->match_id.empty()) co_return co_await JoinOpponent(attempt, reply->match_id);
    if (The<VersionCheck>().DemandsUpdate(reply.outcome.code)) co_return Fail(The<VersionCheck>().Failure());
    LogWarning("[OnlineMatchSession] Pas d'adversaire de secours : " + reply.outcome.code);
}

/// Joins a match found for one of this search's tickets. The message about it may come before the answer that contains
/// the ticket's id.
void OnlinePlay::JoinFoundMatch() {
    if (!IsSearching(currentAttempt)) return;
    for (const auto& [foundTicket, match] : found)
        if (tickets.contains(foundTicket)) {
            JoinOpponent(currentAttempt, match);
            return;
        }
}

Task<> OnlinePlay::JoinOpponent(int attempt, std::string match) {
    DropTicket();
    Enter(State::Joining);
    const auto outcome = co_await live.Join(std::move(match));
    if (attempt != currentAttempt || outcome) co_return;
    LogWarning("[OnlineMatchSession] Impossible de rejoindre le match : " + outcome.code);
    Fail(The<VersionCheck>().DemandsUpdate(outcome.code) ? The<VersionCheck>().Failure() : SearchError(outcome));
}

std::string OnlinePlay::SearchError(const Outcome& outcome) {
    if (outcome.code == UpdateRequired) return VersionCheck::UpdateRequiredText();
    if (outcome.code == PlaysElsewhere)
        return Texts::Get("Ranked_PlaysElsewhere",
                          "Tu joues un match sur un autre téléphone. Cherche encore une fois pour l'abandonner.");
    if (outcome.code == "not_joined") return Texts::Get("Tournament_NotJoined", "Inscris-toi d'abord à ce tournoi.");
    if (outcome.code == "closed") return Texts::Get("Tournament_Closed", "Ce tournoi n'est pas ouvert.");
    if (outcome.code == "no_matches_left")
        return Texts::Get("Tournament_NoMatchesLeft", "Tu as joué tous tes matchs de ce tournoi.");
    return SearchFailed();
}

bool OnlinePlay::FailedByConnection() const {
    return failure == SearchFailed() || failure == VersionCheck::Unreachable();
}

std::string OnlinePlay::SearchFailed() {
    return Texts::Get("Ranked_SearchFailed", "Recherche impossible. Vérifie ta connexion et réessaie.");
}

}  // namespace Vorlane
