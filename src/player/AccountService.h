#pragma once
#include <string>

#include "backend/Backend.h"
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
    GoogleCancelled,  // by the player: nothing to say
    GoogleUnavailable,
    EmailInUse,
    GoogleInUse,
    InvalidEmail,
    SaveUnavailable,
    Network,
    Error
};

/// What players do to their accounts by hand. Every call ends in a result, and `MessageFor` puts it into words.
class AccountService {
public:
    /// On success the game runs under the account that was opened, with its profile loaded.
    static Task<AccountResult> Login(std::string identifier, std::string password);
    static Task<AccountResult> LoginWithGoogle();

    static Task<AccountResult> RequestPasswordReset(std::string email);
    static Task<AccountResult> ConfirmPasswordReset(std::string email, std::string code, std::string newPassword);

    static Task<AccountResult> LinkEmail(std::string email, std::string password);
    static Task<AccountResult> LinkGoogle();

    /// Done once the server has deleted the account. The player is signed out then, and the phone keeps nothing of it.
    /// Refused with "match_active" while the server still leads a match of theirs, even one that this phone forgot.
    static Task<Outcome> DeleteAccount(std::string expectedUserId);
    /// Another phone has deleted the account.
    static void NoteDeletion();
    /// What the start screen has to tell about the last deletion, once.
    static std::string TakeDeletionNotice();

    static std::string MessageFor(AccountResult result);
    /// After a failed sign-in by device: `offline`, unless the phone's storage is to blame.
    static std::string WhyNotSignedIn(std::string offline);
};

}  // namespace Vorlane
