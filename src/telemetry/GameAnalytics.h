#pragma once
// What the game tells about how it fares: `The<GameAnalytics>()`. Whoever has something to tell logs it and goes on;
// nothing here fails, waits or costs a frame. Events go out in batches once the server and the player allow it.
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
    /// The launch is the first event: ask for it before anything else does.
    GameAnalytics();

    void Log(std::string name, std::vector<EventParameter> parameters = {});
    /// With a record's fields as parameters.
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
    /// `key` is that of the loading step's text.
    void StartupStepStarted(std::string_view key);
    void StartupStepCompleted(std::string_view key, double durationMs);
    void StartupRetry(bool resumed);  // false: the player is asked to
    void NavigationReady();
    void StartupInterrupted();  // the game ends
    bool Starting() const { return starting; }

    // --- who allows it ---

    /// The player's own choice: yes, as long as nobody has touched the switch.
    static bool Allowed();
    void Allow(bool allowed);
    /// The server's.
    void Configure(bool enabled);
    bool MaySend() const { return timeline.MaySend(); }
    void ForgetAccount(bool preserveStartup);
    Event<> Changed;  // one of them decided

    /// The game may not come back: what waits goes out now, or else with the next start.
    void SendNow();

    /// Where they go: our own server, unless a store's library takes its place.
    std::function<Task<Outcome>(StatisticsBatch)> deliver;

private:
    void LogStep(const char* event);
    Task<> SendLater();
    void Send();
    void Keep() const;
    void Drop(const std::vector<GameEvent>& events);
    Task<> SendAll();
    Task<bool> SendSome();

    AnalyticsTimeline timeline;
    bool starting = true;
    std::string step = "launch";
    int stepIndex = 0;
    Task<> waiting, sending;
    size_t atOnce = AnalyticsTimeline::Most;
};

}  // namespace Vorlane
