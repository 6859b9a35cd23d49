/*
 * Signs the player in, keeps the tokens fresh and tells the rest of the game when the account
 * changes. Sign-ins, restored or new, end in SetSession, which swaps the tokens, raises the events
 * and stores the session; EndSession is its counterpart for leaving. Nearly everything waits for
 * the server, so each sign-in or logout takes a new number from `attempt`, and code that resumes
 * with an older number drops its result. `signingIn` makes ordinary calls wait, and
 * `accountChanges` lets them notice that their account is gone.
 */
#include "backend/BackendSession.h"

#include <algorithm>
#include <ctime>

#include "backend/Backend.h"
#include "backend/GameSave.h"
#include "backend/RetryPause.h"
#include "backend/ServerCalls.h"
#include "backend/ServerLink.h"
#include "base/Log.h"
#include "engine/Preferences.h"
#include "engine/SleeplessClock.h"
#include "engine/TaskTools.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "protocol/SessionToken.h"

namespace Vorlane {
namespace {

// Seconds.
constexpr int64_t RenewBefore = 300;      // an access token with less time left is renewed
constexpr int64_t MinimumLifetime = 600;  // assumed at least for a new token: this phone's clock may be wrong
constexpr float SignOutTimeout = 5;
constexpr float RetryAfter = 30;

/// The preference with the id of the account whose registration isn't finished.
constexpr const char* UnfinishedKey = "auth.begun-account";

// A session is returned only if its access token is readable and names an account, so callers can
// use the result of ReadToken on it without a check.
std::optional<SessionTokens> ReadSession(const ServerAnswer& answer) {
    if (answer.status != 200) return {};
    auto session = FromJson<SessionTokens>(answer.body);
    const auto claims = session ? ReadToken(session->access) : std::nullopt;
    return claims && !claims->uid.empty() ? session : std::nullopt;
}

// Zero for an unreadable token and negative for an expired one, so callers treat both as used up.
int64_t SecondsLeft(const std::string& token) {
    const auto claims = ReadToken(token);
    return claims ? claims->exp - int64_t(std::time(nullptr)) : 0;
}

/// Works during an outage too, and reports to `ServerLink` whether the server answered.
Task<ServerAnswer> RequestSession(std::string procedure, std::string body) {
    // Goes straight to ServerCalls. Backend::Call would first wait for the running sign-in, which
    // may itself be waiting for this answer.
    const ServerAnswer answer = co_await The<ServerCalls>().Send({.procedure = procedure, .body = std::move(body)});
    auto& link = The<ServerLink>();
    if (ServerCalls::Unreachable(answer)) {
        link.Failed(procedure, answer.status);
    } else {
        link.Succeeded(procedure);
        link.Found();
    }
    co_return answer;
}

// Counts a running sign-in for as long as the coroutine's frame lives, so each early co_return
// lowers the count too. WaitForSignIn would otherwise wait forever.
class ScopedCount {
public:
    explicit ScopedCount(int& count) : count(count) { ++count; }
    ~ScopedCount() { --count; }

private:
    int& count;
};

}  // namespace

BackendSession::BackendSession() {
    The<ServerLink>().AvailabilityChanged.Add(this, [this](bool available) {
        // `retrying` is set only after an automatic sign-in has failed, so a server that becomes
        // available doesn't start the first sign-in. This saves waiting for the next round of
        // RetrySignIn.
        if (available && retrying.Valid() && signingIn == 0 && !IsLoggedIn()) ConnectWithDevice(false);
    });
}

// --- signing in ---

Task<bool> BackendSession::ConnectWithDevice(bool userInitiated) {
    if (accountDeletionInProgress || (!userInitiated && AccountSessionState::RequiresSignIn())) co_return false;
    const ScopedCount running(signingIn);
    // If attempt 4 waits for an answer and a logout makes the number 5, attempt 4 finds the
    // difference when it resumes and returns false.
    const int thisAttempt = ++attempt;
    auto restored = RestoreResult::Failed;
    if (!AccountSessionState::RequiresSignIn()) restored = co_await RestoreSession(thisAttempt);
    bool signedIn = restored == RestoreResult::Restored;
    // Unreachable doesn't lead here, as the device sign-in needs the same server. Failed can also
    // mean that a newer attempt took over, hence the second check.
    if (restored == RestoreResult::Failed && thisAttempt == attempt) signedIn = co_await SignInWithDevice(thisAttempt);
    if (thisAttempt != attempt) co_return false;
    // Only one retry loop runs: when the loop itself called this method, `retrying` isn't done yet
    // and stays as it is.
    if (!signedIn && !userInitiated && (!retrying.Valid() || retrying.Done())) retrying = RetrySignIn();
    co_return signedIn;
}

/// Restores the session from the saved tokens without a request, unless they expire soon.
Task<BackendSession::RestoreResult> BackendSession::RestoreSession(int thisAttempt) {
    const UserSessionData& stored = The<GameSave>().Data().SessionData;
    const SessionTokens session{stored.KeyAuthToken, stored.KeyRefreshToken};
    const auto claims = ReadToken(session.access);
    if (!claims || claims->uid.empty()) co_return RestoreResult::Failed;

    const int64_t left = SecondsLeft(session.access);
    // With 5000 seconds left, the saved token is used without a request. With 120 left, a refresh
    // is tried, and if the server can't be reached the old token still serves. With none left, the
    // result is then Unreachable.
    if (left < RenewBefore && SecondsLeft(session.refresh) > 0) {
        const auto answer = co_await RequestSession("refresh", ToJson(RefreshCall{session.refresh}));
        if (thisAttempt != attempt) co_return RestoreResult::Failed;
        if (auto renewed = ReadSession(answer)) {
            SetSession(std::move(*renewed));
            co_return RestoreResult::Restored;
        }
        if (!ServerCalls::Unreachable(answer)) co_return RestoreResult::Failed;  // ended by the server
        if (left <= 0) co_return RestoreResult::Unreachable;
    }
    if (left <= 0) co_return RestoreResult::Failed;
    SetSession(session);
    co_return RestoreResult::Restored;
}

Task<bool> BackendSession::SignInWithDevice(int thisAttempt) {
    const std::string device = DeviceId();
    storageFull = !The<GameSave>().KeepsCredential();
    if (storageFull) co_return false;  // unsaved credential: the next start would lose the account
    const SaveData& save = The<GameSave>().Data();
    // Names the account that the save belongs to, but only if it has a club and the account isn't
    // marked as lost. Otherwise the field stays empty.
    const std::string expected = save.HasClub() && !accountLost ? save.cloudUserId : "";
    const auto answer = co_await RequestSession(
        "sign_in_device", ToJson(DeviceSignIn{.id = device, .create = true, .account = expected}));
    if (thisAttempt != attempt) co_return false;
    storageFull = answer.status == ServerAnswer::DiskFull;
    auto session = ReadSession(answer);
    if (!session) {
        LogWarning("[BackendSession] Device login failed: " + std::to_string(answer.status));
        const std::string refusal = FromJson<ServerError>(answer.body).value_or(ServerError{}).error;
        // Each of these sign-outs raises `attempt`, so ConnectWithDevice returns false without
        // starting the retry loop. Other failures leave the number alone and are retried.
        if (refusal == "deleted") SignOutBecauseOf(SignOutReason::AccountDeleted);
        if (refusal == "signed_out") SignOutBecauseOf(SignOutReason::NewPassword);
        if (refusal == "unknown") SignOutBecauseOf(SignOutReason::AccountLost);
        co_return false;
    }
    // Must come before SetSession: it moves the save to the new id, so the listeners of
    // AccountChanged find a save that already belongs to the account.
    const bool recovered = RecoverProfile(*session);
    if (session->created && !recovered) Preferences::Set(UnfinishedKey, ReadToken(session->access)->uid);
    SetSession(std::move(*session), recovered);
    // Must not be awaited: the rename goes through Backend::Call, which waits until no sign-in is
    // running, and this one is still counted.
    if (recovered) RecoverName(The<GameSave>().Data().savedProfiles->nickname);
    co_return true;
}

void BackendSession::SignOutBecauseOf(SignOutReason why) {
    if (why == SignOutReason::AccountDeleted)
        The<GameSave>().DeleteAccount(std::string(The<GameSave>().Data().cloudUserId));  // a copy: the save drops it
    // Set before EndSession, whose AccountChanged event makes GameSave forget the account unless
    // AccountLost is true. EndSession alone also leaves the stored sign-out mark unset and sends
    // no `sign_out`.
    accountLost = why == SignOutReason::AccountLost;
    if (accountLost)
        EndSession();
    else
        Logout();
    SignedOutByServer(why);
}

/// The game's own server lost its data and made a new account. The local profile moves there.
bool BackendSession::RecoverProfile(const SessionTokens& session) {
    SaveData& save = The<GameSave>().Data();
    if (!session.created || accountLost || save.signedOut || !save.savedProfiles || save.cloudUserId.empty())
        return false;
    save.cloudUserId = ReadToken(session.access)->uid;
    save.cloudBaseline.clear();
    save.cloudSent.clear();
    return true;
}

Task<> BackendSession::RecoverName(std::string name) {
    if (name.empty() || name == username) co_return;
    if (co_await Backend::Call("account_rename", RenameCall{name})) Renamed(name);
}

/// After an offline start, retries until the sign-in works.
Task<> BackendSession::RetrySignIn() {
    while (!IsLoggedIn() && !AccountSessionState::RequiresSignIn()) {
        co_await Delay(RetryPause(RetryAfter));
        if (signingIn == 0 && !IsLoggedIn() && The<ServerLink>().Available()) co_await ConnectWithDevice(false);
    }
}

Task<bool> BackendSession::BeginNewAccount() {
    Logout();  // replaces the credential, so that the sign-in creates an account
    // Logout has just required a sign-in by the player, so `false` would be turned away here. For
    // the same reason the saved tokens are not tried.
    if (!co_await ConnectWithDevice(true)) co_return false;
    Preferences::Set(UnfinishedKey, userId);
    Preferences::Flush();
    co_return true;
}

Task<bool> BackendSession::ResumeOrBeginNewAccount() {
    // No Logout here: it would clear `accountLost`, and GameSave would then forget the profile.
    if (accountLost) co_return co_await ConnectWithDevice(true);
    const SaveData& save = The<GameSave>().Data();
    const std::string unfinished = Preferences::Text(UnfinishedKey);
    if (!save.Owns(unfinished) || save.HasClub()) co_return co_await BeginNewAccount();
    if (IsLoggedIn()) co_return true;
    // Does this phone's credential still open that account?
    const auto answer = co_await RequestSession("sign_in_device", ToJson(DeviceSignIn{.id = DeviceId()}));
    if (ServerCalls::Unreachable(answer)) co_return false;
    auto session = ReadSession(answer);
    if (session && ReadToken(session->access)->uid == unfinished) co_return AdoptSession(std::move(*session));
    // The credential opens some other account. That session won't be used, so it is ended on the
    // server before a new account begins.
    if (session) Revoke(std::move(*session));
    co_return co_await BeginNewAccount();
}

bool BackendSession::AdoptSession(SessionTokens session, std::string credential) {
    const auto claims = ReadToken(session.access);
    if (!claims || claims->uid.empty() || accountDeletionInProgress) return false;
    // Makes a sign-in that is still waiting drop its result instead of replacing this session.
    ++attempt;
    if (!credential.empty()) The<GameSave>().Data().diviceID = std::move(credential);
    SetSession(std::move(session));
    return true;
}

// Needs a readable access token, as the claims are used unchecked. AccountChanging is raised while
// the fields still hold the old account, AccountChanged once they hold the new one. StoreSession
// comes after that, because it writes only if the save belongs to `userId`, and GameSave switches
// accounts during the event.
void BackendSession::SetSession(SessionTokens session, bool samePlayer) {
    const auto claims = ReadToken(session.access);
    const bool nobodyBefore = !IsLoggedIn(), other = claims->uid != userId;
    if (other && !nobodyBefore) {
        AccountChanging();
        ++accountChanges;
    }
    // A token with 3600 seconds left is renewed after 3300. If a fast clock shows 0 left, 600 are
    // assumed and the renewal comes after 300, not before every call.
    renewAt = SleeplessClock::Now() + double(std::max(SecondsLeft(session.access), MinimumLifetime) - RenewBefore);
    accountLost = false;
    tokens = std::move(session);
    userId = claims->uid;
    username = claims->name;
    if (other) RaiseAccountChanged(nobodyBefore || samePlayer);
    StoreSession();
    LoggedIn();
}

void BackendSession::RaiseAccountChanged(bool samePlayer) {
    The<GameSave>();  // must exist to receive the event
    AccountChanged(samePlayer);
}

std::string BackendSession::DeviceId() {
    std::string& device = The<GameSave>().Data().diviceID;
    if (device.empty()) device = SaveData::NewDeviceCredential();
    return device;
}

// --- the session in the save file ---

void BackendSession::StoreSession() {
    auto& save = The<GameSave>();
    SaveData& data = save.Data();
    // While a sign-in by the player is required, the tokens stay out of the save, so the next
    // start doesn't resume an account that was never remembered.
    if (AccountSessionState::RequiresSignIn() || !data.Owns(userId)) return;
    data.SessionData.KeyAuthToken = tokens.access;
    data.SessionData.KeyRefreshToken = tokens.refresh;
    if (!data.savedProfiles && !username.empty()) data.Username = username;
    save.Write();
}

bool BackendSession::RememberCurrentAccount() {
    SaveData& data = The<GameSave>().Data();
    if (!data.Owns(userId)) return false;
    // `StoreSession` makes it final: if the game is killed before, the next start resumes the new account.
    AccountSessionState::RememberSignIn();
    // The preference and this mark must both be cleared before StoreSession, which writes nothing
    // while RequiresSignIn is true.
    data.signedOut = false;
    StoreSession();
    Preferences::Remove(UnfinishedKey);
    return true;
}

void BackendSession::Renamed(std::string name) {
    username = std::move(name);
    // Passing the current token forces a refresh. The account id stays the same, so AccountChanged
    // isn't raised.
    Renew(tokens.access);
}

// --- signing out ---

void BackendSession::Logout() {
    // Cleared before EndSession, so that GameSave forgets the account instead of keeping it as a
    // lost one.
    accountLost = false;
    AccountSessionState::RequireSignIn();
    // A copy, because EndSession empties `tokens` and Revoke still needs them. Revoke isn't
    // awaited: the player is logged out here even if the server can't be reached.
    const SessionTokens previous = tokens;
    EndSession();
    if (!previous.access.empty()) Revoke(previous);
    LogInfo("[BackendSession] Logged out; automatic sign-in disabled.");
}

void BackendSession::EndSession() {
    if (IsLoggedIn()) AccountChanging();
    ++attempt;
    // Raised even if nobody was signed in, so calls still waiting for a sign-in end as Stale and
    // don't run under the next account.
    ++accountChanges;
    tokens = {};
    userId.clear();
    username.clear();
    RaiseAccountChanged(false);
}

Task<> BackendSession::Revoke(SessionTokens session) {
    const auto answer =
        co_await The<ServerCalls>().SendOnce({.procedure = "sign_out",
                                              .body = ToJson(SignOutCall{session.access, session.refresh}),
                                              .token = session.access,
                                              .timeout = SignOutTimeout});
    if (answer.status != 200)
        LogWarning("[BackendSession] Remote logout unavailable; local credentials removed: " +
                   std::to_string(answer.status));
}

// --- for calls ---

Task<> BackendSession::WaitForSignIn() {
    if (signingIn > 0) co_await Until([this] { return signingIn == 0; });
}

bool BackendSession::ExpiresSoon() const {
    return IsLoggedIn() && SleeplessClock::Now() > renewAt;
}

Task<bool> BackendSession::Renew(std::string usedToken) {
    if (tokens.access != usedToken) co_return IsLoggedIn();  // another call has renewed it already
    // Calls that find the token expired at the same time share one request: the first starts it,
    // the others wait for the same task.
    if (!renewing.Valid() || renewing.Done()) renewing = RenewNow();
    co_return co_await renewing;
}

Task<bool> BackendSession::RenewNow() {
    // Only reads the number: a renewal doesn't replace a sign-in, but a sign-in or logout makes
    // this renewal void.
    const int thisAttempt = attempt;
    const auto answer = co_await RequestSession("refresh", ToJson(RefreshCall{tokens.refresh}));
    if (thisAttempt != attempt) co_return false;
    auto session = ReadSession(answer);
    if (session && ReadToken(session->access)->uid == userId) {
        SetSession(std::move(*session));
        co_return true;
    }
    if (ServerCalls::Unreachable(answer)) co_return false;
    // With the saved tokens gone, RestoreSession fails at once and ConnectWithDevice goes on to
    // the device credential.
    The<GameSave>().Data().SessionData = {};  // the server ended the session
    co_return co_await ConnectWithDevice(true);
}

// --- signed out by the player ---

namespace {
constexpr const char* SignedOutKey = "auth.explicit-signout";
}

bool AccountSessionState::RequiresSignIn() {
    // One of the three is enough. The lost account is noted only in memory, so it doesn't block
    // the sign-in after a restart.
    return Preferences::Int(SignedOutKey) == 1 || The<GameSave>().Data().signedOut ||
           The<BackendSession>().AccountLost();
}
void AccountSessionState::RequireSignIn() {
    Preferences::Set(SignedOutKey, 1);
    Preferences::Flush();
}
void AccountSessionState::RememberSignIn() {
    Preferences::Remove(SignedOutKey);
    Preferences::Flush();
}

}  // namespace Vorlane
