#pragma once
#include "engine/Task.h"
#include "protocol/Accounts.h"

namespace Vorlane {

/// The signed-in account: `The<BackendSession>()`. `ConnectWithDevice` signs in with the saved tokens or the device
/// credential, and keeps retrying while the server is unreachable. After a logout, only the player can sign in again.
///
/// Services don't need it: `Backend::Call` waits for a sign-in and drops replies meant for a previous account.
class BackendSession : public Tracked {
public:
    BackendSession();

    const std::string& UserId() const { return userId; }  // empty when nobody is signed in
    const std::string& Username() const { return username; }
    const std::string& AccessToken() const { return tokens.access; }
    bool IsLoggedIn() const { return !userId.empty(); }

    /// How often an account was left. If it went up during a request, the reply belongs to the previous account.
    int AccountChanges() const { return accountChanges; }
    /// Raised just before the account changes, while requests under its name still work.
    Event<> AccountChanging;
    /// Cached data of the previous account must be dropped. True when nobody was signed in before, or the server
    /// re-created a lost account: a loaded profile then stays in use.
    Event<bool> AccountChanged;
    enum class SignOutReason { NewPassword, AccountDeleted, AccountLost };
    /// The server refuses this phone because the password was changed or the account deleted on another phone, or
    /// because it doesn't know the account any more. Only a deletion also erases the local profile.
    Event<SignOutReason> SignedOutByServer;
    /// Also raised when the same player gets a new session.
    Event<> LoggedIn;

    // --- signing in ---

    /// False when it failed, or when a later sign-in or logout replaced it.
    Task<bool> ConnectWithDevice(bool userInitiated);
    /// Logs out, then signs in to a new account.
    Task<bool> BeginNewAccount();
    /// Resumes an interrupted registration, whose name is already taken; otherwise begins a new account.
    Task<bool> ResumeOrBeginNewAccount();
    /// Switches to a session opened by a password or another sign-in, with the `credential` that now opens its account;
    /// empty: the present one. False when its token is unreadable or an account deletion is running.
    bool AdoptSession(SessionTokens session, std::string credential = "");
    /// The next start signs in to this account. False when the save belongs to another one.
    bool RememberCurrentAccount();
    void Logout();
    /// Secret credential of this phone, created on first use.
    std::string DeviceId();
    /// The tokens contain the name, so they are renewed.
    void Renamed(std::string name);

    /// The server doesn't know this phone's account any more. Profile and credential stay until the player logs in or
    /// begins a new account: if the server gets its data back, the next start opens the account again.
    bool AccountLost() const { return accountLost; }

    /// The last sign-in failed because the phone's storage is full: the player must free some space.
    bool StorageFull() const { return storageFull; }

    bool accountDeletionInProgress = false;  // blocks every sign-in

    // --- for calls ---

    /// Waits for a running sign-in.
    Task<> WaitForSignIn();
    /// The access token expires soon.
    bool ExpiresSoon() const;
    /// `usedToken` was refused or expires soon. True when a newer one is ready.
    Task<bool> Renew(std::string usedToken);

private:
    enum class RestoreResult { Restored, Failed, Unreachable };
    Task<RestoreResult> RestoreSession(int thisAttempt);
    Task<bool> SignInWithDevice(int thisAttempt);
    Task<bool> RenewNow();
    Task<> RetrySignIn();
    Task<> Revoke(SessionTokens session);
    bool RecoverProfile(const SessionTokens& session);
    Task<> RecoverName(std::string name);
    void SignOutBecauseOf(SignOutReason why);
    void EndSession();
    void SetSession(SessionTokens session, bool samePlayer = false);
    void StoreSession();
    void RaiseAccountChanged(bool samePlayer);

    SessionTokens tokens;
    std::string userId, username;
    double renewAt = 0;  // by the SleeplessClock
    int accountChanges = 0;
    int attempt = 0;    // number of the latest sign-in or logout: results of older ones are ignored
    int signingIn = 0;  // running sign-ins
    bool storageFull = false;
    bool accountLost = false;
    Task<bool> renewing;
    Task<> retrying;
};

/// Whether the player signed out, or the account is lost: then the game starts at the start screen until an account is
/// remembered again.
class AccountSessionState {
public:
    static bool RequiresSignIn();
    static void RequireSignIn();
    static void RememberSignIn();
};

}  // namespace Vorlane
