/*
 * Answers the phone's calls about tournaments by handing them to the cup or the leagues, always
 * for the account of the session. Failures leave as a Refusal thrown on the way, so reaching the
 * end of a handler means success.
 */
#include "protocol/Tournaments.h"

#include "server/Cups.h"
#include "server/Leagues.h"
#include "server/Procedures.h"
#include "server/Topics.h"

namespace Vorlane {
namespace {

TournamentList List(Caller& caller, const Nothing&) {
    return {.ok = true,
            .now = caller.now,
            .tournaments = {Cups::Describe(caller, caller.account), Leagues::Describe(caller, caller.account)}};
}

TournamentReply Join(Caller& caller, const TournamentCall& call) {
    if (call.id == Cups::Id)
        Cups::Join(caller, caller.account);
    else
        Leagues::Join(caller, caller.account, call.id);
    return {.ok = true};
}

TournamentReply SetFormation(Caller& caller, const CupFormationCall& call) {
    // Leagues have no formation of their own to set.
    if (call.id != Cups::Id) throw Refusal{"closed"};
    Cups::SetFormation(caller, caller.account, call);
    return {.ok = true};
}

}  // namespace

void AddTournaments(Procedures& procedures) {
    procedures.Add("tournaments_list", &List);
    procedures.Add("tournament_join", &Join);
    procedures.Add("cpu_tournament_formation", &SetFormation);
}

}  // namespace Vorlane
