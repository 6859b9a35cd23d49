#pragma once
#include <exception>
#include <functional>
#include <map>
#include <set>
#include <string>

#include "base/Outcome.h"
#include "engine/Task.h"
#include "protocol/Telemetry.h"

namespace Vorlane {

/// Reports crashes and caught exceptions: `The<GameCrashReports>()`. A note has the place in the game and the stack
/// trace, but no identity. It stays on the phone until server and player allow sending.
class GameCrashReports : public Tracked {
public:
    GameCrashReports();
    ~GameCrashReports();

    /// Reads the last run's crash note and watches for new crashes. Called at startup and when the player allows it.
    void Begin();

    // --- where the player is ---
    void SetScene(const std::string& scene);
    void SetScreen(const std::string& screen) { Set("screen", screen); }
    void SetStartupStep(const std::string& step) { Set("startup_step", step); }
    void SetMatchContext(const std::string& mode, const std::string& opponent, const std::string& connection);
    void ClearMatchContext() { SetMatchContext("none", "none", "none"); }

    /// Records an exception that the game survived; `stage` names the operation. The newest eight notes are kept.
    /// Exceptions that the engine catches are recorded automatically, once per run.
    void RecordHandled(const std::exception_ptr& exception, std::string stage);

    const std::vector<CrashNote>& Kept() const { return kept; }
    /// Sends the notes one by one if allowed. A note that the server refuses three times is dropped.
    void SendKept();
    /// The player withdrew the permission: deletes the notes and stops watching.
    void Forget();

    std::function<Task<Outcome>(CrashBatch)> deliver;

private:
    static constexpr size_t Most = 8;

    void RecordOnce(const std::exception_ptr& exception, const std::string& place);
    void Set(const std::string& key, const std::string& value);
    void Keep(CrashNote note);
    void Write() const;
    Task<> SendAll();

    std::map<std::string, std::string> context;
    std::vector<CrashNote> kept;     // oldest first
    std::set<std::string> recorded;  // by place and message
    Task<> sending;
    bool begun = false;
};

}  // namespace Vorlane
