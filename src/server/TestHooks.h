#pragma once
#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "protocol/ServerTransport.h"
#include "referee/MatchTerms.h"
#include "server/Work.h"

namespace Vorlane {

class ScriptedOpponent;
class Server;

/// Test hooks of a server: lose calls and answers, move its clock, grant money. Exists only with ServerOptions::faults.
class TestHooks {
public:
    explicit TestHooks(Server& server);
    ~TestHooks();

    /// By name, with a JSON object: "fail", "delay", "drop_live", "delete", "reset", "down", "clock", "seed", "grant",
    /// "reward", "outbox", "verify_ad", "settings", "play", "adventure". Unknown names and unreadable objects answer
    /// 400.
    ServerAnswer Hook(const std::string& name, const std::string& body);

    struct Failure {
        std::string procedure;
        std::string how;  // "request_lost", "reply_lost", or a status such as "503"; for "media", "cut" or "damaged"
        int times = 1;

        VORLANE_RECORD(procedure, how, times)
    };
    void Fail(Failure failure);
    struct Delay {
        std::string procedure;  // or "live"; empty: all
        double seconds = 0;

        VORLANE_RECORD(procedure, seconds)
    };
    void Slow(Delay delay);
    void Down(double seconds);
    void Advance(double seconds);

    // For the server and its listeners.
    bool IsDown() const;
    double DelayOf(const std::string& procedure) const;  // seconds
    double ClockShift() const { return clockShift; }
    /// Returns the next failure set for this procedure and uses it up; empty when there is none.
    std::string Take(const std::string& procedure);
    void Keep(const Mail& mail);
    /// The campaign match that a test has set in place of the next match against a bot.
    std::optional<CampaignTrial> TakeCampaign();
    /// Call it every 50 ms: lets simulated opponents play.
    void Beat();

private:
    struct Grant;
    ServerAnswer Give(const Grant& grant);
    ServerAnswer Play(const std::string& body);
    ServerAnswer Verify(const std::string& ticket);
    ServerAnswer Change(const std::string& settings);

    Server& server;
    mutable std::mutex gate;
    std::vector<Failure> failures;
    std::map<std::string, double> delays;
    std::vector<Mail> outbox;
    std::optional<CampaignTrial> campaign;
    std::vector<std::shared_ptr<ScriptedOpponent>> players;
    std::atomic<double> clockShift = 0, downUntil = 0;
};

}  // namespace Vorlane
