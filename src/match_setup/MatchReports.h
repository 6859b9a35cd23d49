#pragma once
#include <memory>

#include "engine/Component.h"
#include "telemetry/MatchAnalyticsSession.h"

namespace Vorlane {

/// On a match's object: tells statistics and crash notes which match is being played.
class MatchReports : public Component {
public:
    /// Every match that starts from now on has one.
    static void Install();

private:
    void OnDestroyed() override { End(); }
    void Begin();
    void End();

    std::unique_ptr<MatchAnalyticsSession> session;
};

}  // namespace Vorlane
