#pragma once
// What the server's topics work with. One call, or one event of the server's own, is one transaction: all that it does
// through its Work happens, or nothing of it.

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "server/Attempts.h"
#include "server/Chance.h"
#include "server/DayFiles.h"
#include "server/GoogleTokens.h"
#include "server/LiveChannels.h"
#include "server/ServerSettings.h"
#include "server/ServerTime.h"
#include "server/SlowHashes.h"
#include "server/Store.h"
#include "server/Tokens.h"

namespace Vorlane {

/// Thrown to refuse a call: whatever it did so far is undone. Game procedures answer "ok": false with the error, basic
/// ones the status.
struct Refusal {
    std::string error;
    int status = 400;
};

class PackShelf;

struct Mail {
    std::string to, code;

    VORLANE_RECORD(to, code)
};

/// The world outside: what the server can't do by itself. Without one, the calls that need it are refused.
/// They are asked from several threads at once.
struct ServerServices {
    std::function<void(const Mail&)> sendMail;  // must not wait for the mail to leave
    GoogleTokens::Check checkGoogleToken;       // may take its time
    std::shared_ptr<PackShelf> packs;           // what phones download
};

/// What one call waits for while others are served.
struct SlowAnswers {
    SlowHashes hashes;
    GoogleTokens google;
};

class MatchHall;

struct Work {
    Store& store;
    Chance& chance;
    const ServerSettings& settings;
    const ServerServices& services;
    LiveChannels& live;
    MatchHall& matches;
    SlowHashes& hashes;
    const GoogleTokens& google;
    const Tokens& tokens;
    Attempts& attempts;
    DayFiles& dayFiles;
    int64_t now;  // Unix seconds

    int64_t Today() const { return GameDay::Of(now); }
    /// The game day that an account's row was last used on. It may lie ahead: a clock that was set back brings nothing
    /// twice. More than one day ahead it came from a wrong clock, and `correction` sets it to today.
    int64_t LastDay(int64_t stored, const char* correction, const std::string& account) {
        if (stored <= Today() + 1) return stored;
        store.Run(correction, Today(), account);
        return Today();
    }
    /// For whatever can't be undone, such as messages to phones: done once the transaction is safe. Everybody waits for
    /// it, so it must be quick and leave the store to DoLater.
    void AfterCommit(std::function<void()> act) { afterwards.push_back(std::move(act)); }

    /// `who` names the person or address, and what is counted.
    void RefuseTooMany(const std::string& who, Attempts::Limit limit) const {
        if (attempts.Shut(who, now)) throw Refusal{"too_many", 429};
        attempts.Note(who, limit, now);
    }

    std::vector<std::function<void()>> afterwards;
};

/// Somebody's call. Who asks comes from the session alone, never from the body.
struct Caller : Work {
    std::string account;  // empty: nobody is signed in
    std::string session;
    std::string address;        // for limits: the first 64 bits of an IPv6 address; empty inside the game
    std::vector<Mail> mails;    // sent after the commit, while others are served
    bool secretAnswer = false;  // holds tokens: never stored for a repeated call
};

}  // namespace Vorlane
