/*
 * Asks the filled service slots for what a match needs and supplies a default when a slot is empty
 * or its service throws. Each call copies the slot first and then runs through `Guarded`, which
 * turns an exception into a log entry and an empty answer.
 */
#include "match/MatchServices.h"

#include <exception>
#include <string>

#include "base/Log.h"
#include "match/ProceduralSquadSource.h"

namespace Vorlane::Match {

/// What the service answers, or an empty answer when it fails.
template <class Ask>
static auto Guarded(const char* service, Ask ask) -> decltype(ask()) {
    try {
        return ask();
    } catch (const std::exception& failure) {
        LogError(std::string("[MatchServices] ") + service + " : " + failure.what());
    } catch (...) {
        LogError(std::string("[MatchServices] ") + service);
    }
    // Also valid when `ask` returns nothing, as for the result sink.
    return decltype(ask())();
}

// Each service is held while it answers: it may empty or replace its own slot.

MatchContext MatchServices::BuildContextOrDefault() {
    const auto provider = ContextProvider;
    if (!provider) return {};
    // A provider that answers with none and one that throws both end in the default context.
    return Guarded("ContextProvider", [&] { return provider->BuildContext(); }).value_or(MatchContext{});
}

std::optional<Formation> MatchServices::ChosenFormation(int teamId) {
    const auto choose = FormationFor;
    if (!choose) return {};
    return Guarded("FormationFor", [&] { return choose(teamId); });
}

MatchLineup MatchServices::BuildLineupOrDefault(int teamId, std::span<const PionSlotRequest> pions) {
    const auto source = SquadSource;
    // The extra optional tells two cases apart: a source that answers with none yields an empty
    // lineup, which is used as it is, while one that throws yields no lineup at all.
    const auto ask = [&] { return std::optional(source->BuildLineup(teamId, pions).value_or(MatchLineup{})); };
    if (source)
        if (const auto lineup = Guarded("SquadSource", ask)) return *lineup;
    // Reached without a source or after its failure, so the side still gets generated players.
    return ProceduralSquadSource().BuildLineup(teamId, pions).value_or(MatchLineup{});
}

void MatchServices::PublishOutcome(const MatchOutcome& outcome) {
    const auto sink = ResultSink;
    if (sink) Guarded("ResultSink", [&] { sink->OnMatchCompleted(outcome); });
}

void MatchServices::Reset() {
    ResultSink = nullptr;
    ContextProvider = nullptr;
    SquadSource = nullptr;
    FormationFor = nullptr;
}

}  // namespace Vorlane::Match
