#pragma once
#include "backend/SessionTokens.h"
#include "engine/Task.h"
#include "protocol/ServerDoor.h"

namespace Vorlane {

/// The signed-in player. Services don't ask it: `Backend::Call` waits for it and drops what came too late.
class BackendSession : public Tracked {
public:
    const std::string& UserId() const { return tokens.userId; }  // empty when nobody is signed in
    const std::string& Username() const { return tokens.username; }
    const std::string& AccessToken() const { return tokens.access; }
    bool SignedIn() const { return !tokens.userId.empty(); }

    /// Raised by one whenever an account is left. What was asked before belongs to somebody else.
    int Departures() const { return departures; }
    /// The last account's caches must go. True when nobody was signed in before: what the start has brought may stay.
    Event<bool> AccountForgotten;

    /// The account of this device credential, made when it is new.
    Task<bool> SignInWithDevice(std::string credential);
    void SignOut();

    /// Waits for a sign-in under way.
    Task<> Settled();
    /// A call was refused with `usedToken`: true when there is a newer one to try it with.
    Task<bool> Renew(std::string usedToken);

private:
    Task<bool> Enter(ServerCall call);
    Task<bool> Refresh();
    void Adopt(SessionTokens newTokens);

    SessionTokens tokens;
    Task<bool> refreshing;
    int departures = 0, attempt = 0, signingIn = 0;
};

}  // namespace Vorlane
