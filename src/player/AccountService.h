#pragma once
#include <string>

#include "backend/Backend.h"
#include "backend/BackendSession.h"
#include "protocol/Accounts.h"

namespace Vorlane {

enum class AccountResult {
    Success,
    GoogleLinked,  // the Google identity now belongs to the present account
    InvalidCredentials,
    Locked,
    InvalidCode,
    ExpiredCode,
    WeakPassword,
    EmailUnavailable,
    GoogleCancelled,  // by the player: no message
    GoogleUnavailable,
    GoogleUnknown,  // no account uses this identity
    OtherGoogle,    // not the identity that secures the present account
    LateGoogle,     // linked after the e-mail address: can't replace a forgotten password
    EmailInUse,
    GoogleInUse,
    InvalidEmail,
    SaveUnavailable,  // logged in, but the profile couldn't be read yet
    Network,
    Error
};

/// Sign-in, password reset, linking and deletion of accounts. `MessageFor` has the text for a result.
class AccountService {
public:
    /// On success, the game has switched to that account and loaded its profile.
    static Task<AccountResult> Login(std::string identifier, std::string password);
    static Task<AccountResult> LoginWithGoogle();
    /// After `GoogleUnknown`: links that identity to the present account, which the player is about to begin.
    static Task<AccountResult> BeginWithGoogle();

    static Task<AccountResult> RequestPasswordReset(std::string email);
    static Task<AccountResult> ConfirmPasswordReset(std::string email, std::string code, std::string newPassword);
    /// For the present account, with the Google identity that secured it first.
    static Task<AccountResult> ResetPasswordWithGoogle(std::string newPassword);
    /// The last password reset has removed the Google link, and the player hasn't been offered to link it again yet.
    static bool LostGoogleLink();
    /// Returns it only once, and only when signed in to that account.
    static bool TakeLostGoogleLink();

    /// Also changes the address of an account that has one, with its password.
    static Task<AccountResult> LinkEmail(std::string email, std::string password);
    static Task<AccountResult> LinkGoogle();

    /// Succeeds once the server has deleted the account; then signs the player out and erases the account's data here.
    /// Refused with "match_active" while the server still runs a match of the player, even one that this phone forgot.
    static Task<Outcome> DeleteAccount(std::string expectedUserId);
    /// Call when the server has signed this phone out.
    static void NoteSignOut(BackendSession::SignOutReason why);
    /// The start screen's message about the last deletion or sign-out by the server; returned only once.
    static std::string TakeDeletionNotice();

    static std::string MessageFor(AccountResult result);
    /// After a failed device sign-in: `offline`, or a message that the phone's storage is full.
    static std::string WhyNotSignedIn(std::string offline);
};

}  // namespace Vorlane
