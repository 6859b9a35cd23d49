#include "backend/BackendSession.h"

#include <algorithm>
#include <ctime>

#include "backend/Backend.h"
#include "backend/GameSave.h"
#include "backend/ServerCalls.h"
#include "backend/ServerLink.h"
#include "base/Log.h"
#include "engine/Preferences.h"
#include "engine/TaskTools.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "protocol/SessionToken.h"

namespace Vorlane {
namespace {

constexpr int64_t ageingSeconds = 300;  // an access token with less time left is renewed
constexpr int64_t shortestLife = 600;   // assumed at least for a new token: this phone's clock may be wrong
constexpr float revokeSeconds = 5;      // timeout for telling the server about a logout
constexpr const char* begunKey = "auth.begun-account";
constexpr float tryAgainAfter = 30;  // seconds

std::optional<SessionTokens> ReadSession(const ServerAnswer& answer) {
    if (answer.status != 200) return {};
    auto session = FromJson<SessionTokens>(answer.body);
    const auto claims = session ? ReadToken(session->access) : std::nullopt;
    return claims && !claims->uid.empty() ? session : std::nullopt;
}

int64_t SecondsLeft(const std::string& token) {
    const auto claims = ReadToken(token);
    return claims ? claims->exp - int64_t(std::time(nullptr)) : 0;
}

/// Works during an outage too, and reports to `ServerLink` whether the server answered.
Task<ServerAnswer> AskForSession(std::string procedure, std::string body) {
    const ServerAnswer answer = co_await The<ServerCalls>().Ask({.procedure = procedure, .body = std::move(body)});
    if (ServerCalls::Unreachable(answer))
        The<ServerLink>().Lost(procedure, answer.status);
    else
        The<ServerLink>().Found();
    co_return answer;
}

class Counted {
public:
    explicit Counted(int& count) : count(count) { ++count; }
    ~Counted() { --count; }

private:
    int& count;
};

}  // namespace

BackendSession::BackendSession() {
    The<ServerLink>().AvailabilityChanged.Add(this, [this](bool available) {
        if (available && tryingLater.Valid() && signingIn == 0 && !IsLoggedIn()) ConnectWithDevice(false);
    });
}

// --- signing in ---

Task<bool> BackendSession::ConnectWithDevice(bool userInitiated) {
    if (accountDeletionInProgress || (!userInitiated && AccountSessionState::RequiresSignIn())) co_return false;
    const Counted underWay(signingIn);
    const int mine = ++attempt;
    auto restored = Restored::No;
    if (!AccountSessionState::RequiresSignIn()) restored = co_await RestoreSession(mine);
    bool entered = restored == Restored::Yes;
    if (restored == Restored::No && mine == attempt) entered = co_await SignInWithDevice(mine);
    if (!entered && mine == attempt && !userInitiated && (!tryingLater.Valid() || tryingLater.Done()))
        tryingLater = KeepTrying();
    co_return entered&& mine == attempt;
}

/// Restores the session from the saved tokens without a request, unless they expire soon.
Task<BackendSession::Restored> BackendSession::RestoreSession(int mine) {
    const UserSessionData& stored = The<GameSave>().Data().SessionData;
    const SessionTokens session{stored.KeyAuthToken, stored.KeyRefreshToken};
    const auto claims = ReadToken(session.access);
    if (!claims || claims->uid.empty()) co_return Restored::No;

    const int64_t left = SecondsLeft(session.access);
    if (left < ageingSeconds && SecondsLeft(session.refresh) > 0) {
        const auto answer = co_await AskForSession("refresh", ToJson(RefreshCall{session.refresh}));
        if (mine != attempt) co_return Restored::No;
        if (auto renewed = ReadSession(answer)) co_return Take(std::move(*renewed)), Restored::Yes;
        if (!ServerCalls::Unreachable(answer)) co_return Restored::No;  // ended by the server
        if (left <= 0) co_return Restored::Unreachable;
    }
    if (left <= 0) co_return Restored::No;
    Take(session);
    co_return Restored::Yes;
}

Task<bool> BackendSession::SignInWithDevice(int mine) {
    const std::string device = DeviceId();
    storageFull = !The<GameSave>().KeepsCredential();
    if (storageFull) co_return false;  // unsaved credential: the next start would lose the account
    const auto answer = co_await AskForSession("sign_in_device", ToJson(DeviceSignIn{.id = device, .create = true}));
    if (mine != attempt) co_return false;
    storageFull = answer.status == ServerAnswer::DiskFull;
    auto session = ReadSession(answer);
    if (!session) {
        LogWarning("[BackendSession] Device login failed: " + std::to_string(answer.status));
        const std::string refusal = FromJson<ServerError>(answer.body).value_or(ServerError{}).error;
        if (refusal == "deleted") Dismiss(Dismissal::Deletion);
        if (refusal == "signed_out") Dismiss(Dismissal::NewPassword);
        co_return false;
    }
    const bool takenBack = TakeBackProfile(*session);
    if (session->created && !takenBack) Preferences::Set(begunKey, ReadToken(session->access)->uid);
    Take(std::move(*session), takenBack);
    if (takenBack) TakeBackName(The<GameSave>().Data().savedProfiles->nickname);
    co_return true;
}

void BackendSession::Dismiss(Dismissal why) {
    if (why == Dismissal::Deletion) The<GameSave>().EraseAccount(std::string(The<GameSave>().Data().cloudUserId));
    Logout();
    Dismissed(why);
}

/// The server made a new account although this phone already had one, so it lost the old one. The local profile moves
/// to the new account.
bool BackendSession::TakeBackProfile(const SessionTokens& session) {
    SaveData& save = The<GameSave>().Data();
    if (!session.created || save.signedOut || !save.savedProfiles || save.cloudUserId.empty()) return false;
    save.cloudUserId = ReadToken(session.access)->uid;
    save.cloudBaseline.clear();
    save.cloudSent.clear();
    return true;
}

Task<> BackendSession::TakeBackName(std::string name) {
    if (name.empty() || name == username) co_return;
    if (co_await Backend::Call("account_rename", RenameCall{name})) Renamed(name);
}

/// After an offline start, retries until the sign-in works.
Task<> BackendSession::KeepTrying() {
    while (!IsLoggedIn() && !AccountSessionState::RequiresSignIn()) {
        co_await Delay(tryAgainAfter);
        if (signingIn == 0 && !IsLoggedIn() && The<ServerLink>().Available()) co_await ConnectWithDevice(false);
    }
}

Task<bool> BackendSession::BeginNewAccount() {
    Logout();  // replaces the credential, so that the sign-in creates an account
    const bool entered = co_await ConnectWithDevice(true);
    if (entered) Preferences::Set(begunKey, userId), Preferences::Flush();
    co_return entered;
}

Task<bool> BackendSession::GoOnWithNewAccount() {
    const SaveData& save = The<GameSave>().Data();
    const bool played = save.savedProfiles && save.savedProfiles->idEquipe > 0;
    const std::string begun = Preferences::Text(begunKey);
    if (!save.Owns(begun) || played) co_return co_await BeginNewAccount();
    if (IsLoggedIn() && !loginUnanswered) co_return true;
    // Does this phone's credential still open that account?
    const auto answer = co_await AskForSession("sign_in_device", ToJson(DeviceSignIn{.id = DeviceId()}));
    if (ServerCalls::Unreachable(answer)) co_return false;
    auto session = ReadSession(answer);
    if (session && ReadToken(session->access)->uid == begun) co_return AdoptSession(std::move(*session));
    if (session) Revoke(std::move(*session));
    co_return co_await BeginNewAccount();
}

bool BackendSession::AdoptSession(SessionTokens session) {
    const auto claims = ReadToken(session.access);
    if (!claims || claims->uid.empty() || accountDeletionInProgress) return false;
    ++attempt;
    Take(std::move(session));
    return true;
}

void BackendSession::Take(SessionTokens session, bool keepsProfile) {
    const auto claims = ReadToken(session.access);
    const bool nobodyBefore = !IsLoggedIn(), other = claims->uid != userId;
    if (other && !nobodyBefore) {
        Leaving();
        ++departures;
    }
    ageingAt = Time::SinceStart() + double(std::max(SecondsLeft(session.access), shortestLife) - ageingSeconds);
    tokens = std::move(session);
    userId = claims->uid;
    username = claims->name;
    if (other) ForgetCaches(nobodyBefore || keepsProfile);
    StoreSession();
    LoggedIn();
}

void BackendSession::ForgetCaches(bool samePlayer) {
    The<GameSave>();  // must exist to receive the event
    AccountForgotten(samePlayer);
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
    data.signedOut = false;
    StoreSession();
    Preferences::Remove(begunKey);
    return true;
}

void BackendSession::Renamed(std::string name) {
    username = std::move(name);
    Renew(tokens.access);
}

// --- signing out ---

void BackendSession::Logout() {
    if (IsLoggedIn()) Leaving();
    AccountSessionState::RequireSignIn();
    ++attempt;
    ++departures;
    loginUnanswered = false;  // the credential is replaced, too
    const SessionTokens previous = std::exchange(tokens, {});
    userId.clear();
    username.clear();
    ForgetCaches(false);
    if (!previous.access.empty()) Revoke(previous);
    LogInfo("[BackendSession] Logged out; automatic sign-in disabled.");
}

Task<> BackendSession::Revoke(SessionTokens session) {
    const auto answer = co_await The<ServerCalls>().Try({.procedure = "sign_out",
                                                         .body = ToJson(SignOutCall{session.access, session.refresh}),
                                                         .token = session.access,
                                                         .timeout = revokeSeconds});
    if (answer.status != 200)
        LogWarning("[BackendSession] Remote logout unavailable; local credentials removed: " +
                   std::to_string(answer.status));
}

// --- for calls ---

Task<> BackendSession::Settled() {
    if (signingIn > 0) co_await Until([this] { return signingIn == 0; });
}

bool BackendSession::Ageing() const {
    return IsLoggedIn() && Time::SinceStart() > ageingAt;
}

Task<bool> BackendSession::Renew(std::string usedToken) {
    if (tokens.access != usedToken) co_return IsLoggedIn();  // another call has renewed it already
    if (!renewing.Valid() || renewing.Done()) renewing = RenewNow();
    co_return co_await renewing;
}

Task<bool> BackendSession::RenewNow() {
    const int before = attempt;
    const auto answer = co_await AskForSession("refresh", ToJson(RefreshCall{tokens.refresh}));
    if (before != attempt) co_return false;
    auto session = ReadSession(answer);
    if (session && ReadToken(session->access)->uid == userId) {
        Take(std::move(*session));
        co_return true;
    }
    if (ServerCalls::Unreachable(answer)) co_return false;
    The<GameSave>().Data().SessionData = {};  // the server ended the session
    co_return co_await ConnectWithDevice(true);
}

// --- signed out by the player ---

namespace {
constexpr const char* signedOutKey = "auth.explicit-signout";
}

bool AccountSessionState::RequiresSignIn() {
    return Preferences::Int(signedOutKey) == 1 || The<GameSave>().Data().signedOut;
}
void AccountSessionState::RequireSignIn() {
    Preferences::Set(signedOutKey, 1);
    Preferences::Flush();
}
void AccountSessionState::RememberSignIn() {
    Preferences::Remove(signedOutKey);
    Preferences::Flush();
}

}  // namespace Vorlane
