#pragma once
#include <string>

#include "backend/Service.h"
#include "protocol/Adventure.h"

namespace Vorlane {

/// The campaign through the ten kingdoms: The<AdventureService>(). Its map can be opened, but its stages are closed, so
/// no request is sent.
class AdventureService : public Tracked {
public:
    AdventureService() { The<BackendSession>().AccountChanged.Add(this, &AdventureService::Forget); }

    static constexpr bool Available = false, MapAvailable = true;
    static constexpr int Stages = 3;  // of a kingdom

    static std::string ComingSoon();
    static std::string StageName(int kind);
    /// The opponent's team name in the player's language.
    static std::string OpponentOf(const AdventureStage& stage);

    const std::string& Error() const { return error; }
    Event<> Changed;
    /// Always refused with "coming_soon".
    Task<Outcome> Refresh();

    /// Remembers the stage to show after a match: the next one, if there is one.
    void Remember(const AdventureResult& result);
    /// Empty if the account has changed since that match.
    std::string ReturnStageId() const;

private:
    void Forget();
    std::string error, returnStage, returnUser;
};

}  // namespace Vorlane
