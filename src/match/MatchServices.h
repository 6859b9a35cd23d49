#pragma once
// What a match asks of the rest of the game: who plays, with which squads and formations, and who hears the result. The
// meta game fills these slots; an empty one falls back to a match against the computer with generated squads.
//
// A filler that is replaced only for a while is put back by whoever replaced it, and one that goes away empties its
// slot only if the slot still holds it. Used on the main thread.

#include <functional>
#include <memory>
#include <optional>
#include <span>

#include "match/MatchContext.h"
#include "match/MatchOutcome.h"

namespace Vorlane::Match {

class IMatchContextProvider {
public:
    virtual ~IMatchContextProvider() = default;
    virtual std::optional<MatchContext> BuildContext() = 0;
};

class ISquadSource {
public:
    virtual ~ISquadSource() = default;
    /// `pions` holds every piece of the side, with the role that it plays.
    virtual std::optional<MatchLineup> BuildLineup(int teamId, std::span<const PionSlotRequest> pions) = 0;
};

class IMatchResultSink {
public:
    virtual ~IMatchResultSink() = default;
    virtual void OnMatchCompleted(const MatchOutcome& outcome) = 0;
};

struct MatchServices {
    static inline std::shared_ptr<IMatchResultSink> ResultSink;
    static inline std::shared_ptr<IMatchContextProvider> ContextProvider;
    static inline std::shared_ptr<ISquadSource> SquadSource;
    static inline std::function<std::optional<Formation>(int teamId)> FormationFor;

    // None of these throws, whatever the filler does: a service that fails counts as missing.
    static MatchContext BuildContextOrDefault();
    /// None when the choice is the scene's.
    static std::optional<Formation> ChosenFormation(int teamId);
    static MatchLineup BuildLineupOrDefault(int teamId, std::span<const PionSlotRequest> pions);
    static void PublishOutcome(const MatchOutcome& outcome);
    static void Reset();
};

}  // namespace Vorlane::Match
