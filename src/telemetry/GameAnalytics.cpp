/*
 * Collects usage events in a timeline and sends them in batches in the background. A logged event
 * first goes into the timeline; if sending is allowed, a short delay follows and then a loop that
 * runs until the timeline is empty or the permission is gone. Events leave the queue after a
 * delivery or a final rejection, and a JSON file carries them over to the next start. The startup
 * functions share the current step and log nothing once the startup has ended.
 */
#include "telemetry/GameAnalytics.h"

#include <algorithm>

#include "backend/Backend.h"
#include "base/Files.h"
#include "engine/Input.h"
#include "engine/Preferences.h"
#include "engine/Resources.h"
#include "engine/TaskTools.h"
#include "engine/Time.h"
#include "telemetry/GameCrashReports.h"

namespace Vorlane {
namespace {

constexpr float SendDelay = 3, RetryAfter = 30;  // seconds
constexpr const char* ConsentKey = "privacy.statistics";

struct StartupStep {
    std::string_view key, name;
    int index;
};
// The index gives the order in the startup funnel. Steps logged elsewhere continue it: 0 is the
// launch, 9 the start screen, 11 and 12 the home.
constexpr StartupStep Steps[] = {
    {"INIT_SAVELOCAL_LAUNCH", "local_save", 1}, {"INIT_LANG_LAUNCH", "language", 2},
    {"INIT_BACKEND_LAUNCH", "server_setup", 3}, {"INIT_CHECKUSER_LAUNCH", "authentication", 4},
    {"INIT_SAVE_LAUNCH", "cloud_save", 5},      {"INIT_LOADCLASSEMENT_LAUNCH", "leaderboard", 6},
    {"INIT_AUDIO_LAUNCH", "audio", 7},          {"INIT_UI_LAUNCH", "interface", 8}};

// An unlisted key is not an error: it is logged as "unknown" with index -1. The result then refers
// to the caller's text, so don't keep it longer than that.
StartupStep StepOf(std::string_view key) {
    const auto* found = std::ranges::find(Steps, key, &StartupStep::key);
    return found == std::end(Steps) ? StartupStep{key, "unknown", -1} : *found;
}

Files::Path QueueFile() {
    return Resources::DataFolder() / "statistics.json";
}

}  // namespace

// The first milestone also creates GameCrashReports. That works because its constructor doesn't
// ask for GameAnalytics in return.
GameAnalytics::GameAnalytics() : timeline(Time::RealNow()) {
    deliver = [](StatisticsBatch batch) -> Task<Outcome> {
        co_return (co_await Backend::Call("statistics_send", std::move(batch), RetryPolicy::ForStatistics())).outcome;
    };
    timeline.SetConsent(Allowed());
    const auto kept = FromJson<StatisticsBatch>(Files::ReadText(QueueFile()).value_or(""));
    if (kept) timeline.Restore(kept->events);
    StartupMilestone("launch", 0);
}

// One pending delay serves several events: with the first at 0 s and others at 1 s and 2 s, a
// single send starts at 3 s. Without permission the event is only handed to the timeline.
void GameAnalytics::Log(std::string name, std::vector<EventParameter> parameters) {
    timeline.Add(std::move(name), Time::RealNow(), std::move(parameters));
    if (MaySend() && (!waiting.Valid() || waiting.Done())) waiting = SendLater();
}

void GameAnalytics::Screen(const std::string& name) {
    The<GameCrashReports>().SetScreen(name);
    Log("screen_view", {{"screen_name", name}, {"screen_class", "Vorlane"}});
}

void GameAnalytics::AdRevenue(double value, const std::string& currency) {
    Log("rewarded_ad_paid", {{"value", value}, {"currency", currency}, {"ad_platform", "rewarded"}});
}

// --- the start ---

void GameAnalytics::LogStep(const char* event) {
    if (starting) Log(event, {{"step_name", step}, {"step_index", stepIndex}});
}

// The step is remembered because a later retry, wait or exit event reports where the startup
// stood.
void GameAnalytics::StartupMilestone(std::string_view name, int index) {
    if (!starting) return;
    step = name;
    stepIndex = index;
    The<GameCrashReports>().SetStartupStep(step);
    LogStep("startup_step");
}

void GameAnalytics::StartupStepStarted(std::string_view key) {
    const StartupStep begun = StepOf(key);
    StartupMilestone(begun.name, begun.index);
}

// Leaves the current step alone, as the next one may already have begun. A negative duration is
// logged as 0.
void GameAnalytics::StartupStepCompleted(std::string_view key, double durationMs) {
    if (!starting) return;
    const StartupStep done = StepOf(key);
    Log("startup_step_complete", {{"step_name", std::string(done.name)},
                                  {"step_index", done.index},
                                  {"duration_ms", std::max(0.0, durationMs)}});
}

void GameAnalytics::StartupRetry(bool resumed) {
    LogStep(resumed ? "startup_retry" : "startup_wait");
}

// The flag must fall last: the milestone is ignored once `starting` is false.
void GameAnalytics::NavigationReady() {
    if (!starting) return;
    StartupMilestone("navigation_ready", 12);
    Log("startup_complete");
    starting = false;
}

void GameAnalytics::StartupInterrupted() {
    LogStep("startup_exit");
}

// --- permission ---

bool GameAnalytics::Allowed() {
    return Preferences::Int(ConsentKey, 1) == 1;
}

// The preference is set first because GameCrashReports::Begin reads it through Allowed(). The
// queue is stored after the timeline knows the new consent, so that the file matches what the
// timeline still holds.
void GameAnalytics::Allow(bool allowed) {
    Preferences::Set(ConsentKey, allowed ? 1 : 0);
    Preferences::Flush();
    timeline.SetConsent(allowed);
    StoreQueue();
    if (allowed)
        The<GameCrashReports>().Begin();
    else
        The<GameCrashReports>().Forget();
    Changed();
}

// Also called by SendBatch when the server answers "disabled". Switching on starts the delayed
// send for events that were queued before the permission came.
void GameAnalytics::Configure(bool enabled) {
    timeline.SetServer(enabled);
    if (!enabled) StoreQueue();
    if (MaySend()) {
        if (!waiting.Valid() || waiting.Done()) waiting = SendLater();
        The<GameCrashReports>().SendKept();
    }
    Changed();
}

// With `preserveStartup` the startup goes on and the saved file stays untouched.
void GameAnalytics::ForgetAccount(bool preserveStartup) {
    timeline.ResetAccount(preserveStartup);
    if (preserveStartup) return;
    starting = false;
    StoreQueue();  // deletes the previous player's saved events
}

// --- sending ---

Task<> GameAnalytics::SendLater() {
    co_await Delay(SendDelay);
    Send();
}

// Saving comes first: the process may die before the delivery finishes.
void GameAnalytics::SendNow() {
    StoreQueue();
    Send();
}

// An empty queue deletes the file. The error code keeps a missing file from throwing.
void GameAnalytics::StoreQueue() const {
    const auto queued = timeline.Next(AnalyticsTimeline::Most);
    std::error_code nothingThere;
    if (queued.empty())
        std::filesystem::remove(QueueFile(), nothingThere);
    else
        Files::WriteAtomically(QueueFile(), ToJson(StatisticsBatch{Device::Version(), queued}));
}

/// Also removes them from the file, or the next start would send them again.
void GameAnalytics::Drop(const std::vector<GameEvent>& events) {
    timeline.Remove(events);
    if (std::error_code unknown; std::filesystem::exists(QueueFile(), unknown)) StoreQueue();
}

// Only one loop may run, since two would take the same events from the timeline and send them
// twice.
void GameAnalytics::Send() {
    if (!sending.Valid() || sending.Done()) sending = SendAll();
}

// The permission is checked again before each batch, so a withdrawal during a pause ends the loop.
Task<> GameAnalytics::SendAll() {
    while (timeline.MaySend() && timeline.Count() > 0)
        if (!co_await SendBatch()) co_await Delay(RetryAfter);
}

/// False: pause before the next try.
Task<bool> GameAnalytics::SendBatch() {
    // These are still in the timeline while the call runs; only Drop removes them, so a failed
    // delivery loses nothing.
    const auto events = timeline.Next(batchSize);
    const Outcome outcome = co_await deliver({Device::Version(), events});
    if (outcome) {
        Drop(events);
        batchSize = AnalyticsTimeline::Most;
        co_return true;
    }
    if (outcome.end == Outcome::Stale) co_return true;  // the account changed: the new configuration decides
    // No final answer, such as a lost connection: the same events go out again after the pause.
    if (outcome.end != Outcome::Refused || MayBeSentAgain(outcome.code)) co_return false;
    if (outcome.code == "disabled") {
        Configure(false);
        co_return true;
    }
    // The server rejects one of these events: halve the batch until that one is alone, then drop it.
    if (events.size() == 1) Drop(events);
    // A refused batch of 8 is retried as 4, 2 and 1. After the drop, 1 / 2 is 0, so the minimum
    // keeps the next batch at one event; its success restores the full size.
    batchSize = std::max<size_t>(1, events.size() / 2);
    co_return true;
}

}  // namespace Vorlane
