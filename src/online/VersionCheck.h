#pragma once
#include <string>

#include "engine/Task.h"
#include "protocol/MatchSearch.h"

namespace Vorlane {

/// Checks whether this version may still play online: `The<VersionCheck>()`. Asked before each online match.
class VersionCheck : public Tracked {
public:
    /// The version fields that every request for an online match starts with.
    static CompatibilityCall ThisGame();
    /// A request with these fields set.
    template <class Request>
    static Request FromThisGame() {
        Request request;
        static_cast<CompatibilityCall&>(request) = ThisGame();
        return request;
    }
    /// The text of `Failure` when the server can't be reached.
    static std::string Unreachable();
    /// The text for a refusal with UpdateRequired.
    static std::string UpdateRequiredText();

    Task<bool> Allowed();
    /// Whether a refusal's code means that an update is needed; if so, the player is told.
    bool DemandsUpdate(const std::string& reason);

    /// The error text of the last check; empty if it succeeded.
    const std::string& Failure() const { return failure; }
    Event<const std::string&> UpdateNeeded;  // the lowest allowed version; may be empty

private:
    void TellToUpdate(const std::string& minimum);

    std::string failure;
};

}  // namespace Vorlane
