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

/// Notes on where the game failed: `The<GameCrashReports>()`. They say where the player was and which code ran, never
/// who it was. A note stays on the phone until server and player let it go.
class GameCrashReports : public Tracked {
public:
    GameCrashReports();
    ~GameCrashReports();

    /// Once, at the start: notes what the last game died of, and watches over this one.
    void Begin();

    // --- where the player is ---
    void SetScene(const std::string& scene);
    void SetScreen(const std::string& screen) { Set("screen", screen); }
    void SetStartupStep(const std::string& step) { Set("startup_step", step); }
    void SetMatchContext(const std::string& mode, const std::string& opponent, const std::string& connection);
    void ClearMatchContext() { SetMatchContext("none", "none", "none"); }

    /// A failure that the game has survived; the newest eight are kept. `stage` names what was being done. Those that
    /// the engine catches are recorded by themselves, once a start.
    void RecordHandled(const std::exception_ptr& exception, std::string stage);

    const std::vector<CrashNote>& Kept() const { return kept; }
    /// Once they may go. One after the other: what the server refuses three times is dropped.
    void SendKept();
    /// The player wants none of this.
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
