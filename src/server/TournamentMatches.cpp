#include "server/TournamentMatches.h"

namespace Vorlane {

TournamentMatch TournamentMatches::Next(Work&, const std::string&, const std::string&) {
    throw Refusal{"closed"};
}

std::optional<TournamentGain> TournamentMatches::Count(Work&, const std::string&, const std::string&,
                                                       const TournamentResult&) {
    return {};
}

}  // namespace Vorlane
