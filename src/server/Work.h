#pragma once
// What the server's procedures work with. Each call, and each job of the server itself, is one transaction: when it
// throws, all its changes are rolled back.

#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "protocol/GameDay.h"
#include "server/Attempts.h"
#include "server/DayFiles.h"
#include "server/DeletedAccounts.h"
#include "server/GoogleTokens.h"
#include "server/LiveChannels.h"
#include "server/RandomSource.h"
#include "server/ServerSettings.h"
#include "server/SlowHashes.h"
#include "server/Store.h"
#include "server/Tokens.h"

namespace Vorlane {

/// Throw it to refuse a call and roll back its changes. If the procedure's answer has an "ok" field, the phone gets
/// status 200 with "ok": false and the error; otherwise it gets this status and the error.
struct Refusal : std::exception {
    explicit Refusal(std::string error, int status = 400, int64_t seconds = 0)
        : error(std::move(error)), status(status), seconds(seconds) {}
    const char* what() const noexcept override { return error.c_str(); }

    std::string error;
    int status;
    int64_t seconds;  // until a new attempt makes sense; sent if the procedure's answer has such a field
};

class DownloadPacks;

struct Mail {
    static constexpr int CodeMinutes = 15;  // for which the code is valid

    std::string to, code;

    VORLANE_RECORD(to, code)
};

/// External services, called from several threads at once. Calls that need a missing one are refused.
struct ServerServices {
    std::function<void(const Mail&)> sendMail;  // must return at once
    GoogleTokens::Check checkGoogleToken;       // may take seconds
    std::shared_ptr<DownloadPacks> packs;       // pictures that phones download
};

/// Results of slow work for one call, made outside the store's lock.
struct SlowResults {
    SlowHashes hashes;
    GoogleTokens google;
};

class RunningMatches;

struct Work {
    Store& store;
    RandomSource& random;
    const ServerSettings& settings;
    const ServerServices& services;
    LiveChannels& live;
    RunningMatches& matches;
    SlowHashes& hashes;
    const GoogleTokens& google;
    const Tokens& tokens;
    Attempts& attempts;
    DayFiles& dayFiles;
    const DeletedAccounts& deletedAccounts;
    int64_t now;  // Unix seconds

    int64_t Today() const { return GameDay::Of(now); }
    /// Checks `stored`, the game day of an account's last gift or payment. It may be tomorrow after the clock was set
    /// back: then nothing is given twice. A later day comes from a wrong clock: `correction` (SQL) stores today.
    int64_t LastDay(int64_t stored, const char* correction, const std::string& account) {
        if (stored <= Today() + 1) return stored;
        store.Run(correction, Today(), account);
        return Today();
    }
    /// For actions that can't be rolled back, such as messages to phones: they run once the commit is on the disk.
    /// Other calls wait for them, so they must be quick, and use the store only through DoLater.
    void AfterCommit(std::function<void()> act) { afterCommit.push_back(std::move(act)); }

    /// Each key tells what is counted, and for which account or address.
    void RefuseWhenLocked(const Attempts::Limits& limits, const char* error = "locked") const {
        if (const int64_t seconds = attempts.LockedFor(limits, now)) throw Refusal{error, 429, seconds};
    }
    void RefuseTooMany(const Attempts::Limits& limits) const {
        RefuseWhenLocked(limits, "too_many");
        attempts.Add(limits, now);
    }

    std::vector<std::function<void()>> afterCommit;
};

/// A client's call. The account comes from the session, never from the body.
struct Caller : Work {
    std::string account;  // empty: nobody is signed in
    std::string session;
    std::string address;        // for limits: the first 56 bits of an IPv6 address; empty inside the game
    std::vector<Mail> mails;    // sent after the commit, outside the lock
    bool secretAnswer = false;  // contains tokens: never stored for repeated calls
};

}  // namespace Vorlane
