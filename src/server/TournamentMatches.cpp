/*
 * Chooses between the cup and the leagues by tournament id and brings their answers into common
 * structures. The cup has one fixed id; every other id goes to the leagues, which decide about it.
 */
#include "server/TournamentMatches.h"

#include "server/Cups.h"
#include "server/Leagues.h"

namespace Vorlane {
namespace {

TournamentMatch NextOfCup(Work& work, const std::string& account) {
    const CupRun run = Cups::RunOf(work, account);
    // A finished run has no next stage to take rules and an opponent from. The player must start
    // over first.
    if (run.Finished()) throw Refusal{"restart_required"};
    return {.info = {.id = Cups::Id,
                     .title = Cups::Title.french,
                     .cpu_only = true,
                     .stage = run.stage,
                     .title_key = Cups::Title.key},
            .config = Cups::RulesOf(work, run.stage),
            .squad = run.squad,
            .formation = run.formation,
            .opponent = Cups::OpponentOf(work, run)};
}

}  // namespace

TournamentMatch TournamentMatches::Next(Work& work, const std::string& account, const std::string& tournament) {
    if (tournament == Cups::Id) return NextOfCup(work, account);
    Leagues::Admit(work, account, tournament);
    // Squad, formation and opponent stay empty: the player uses the usual squad and searches for
    // another player.
    return {.info = {.id = tournament, .title = Leagues::Title.french, .title_key = Leagues::Title.key},
            .config = work.settings.matches.rules};
}

TournamentMatch TournamentMatches::NextToSearch(Work& work, const std::string& account, const std::string& tournament) {
    // Refused before Next, which would return a computer opponent for the cup.
    if (tournament == Cups::Id) throw Refusal{"closed"};
    return Next(work, account, tournament);
}

std::optional<TournamentGain> TournamentMatches::Count(Work& work, const std::string& account,
                                                       const std::string& tournament, const TournamentResult& result) {
    if (tournament == Cups::Id) {
        // Only the cup gets the match id. An empty gain, here or from a league, is passed on as a
        // result that no longer counts.
        const auto gain = Cups::Count(work, account, result.goals, result.against, result.match);
        if (!gain) return {};
        return TournamentGain{{tournament, Cups::Title.french, gain->points, gain->total, gain->stage, Cups::Title.key},
                              gain->capped};
    }
    const auto gain = Leagues::Count(work, account, tournament, result.goals, result.against);
    if (!gain) return {};
    // Leagues have no stage, and `capped` keeps its default, false.
    return TournamentGain{{tournament, Leagues::Title.french, gain->points, gain->total, "", Leagues::Title.key}};
}

}  // namespace Vorlane
