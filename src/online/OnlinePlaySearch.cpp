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
#include "player/DataManager.h"
#include "player/RankedService.h"

namespace Vorlane {
namespace {

constexpr double widenAfter = 5, botAfter = 10;  // seconds since the first ticket
constexpr int narrow = 150, wide = 300;          // allowed rating difference
constexpr int mostTries = 3;                     // to place a ticket
constexpr float betweenTries = 1;                // seconds
constexpr double renewAfter = 30;                // seconds; the server reports a refusal only when a ticket is placed

int OwnRating() {
    const auto& ranked = The<RankedService>();
    return ranked.Loaded() ? ranked.Current().rating : NewcomersRating;
}

int OwnTeam() {
    const ProfileData* profile = The<DataManager>().ProfilActu();
    return profile ? profile->idEquipe : 0;
}

}  // namespace

void OnlinePlay::Search(std::string wanted) {
    if (!MayBegin()) return;
    const int mine = Begin({.tournament = std::move(wanted)});
    abandons = std::exchange(playsElsewhere, false);
    if (!The<RankedService>().Loaded()) The<RankedService>().Refresh();
    Look(mine);
}

Task<> OnlinePlay::Look(int mine) {
    const bool connected = co_await Connect(mine);
    if (mine != wish) co_return;
    const std::string& refusal = The<VersionCheck>().Failure();
    if (!connected) co_return Fail(refusal.empty() ? ExplainSearch({Outcome::Offline}) : refusal);

    const auto placed = co_await PlaceTicket(mine, narrow);
    if (mine != wish) co_return;
    if (!placed) co_return Fail(ExplainSearch(placed));
    const double since = Time::SinceStart();
    Enter(State::Searching);
    MeetFound();

    co_await LookUntil(mine, since + widenAfter);
    if (Looking(mine)) {
        const auto widened = co_await PlaceTicket(mine, wide);
        if (widened.end == Outcome::Refused && Looking(mine)) co_return Fail(ExplainSearch(widened));
    }
    co_await LookUntil(mine, since + botAfter);
    if (Looking(mine)) co_await AskForBot(mine);
    // No bot came, so keep searching for a player. The server may have dropped the ticket when it was asked for a bot,
    // so place a new one.
    while (Looking(mine)) {
        const auto renewed = co_await PlaceTicket(mine, wide);
        if (!renewed && Looking(mine)) co_return Fail(ExplainSearch(renewed));
        co_await LookUntil(mine, Time::SinceStart() + renewAfter);
    }
}

Task<> OnlinePlay::LookUntil(int mine, double moment) {
    co_await Until([this, mine, moment] { return !Looking(mine) || Time::SinceStart() >= moment; });
}

/// Replaces the current ticket.
Task<Outcome> OnlinePlay::PlaceTicket(int mine, int ratingWindow) {
    DropTicket();
    Outcome outcome;
    for (int tries = 0; tries < mostTries; ++tries) {
        if (tries > 0) co_await Delay(betweenTries);
        if (mine != wish || live.Joined()) co_return {Outcome::Stale};
        const auto answer = co_await The<LiveChannel>().Ask(
            "search", LiveSearch{.ticket = DescribeSearch(ratingWindow), .abandons = abandons});
        outcome = answer.outcome;
        if (outcome.end == Outcome::Refused) break;
        if (!outcome || !answer->ticket) continue;
        if (mine != wish || state == State::Joining || InMatch()) {
            The<LiveChannel>().Send("stop_search", LiveStopSearch{.ticket = *answer->ticket});
            co_return {Outcome::Stale};
        }
        ticket = *answer->ticket;
        tickets.insert(ticket);
        MeetFound();
        co_return {};
    }
    The<VersionCheck>().Refuses(outcome.code);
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

Task<> OnlinePlay::AskForBot(int mine) {
    FallbackRequest request{.rating = OwnRating(), .team_id = OwnTeam(), .tournament = tournament};
    static_cast<CompatibilityCall&>(request) = VersionCheck::ThisGame();
    const auto reply = co_await Backend::Call<MatchReply>("ranked_bot", std::move(request));
    if (!Looking(mine)) co_return;
    if (reply && !reply->match_id.empty()) co_return co_await Meet(mine, reply->match_id);
    if (The<VersionCheck>().Refuses(reply.outcome.code)) co_return Fail(The<VersionCheck>().Failure());
    LogWarning("[OnlineMatchSession] Pas d'adversaire de secours : " + reply.outcome.code);
}

/// Joins a match found for one of this search's tickets. The message about it may come before the answer that contains
/// the ticket's id.
void OnlinePlay::MeetFound() {
    if (!Looking(wish)) return;
    for (const auto& [of, match] : found)
        if (tickets.contains(of)) {
            Meet(wish, match);
            return;
        }
}

Task<> OnlinePlay::Meet(int mine, std::string match) {
    DropTicket();
    Enter(State::Joining);
    const auto outcome = co_await live.Join(std::move(match));
    if (mine != wish || outcome) co_return;
    LogWarning("[OnlineMatchSession] Impossible de rejoindre le match : " + outcome.code);
    Fail(The<VersionCheck>().Refuses(outcome.code) ? The<VersionCheck>().Failure() : ExplainSearch(outcome));
}

std::string OnlinePlay::ExplainSearch(const Outcome& outcome) {
    if (outcome.code == UpdateRequired) return VersionCheck::TooOld();
    if (outcome.code == PlaysElsewhere)
        return Texts::Get("Ranked_PlaysElsewhere",
                          "Tu joues un match sur un autre téléphone. Cherche encore une fois pour l'abandonner.");
    if (outcome.code == "not_joined") return Texts::Get("Tournament_NotJoined", "Inscris-toi d'abord à ce tournoi.");
    if (outcome.code == "closed") return Texts::Get("Tournament_Closed", "Ce tournoi n'est pas ouvert.");
    if (outcome.code == "no_matches_left")
        return Texts::Get("Tournament_NoMatchesLeft", "Tu as joué tous tes matchs de ce tournoi.");
    return SearchFailed();
}

bool OnlinePlay::BlamesConnection() const {
    return failure == SearchFailed() || failure == VersionCheck::Unreachable();
}

std::string OnlinePlay::SearchFailed() {
    return Texts::Get("Ranked_SearchFailed", "Recherche impossible. Vérifie ta connexion et réessaie.");
}

}  // namespace Vorlane
