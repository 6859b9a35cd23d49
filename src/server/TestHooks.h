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

/// Test hooks of a server: lose calls and answers, move its clock, grant money. Exists only with
/// ServerOptions::testHooks.
class TestHooks {
public:
    explicit TestHooks(Server& server);
    ~TestHooks();

    /// Calls a hook with a JSON object: "fail", "delay", "drop_live", "delete", "lose", "reset", "down", "clock",
    /// "seed", "grant", "reward", "outbox", "verify_ad", "settings", "play", "adventure". Answers 400 for an unknown
    /// name or an unreadable object.
    ServerAnswer Call(const std::string& hook, const std::string& body);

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

    // For the server and its listeners.
    bool IsDown() const;
    double DelayOf(const std::string& procedure) const;  // seconds
    double ClockShift() const { return clockShift; }
    /// Returns Failure::how of the next failure set for this procedure, and counts it; empty when there is none.
    std::string TakeFailure(const std::string& procedure);
    void AddToOutbox(const Mail& mail);
    std::string LastCode() const;  // of the last mail; empty when there is none
    /// The token "google:ada" signs in the Google user "ada".
    static std::optional<GoogleIdentity> OwnerOfGoogleToken(const std::string& token);
    /// The campaign match that a test has set in place of the next match against a bot.
    std::optional<CampaignTrial> TakeCampaign();
    /// Call it every 50 ms: lets simulated opponents play.
    void Tick();

private:
    struct Grant;
    ServerAnswer Give(const Grant& grant);
    ServerAnswer AddOpponent(const std::string& body);
    ServerAnswer VerifyTicket(const std::string& ticket);
    ServerAnswer ChangeSettings(const std::string& settings);

    Server& server;
    mutable std::mutex mutex;
    std::vector<Failure> failures;
    std::map<std::string, double> delays;  // seconds, by procedure
    std::vector<Mail> outbox;
    std::optional<CampaignTrial> campaign;
    std::vector<std::shared_ptr<ScriptedOpponent>> opponents;
    std::atomic<double> clockShift = 0, downUntil = 0;  // seconds
};

}  // namespace Vorlane
