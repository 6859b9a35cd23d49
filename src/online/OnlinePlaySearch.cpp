// The part of OnlinePlay that searches for an opponent. A ticket waits at the server's matchmaker, first for players of
// similar rating, then in a wider range. After ten seconds the server is asked for a bot.

#include "backend/Backend.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "engine/Input.h"
#include "engine/SleeplessClock.h"
#include "engine/TaskTools.h"
#include "engine/Time.h"
#include "online/MatchQuery.h"
#include "online/OnlinePlay.h"
#include "online/VersionCheck.h"
#include "player/RankedService.h"
#include "ui/Window.h"

namespace Vorlane {
namespace {

constexpr double WidenAfter = 5, BotAfter = 10;  // seconds since the first ticket
constexpr double BotRetry = 10;                  // seconds until the next request, when no bot came
constexpr int Narrow = 150, Wide = 300;          // allowed rating difference
constexpr int MaxTries = 3;                      // to place a ticket
constexpr float RetryDelay = 1;                  // seconds

}  // namespace

void OnlinePlay::Search(std::string tournament) {
    if (!MayBegin()) return void(RefuseToBegin());
    const int attempt = Begin({.tournament = std::move(tournament)});
    if (!The<RankedService>().Loaded()) The<RankedService>().Refresh();
    RunSearch(attempt);
    EndForgottenSearch();
}

/// A short absence, for example to read a message, doesn't end a search. After a longer one the player may not expect a
/// match any more, and would lose it.
Task<> OnlinePlay::EndForgottenSearch() {
    constexpr double LongestAbsence = 60;  // seconds
    const Attempt search = wanted;
    double seen = SleeplessClock::Now();
    while (Waiting() && wanted == search) {
        if (SleeplessClock::Now() - seen > LongestAbsence)
            co_return Fail(Texts::Get("Ranked_SearchForgotten", "Recherche arrêtée pendant ton absence."));
        if (Input::Focused()) seen = SleeplessClock::Now();
        co_await NextFrame();
    }
}

Task<> OnlinePlay::RunSearch(int attempt) {
    const bool connected = co_await Connect(attempt);
    if (attempt != currentAttempt) co_return;
    const std::string& refusal = The<VersionCheck>().Failure();
    if (!connected) co_return Fail(refusal.empty() ? SearchError({Outcome::Offline}) : refusal);

    const auto placed = co_await PlaceTicket(attempt, Narrow);
    if (attempt != currentAttempt) co_return;
    if (!placed) co_return Fail(SearchError(placed));
    searchBegan = Time::RealNow();
    if (state == State::Connecting) {  // a search that goes on may already have found a match
        Enter(State::Searching);
        JoinFoundMatch();
    }

    co_await SearchUntil(attempt, WidenAfter);
    if (IsSearching(attempt)) {
        const auto widened = co_await PlaceTicket(attempt, Wide);
        if (widened.end == Outcome::Refused && IsSearching(attempt)) co_return Fail(SearchError(widened));
    }
    for (double next = BotAfter;; next += BotRetry) {
        co_await SearchUntil(attempt, next);
        if (IsSearching(attempt)) co_await AskForBot(attempt);
        if (!IsSearching(attempt)) co_return;
        // The server may have dropped the ticket when it was asked for a bot. It also says now if it refuses the
        // search.
        const auto renewed = co_await PlaceTicket(attempt, Wide);
        if (!renewed && IsSearching(attempt)) co_return Fail(SearchError(renewed));
    }
}

/// Until the search has lasted that long. The time in which a friend's challenge is on the screen doesn't count: the
/// computer must not take the player away from it.
Task<> OnlinePlay::SearchUntil(int attempt, double seconds) {
    double last = Time::RealNow();
    co_await Until([=, this]() mutable {
        const double now = Time::RealNow(), passed = now - std::exchange(last, now);
        if (Windows::Find("challenge")) searchBegan += passed;
        return !IsSearching(attempt) || now - searchBegan >= seconds;
    });
}

/// Begins again without telling the player: the opponent has gone, or the ticket, as after a lost connection.
Task<> OnlinePlay::SearchOn() {
    ticket.clear();
    tickets.clear();
    found.clear();
    Enter(State::Searching);
    const int attempt = ++currentAttempt;
    const bool connected = co_await The<LiveChannel>().ReconnectNow(false);
    if (attempt != currentAttempt) co_return;
    connected ? void(RunSearch(attempt)) : Fail(WhyDisconnected());
}

/// Replaces the current ticket.
Task<Outcome> OnlinePlay::PlaceTicket(int attempt, int ratingWindow) {
    DropTicket();
    Outcome outcome;
    for (int tries = 0; tries < MaxTries; ++tries) {
        if (tries > 0) co_await Delay(RetryDelay);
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
    NoteRefusal(outcome);
    LogWarning("[OnlineMatchSession] Recherche impossible : " + outcome.code);
    co_return outcome;
}

SearchTicket OnlinePlay::DescribeSearch(int ratingWindow) const {
    const int rating = The<RankedService>().Rating();
    const CompatibilityCall game = VersionCheck::ThisGame();
    SearchTicket search{
        .query = MatchQuery(rating, ratingWindow, wanted.tournament),
        .strings = {.client_version = game.client_version, .match_protocol = std::to_string(game.match_protocol)},
        .numbers = {.rating = rating, .team_id = OwnTeam()}};
    if (!wanted.tournament.empty()) {
        search.strings.mode = "tournament";
        search.strings.tournament = wanted.tournament;
    }
    return search;
}

void OnlinePlay::DropTicket() {
    if (!ticket.empty()) The<LiveChannel>().Send("stop_search", LiveStopSearch{.ticket = std::exchange(ticket, "")});
}

Task<> OnlinePlay::AskForBot(int attempt) {
    auto request = VersionCheck::FromThisGame<FallbackRequest>();
    request.rating = The<RankedService>().Rating();
    request.team_id = OwnTeam();
    request.tournament = wanted.tournament;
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
    const auto outcome = co_await Join(attempt, std::move(match));
    if (attempt == currentAttempt && !outcome) HandleLostOpponent(outcome);
}

void OnlinePlay::HandleLostOpponent(const Outcome& why) {
    LogWarning("[OnlineMatchSession] Impossible de rejoindre le match : " + why.code);
    const bool gone = why.code == "match_gone";
    if (gone && !tickets.empty()) return void(SearchOn());
    if (gone && !wanted.friendName.empty()) return Fail(Texts::Get("Friends_NoAnswer", "Ton ami n'a pas répondu."));
    if (gone && !wanted.opensWindow) return Fail();  // the friend's challenge, whose window tells the player
    NoteRefusal(why);
    Fail(SearchError(why));
}

std::string OnlinePlay::Explain(const Outcome& outcome) {
    if (outcome.code.find(UpdateRequired) != std::string::npos) return VersionCheck::UpdateRequiredText();
    if (outcome.code == PlaysElsewhere)
        return Texts::Get("Ranked_PlaysElsewhere",
                          "Tu joues un match sur un autre téléphone. Essaie encore une fois pour l'abandonner là-bas.");
    return "";
}

std::string OnlinePlay::SearchError(const Outcome& outcome) {
    if (const std::string why = Explain(outcome); !why.empty()) return why;
    if (outcome.code == "not_joined") return Texts::Get("Tournament_NotJoined", "Inscris-toi d'abord à ce tournoi.");
    if (outcome.code == "closed") return Texts::Get("Tournament_Closed", "Ce tournoi n'est pas ouvert.");
    if (outcome.code == "no_matches_left")
        return Texts::Get("Tournament_NoMatchesLeft", "Tu as joué tous tes matchs de ce tournoi.");
    return SearchFailed();
}

bool OnlinePlay::FailedByConnection() const {
    return failure == SearchFailed() || failure == VersionCheck::Unreachable();
}

std::string OnlinePlay::WhyDisconnected() {
    return The<LiveChannel>().IsTakenOver() ? OpenElsewhere() : SearchFailed();
}

std::string OnlinePlay::OpenElsewhere() {
    return Texts::Get("Ranked_OpenElsewhere", "Arrêté ici : le jeu est ouvert sur un autre téléphone.");
}

std::string OnlinePlay::SearchFailed() {
    return Texts::Get("Ranked_SearchFailed", "Recherche impossible. Vérifie ta connexion et réessaie.");
}

}  // namespace Vorlane
