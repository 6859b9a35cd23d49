#pragma once
#include "engine/Task.h"
#include "protocol/Accounts.h"

namespace Vorlane {

/// Who is signed in: `The<BackendSession>()`. At the start it signs in by itself, with the tokens or the device
/// credential of the save, and goes on trying when there is no way to the server yet. Once the player has signed out,
/// only the player signs in again.
///
/// Services don't need it: `Backend::Call` waits for a sign-in and drops what came too late.
class BackendSession : public Tracked {
public:
    BackendSession();

    const std::string& UserId() const { return userId; }  // empty when nobody is signed in
    const std::string& Username() const { return username; }
    const std::string& AccessToken() const { return tokens.access; }
    bool IsLoggedIn() const { return !userId.empty(); }

    /// Raised by one whenever an account is left. What was asked before belongs to somebody else.
    int Departures() const { return departures; }
    /// The account is about to be left. What runs under its name says goodbye now, while it still can.
    Event<> Leaving;
    /// The last account's caches must go. True when the player is the same, signed in at last or again: the profile
    /// stays.
    Event<bool> AccountForgotten;
    enum class Dismissal { NewPassword, Deletion };
    /// The player is signed out by what was done on another phone. Only a deletion takes the unsent profile with it.
    Event<Dismissal> Dismissed;
    /// Somebody signed in, perhaps the same player with a new session.
    Event<> LoggedIn;

    // --- signing in ---

    /// False when it failed, or when a later sign-in or a logout took over.
    Task<bool> ConnectWithDevice(bool userInitiated);
    /// Leaves the present account for a new one.
    Task<bool> BeginNewAccount();
    /// The same, unless a newcomer was interrupted on the way to a club: the name that the account took would be taken.
    Task<bool> GoOnWithNewAccount();
    /// A session that a password or another sign-in opened. False when it can't be read.
    bool AdoptSession(SessionTokens session);
    /// The present account is the player's choice: the next start signs in to it. False when the save isn't its own.
    bool RememberCurrentAccount();
    void Logout();
    /// The phone's own credential, made at the first asking: a secret.
    std::string DeviceId();
    /// The tokens say the name, too: they are renewed.
    void Renamed(std::string name);

    /// The last sign-in failed because the phone's storage is full: else only the player can do something about it.
    bool StorageFull() const { return storageFull; }

    bool accountDeletionInProgress = false;  // nobody signs in meanwhile
    bool loginUnanswered = false;            // the server may have moved this phone's credential to another account

    // --- for calls ---

    /// Waits for a sign-in under way.
    Task<> Settled();
    /// The session is about to run out.
    bool Ageing() const;
    /// `usedToken` was refused or is too old: true when there is a newer one.
    Task<bool> Renew(std::string usedToken);

private:
    enum class Restored { Yes, No, Unreachable };
    Task<Restored> RestoreSession(int mine);
    Task<bool> SignInWithDevice(int mine);
    Task<bool> RenewNow();
    Task<> KeepTrying();
    Task<> Revoke(SessionTokens session);
    bool TakeBackProfile(const SessionTokens& session);
    Task<> TakeBackName(std::string name);
    void Dismiss(Dismissal why);
    void Take(SessionTokens session, bool keepsProfile = false);
    void StoreSession();
    void ForgetCaches(bool samePlayer);

    SessionTokens tokens;
    std::string userId, username;
    double ageingAt = 0;  // real time of this run
    int departures = 0;
    int attempt = 0;  // the latest sign-in or logout: older ones have no say any more
    int signingIn = 0;
    bool storageFull = false;
    Task<bool> renewing;
    Task<> tryingLater;
};

/// Whether the player signed out: then the game starts at the start screen until an account is remembered again.
class AccountSessionState {
public:
    static bool RequiresSignIn();
    static void RequireSignIn();
    static void RememberSignIn();
};

}  // namespace Vorlane
