/*
 * Loads the tournaments, sends the player's entries and cup squads to the server, and turns
 * tournament data and codes into texts. Read also measures how far the server's time is from the
 * SleeplessClock, which ServerNow builds on. Join and SaveFormation return the server's outcome
 * and read the list again where it may have changed, so callers don't update it themselves.
 */
#include "player/TournamentService.h"

#include <algorithm>

#include "backend/Backend.h"
#include "base/Texts.h"
#include "engine/SleeplessClock.h"
#include "player/CodeTexts.h"
#include "player/CollectionService.h"
#include "player/GameContentText.h"
#include "player/Wallet.h"

namespace Vorlane {
namespace {

std::string TextOf(const Tournament& tournament, const char* which, const std::string& sent, const std::string& key) {
    // The text key contains the id: for a tournament "spring" the title is looked up as
    // Tournament_spring_Title, with the translated server text passed along as the default.
    return Texts::Get("Tournament_" + tournament.id + which, GameContentText::Translate(sent, key));
}

}  // namespace

// The pointer leads into the current list and must not be kept across a new read; null for an
// unknown id.
const Tournament* TournamentService::Find(std::string_view id) const {
    const auto found = std::ranges::find(Current().tournaments, id, &Tournament::id);
    return found == Current().tournaments.end() ? nullptr : &*found;
}

int64_t TournamentService::ServerNow() const {
    // If the server said 1000 when the clock stood at 40, the offset is 960, and at 55 the
    // server's time is 1015.
    return int64_t(SleeplessClock::Now() + clockOffset);
}

Task<Reply<TournamentList>> TournamentService::Read() {
    const auto reply = co_await Backend::Call<TournamentList>("tournaments_list", Nothing(), RetryPolicy::ForPlayer());
    // A failed reply or one without a time keeps the earlier offset. It is measured when the
    // answer arrives, so ServerNow lags by the time the answer travelled.
    if (reply && reply->now > 0) clockOffset = double(reply->now) - SleeplessClock::Now();
    co_return reply;
}

Task<Outcome> TournamentService::Join(std::string id) {
    const auto reply = co_await Backend::Call<TournamentReply>("tournament_join", TournamentCall{std::move(id)},
                                                               RetryPolicy::ForPlayer());
    if (reply || reply.outcome.code == "not_enough") {  // paid, or another phone has spent some
        The<Wallet>().ReadAgain();
        The<CollectionService>().ReadAgain();
    }
    // Refusals lead to a new read too, as they can mean that the shown list is out of date. It is
    // awaited, so the caller continues only after the read has ended.
    if (reply.outcome.end != Outcome::Stale) co_await ReadAgain();
    co_return reply.outcome;
}

Task<Outcome> TournamentService::SaveFormation(std::string id, std::vector<std::string> squad, std::string formation,
                                               bool restart) {
    CupFormationCall call{std::move(id), std::move(formation), std::move(squad), restart};
    const auto reply =
        co_await Backend::Call<TournamentReply>("cpu_tournament_formation", std::move(call), RetryPolicy::ForPlayer());
    // "run_unfinished": an earlier restart worked, but its answer was lost.
    if (reply || reply.outcome.code == "run_unfinished") co_await ReadAgain();
    co_return reply.outcome;
}

std::string TournamentService::Title(const Tournament& tournament) {
    return TextOf(tournament, "_Title", tournament.title, tournament.title_key);
}

std::string TournamentService::Description(const Tournament& tournament) {
    return TextOf(tournament, "_Description", tournament.description, tournament.description_key);
}

/// Cups name the opponent without its id; team names are unique.
int TournamentService::OpponentOf(const Tournament& cup) {
    // The bracket is searched first, then the standings, since the opponent may be named in only
    // one of them. The result is 0 if neither has the name, so callers must not take 0 for a team.
    for (const BracketRound& round : cup.bracket_rounds)
        for (const TournamentTeam& team : round.teams)
            if (team.name == cup.opponent_name) return team.id;
    const auto named = std::ranges::find(cup.standings, cup.opponent_name, &TournamentStanding::name);
    return named == cup.standings.end() ? 0 : named->team_id;
}

std::string TournamentService::StageName(std::string_view stage) {
    // Each row joins a stage code to its text key and French default; a new stage needs a row
    // here.
    static constexpr CodeText Stages[] = {
        {"group", "Cup_Group", "POULES"},           {"quarter", "Cup_Quarter", "QUARTS DE FINALE"},
        {"semi", "Cup_Semi", "DEMI-FINALES"},       {"final", "Cup_Final", "FINALE"},
        {"champion", "Cup_Champion", "CHAMPION !"}, {"eliminated", "Cup_Eliminated", "ÉLIMINÉ"},
        {"", "Cup_Exhibition", "EXHIBITION"}};
    return TextFor(stage, Stages);
}

std::string TournamentService::Explain(const Outcome& outcome) {
    // Join and SaveFormation also act on "not_enough" and "run_unfinished", so a change to these
    // codes must be made there as well.
    static constexpr CodeText Refusals[] = {
        {"full", "Tournament_Full", "Ce tournoi est complet."},
        {"retry", "Cup_Retry", "La progression est en cours d'enregistrement. Réessaie."},
        {"closed", "Tournament_Closed", "Ce tournoi n'est pas ouvert."},
        {"no_ticket", "Tournament_NoTicket", "Il te faut un ticket de tournoi."},
        {"not_enough", "Wallet_NotEnough", "Solde insuffisant."},
        {"not_joined", "Tournament_NotJoined", "Inscris-toi d'abord à ce tournoi."},
        {"match_active", "Cup_MatchActive", "Un match est déjà en préparation. Réessaie dans un instant."},
        {"invalid_squad", "Cup_InvalidSquad", "Choisis un gardien et trois joueurs de champ différents."},
        {"run_unfinished", "Cup_RunUnfinished", "Termine cette participation avant de recommencer."},
        {"no_matches_left", "Tournament_NoMatchesLeft", "Tu as joué tous tes matchs de ce tournoi."},
        {"restart_required", "Cup_RestartRequired", "Relance le tournoi pour participer de nouveau."},
        {"invalid_formation", "Cup_InvalidFormation", "La formation doit contenir trois joueurs de champ."},
        {"format_unavailable", "Tournament_FormatSoon", "Ce format de tournoi arrive bientôt."},
        {"", "Tournament_Error", "Impossible pour le moment. Réessaie dans un instant."}};
    return ExplainOutcome(outcome, Refusals);
}

}  // namespace Vorlane
