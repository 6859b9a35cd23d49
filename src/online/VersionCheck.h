#pragma once
#include <string>

#include "engine/Task.h"
#include "protocol/MatchSearch.h"

namespace Vorlane {

/// Whether this version of the game may still meet others: `The<VersionCheck>()`. Asked before each way into an online
/// match.
class VersionCheck : public Tracked {
public:
    /// What every question about an online match begins with.
    static CompatibilityCall ThisGame();
    /// What `Failure` says when nobody answered: whether this game may play was never the player's question.
    static std::string Unreachable();
    /// What a refusal with UpdateRequired reads as.
    static std::string TooOld();

    Task<bool> Allowed();
    /// Whether a refusal means that only a newer version would be let in; the player is told then.
    bool Refuses(const std::string& reason);

    /// The last check's reason in the player's words; empty after a good one.
    const std::string& Failure() const { return failure; }
    Event<const std::string&> UpdateNeeded;  // the lowest version that is let in; may be empty

private:
    void DemandUpdate(const std::string& minimum);

    std::string failure;
};

}  // namespace Vorlane
