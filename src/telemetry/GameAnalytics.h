#pragma once
// Usage statistics: `The<GameAnalytics>()`. Logging never fails, waits or slows a frame. Events are sent in batches
// once server and player allow it.
//
//     The<GameAnalytics>().Log("match_goal", {{"side", "local"}, {"score", 3}});

#include <functional>
#include <string_view>

#include "base/Outcome.h"
#include "engine/Task.h"
#include "telemetry/AnalyticsTimeline.h"

namespace Vorlane {

class GameAnalytics : public Tracked {
public:
    /// Logs the launch as the first event, so create it before anything else logs.
    GameAnalytics();

    void Log(std::string name, std::vector<EventParameter> parameters = {});
    /// Uses the record's fields as parameters.
    template <class Record>
    requires requires(const Record& record) {
        record.VisitFields([](const char*, const auto&) {});
    }
    void Log(std::string name, const Record& record) {
        std::vector<EventParameter> parameters;
        record.VisitFields([&](const char* key, const auto& value) { parameters.emplace_back(key, value); });
        Log(std::move(name), std::move(parameters));
    }
    void Screen(const std::string& name);
    void AdRevenue(double value, const std::string& currency);

    // --- the start, from the launch until the home is ready ---

    void StartupMilestone(std::string_view step, int index);
    /// `key` is the text key of the loading step.
    void StartupStepStarted(std::string_view key);
    void StartupStepCompleted(std::string_view key, double durationMs);
    void StartupRetry(bool resumed);  // false: the player is asked to retry
    void NavigationReady();
    void StartupInterrupted();  // the game ends
    bool Starting() const { return starting; }

    // --- permission ---

    /// The player's setting; on by default.
    static bool Allowed();
    void Allow(bool allowed);
    /// The server's setting.
    void Configure(bool enabled);
    bool MaySend() const { return timeline.MaySend(); }
    void ForgetAccount(bool preserveStartup);
    Event<> Changed;  // player or server changed the permission

    /// The game may be killed soon: saves the queued events and tries to send them.
    void SendNow();

    /// Sends a batch, by default to our own server.
    std::function<Task<Outcome>(StatisticsBatch)> deliver;

private:
    void LogStep(const char* event);
    Task<> SendLater();
    void Send();
    void StoreQueue() const;
    void Drop(const std::vector<GameEvent>& events);
    Task<> SendAll();
    Task<bool> SendBatch();

    AnalyticsTimeline timeline;
    bool starting = true;
    std::string step = "launch";
    int stepIndex = 0;
    Task<> waiting, sending;
    size_t batchSize = AnalyticsTimeline::Most;
};

}  // namespace Vorlane
