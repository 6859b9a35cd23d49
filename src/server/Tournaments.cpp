#include "protocol/Tournaments.h"

#include "server/Procedures.h"
#include "server/Topics.h"

namespace Vorlane {
namespace {

TournamentList ListTournaments(Caller& caller, const Nothing&) {
    return {.ok = true, .now = caller.now};
}

}  // namespace

void AddTournaments(Procedures& procedures) {
    procedures.Add("tournaments_list", &ListTournaments);
}

}  // namespace Vorlane
