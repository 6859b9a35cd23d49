#pragma once
#include <memory>

#include "engine/Component.h"
#include "telemetry/MatchAnalyticsSession.h"

namespace Vorlane {

/// Tells analytics and crash reports which match is being played.
class MatchReports : public Component {
public:
    /// Adds one to every match that starts from now on.
    static void Install();

private:
    void OnDestroyed() override { End(); }
    void Begin();
    void End();

    std::unique_ptr<MatchAnalyticsSession> session;
};

}  // namespace Vorlane
