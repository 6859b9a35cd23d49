/*
 * Carries out what a player can do with an account: log in, reset a password, link an email or
 * Google, and delete the account. Requests go to the server, and their outcomes are reduced to an
 * AccountResult, which MessageFor() turns into text. A login replaces the session first and then
 * loads the new account's data. Since the account can change during any wait, the longer steps
 * compare a change counter or the user id before they go on. Details that a result can't hold,
 * such as a lock time or a Google token, are kept in shared objects for a later call.
 */
#include "player/AccountService.h"

#include "backend/BackendSession.h"
#include "backend/GameSave.h"
#include "backend/GoogleSignIn.h"
#include "backend/ServerLink.h"
#include "base/Log.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "engine/Preferences.h"
#include "engine/World.h"
#include "player/AvatarService.h"
#include "player/CodeTexts.h"
#include "player/DataManager.h"
#include "protocol/Credentials.h"
#include "protocol/PasswordReset.h"

namespace Vorlane {
namespace {

/// The preference with the id of the account whose Google link the last password reset has removed. The game may be
/// killed before the login.
constexpr const char* LostGoogleKey = "auth.lost-google";

// Waits here from the sign-out until TakeDeletionNotice() fetches it. It also carries the notice
// about a changed password.
struct DeletionNotice {
    std::string text;
};

/// Of the last login or password reset.
struct LastAttempt {
    std::string googleToken;  // for beginning an account with it
    int64_t lockedFor = 0;    // seconds; 0: unknown
};

// Maps the server's refusal codes to results. An unknown code is logged, since the player sees
// only the general error text.
AccountResult FromError(const std::string& code) {
    static const std::map<std::string, AccountResult> known{
        {"invalid_credentials", AccountResult::InvalidCredentials},
        {"locked", AccountResult::Locked},
        {"invalid_code", AccountResult::InvalidCode},
        {"expired_code", AccountResult::ExpiredCode},
        {"weak_password", AccountResult::WeakPassword},
        {"email_unavailable", AccountResult::EmailUnavailable},
        {"invalid_email", AccountResult::InvalidEmail},
        {"invalid_token", AccountResult::GoogleUnavailable},
        {"unknown_identity", AccountResult::GoogleUnknown},
        {"other_google", AccountResult::OtherGoogle},
        {"late_google", AccountResult::LateGoogle},
    };
    if (const auto found = known.find(code); found != known.end()) return found->second;
    LogWarning("[AccountService] Erreur serveur : " + code);
    return AccountResult::Error;
}

/// `taken` is the result when the address or identity belongs to another account.
AccountResult FromOutcome(const Outcome& outcome, AccountResult taken = AccountResult::Error) {
    if (outcome) return AccountResult::Success;
    // Whatever ended without a refusal from the server counts as a network problem, and its code
    // isn't looked at.
    if (outcome.end != Outcome::Refused) return AccountResult::Network;
    // "taken" is handled here because its meaning depends on the request: an email in use for one,
    // a Google account in use for another.
    return outcome.code == "taken" ? taken : FromError(outcome.code);
}

// For replies that carry a lock time. It is stored for refused replies too, because MessageFor()
// needs it for the result Locked, which is itself a refusal.
template <class Answer>
AccountResult FromAnswer(const Reply<Answer>& reply) {
    The<LastAttempt>().lockedFor = reply->seconds;
    return FromOutcome(reply.outcome);
}

// Shared by the email and Google links. On success the server's reply is the updated account
// information, which replaces what AvatarService shows.
template <class Identity>
Task<AccountResult> Link(std::string procedure, Identity identity, AccountResult taken) {
    // This reply has no lock time. Without the reset, a Locked result would show the minutes left
    // from an earlier login.
    The<LastAttempt>().lockedFor = 0;
    auto reply = co_await Backend::Call<AccountInfo>(procedure, std::move(identity), RetryPolicy::ForPlayer());
    if (reply) The<AvatarService>().Put(std::move(*reply));
    co_return FromOutcome(reply.outcome, taken);
}

/// Sends a login and switches the whole game to the account that it opens, with a new credential: if the answer is
/// lost, the old one still opens the present account. The new account is remembered before its profile is read: the
/// previous one has already left this phone.
template <class Request>
Task<AccountResult> LogIn(std::string procedure, Request request) {
    // The copy is needed after the request has been moved away: AdoptSession() must get the same
    // credential that the server received.
    const std::string credential = request.device_id = SaveData::NewDeviceCredential();
    const auto login = co_await Backend::Call<LoginReply>(procedure, std::move(request), RetryPolicy::ForPlayer());
    if (!login) co_return FromAnswer(login);
    // Ends before the session is touched, so the present account stays signed in. MessageFor() has
    // no text for this result.
    if (login->linked) co_return AccountResult::GoogleLinked;
    auto& session = The<BackendSession>();
    if (!session.AdoptSession({login->token, login->refresh_token}, credential)) co_return AccountResult::Error;
    if (!session.RememberCurrentAccount()) co_return AccountResult::Error;
    // Counted after the session has been adopted, so that only a change during the loading below
    // is noticed.
    const int accountChanges = session.AccountChanges();
    const Outcome loaded = co_await The<DataManager>().InitLocalAndCloud();
    // Another account took over meanwhile, so the outcome of this loading says nothing about the
    // one now signed in.
    if (session.AccountChanges() != accountChanges) co_return AccountResult::Network;
    // The login itself stands even if the save couldn't be loaded: the session was adopted and
    // remembered above.
    co_return loaded ? AccountResult::Success : AccountResult::SaveUnavailable;
}

// Cancelling is kept apart from failure, as it is the player's choice: it isn't logged and has no
// error text.
AccountResult FromGoogle(const GoogleSignIn::Result& identity) {
    if (identity.status == GoogleSignIn::Status::Success) return AccountResult::Success;
    if (identity.status == GoogleSignIn::Status::Cancelled) return AccountResult::GoogleCancelled;
    LogWarning("[AccountService] Google indisponible : " + identity.message);
    return AccountResult::GoogleUnavailable;
}

/// The Google identity, or an error if the account changed while the dialog was open.
Task<std::pair<AccountResult, std::string>> AskGoogle() {
    const int accountChanges = The<BackendSession>().AccountChanges();
    const auto identity = co_await GoogleSignIn::RequestIdToken();
    // The token is dropped, so an identity chosen for one account can't be used for the next.
    if (The<BackendSession>().AccountChanges() != accountChanges) co_return std::pair(AccountResult::Network, "");
    co_return std::pair(FromGoogle(identity), identity.idToken);
}

}  // namespace

// Spaces around the name or email are removed, but the password is sent exactly as typed.
Task<AccountResult> AccountService::Login(std::string identifier, std::string password) {
    co_return co_await LogIn("auth_login", LoginRequest{Trim(identifier), std::move(password)});
}

Task<AccountResult> AccountService::LoginWithGoogle() {
    const auto [result, idToken] = co_await AskGoogle();
    if (result != AccountResult::Success) co_return result;
    // Stored before the login, so that after a result such as GoogleUnknown, BeginWithGoogle() can
    // use the token without opening the dialog again.
    The<LastAttempt>().googleToken = idToken;
    co_return co_await LogIn("auth_login_google", GoogleLoginRequest{.id_token = idToken});
}

// Needs an earlier LoginWithGoogle() that got past the dialog, since that is what stores the
// token.
Task<AccountResult> AccountService::BeginWithGoogle() {
    co_return co_await LogIn("auth_login_google",
                             GoogleLoginRequest{.id_token = The<LastAttempt>().googleToken, .link = true});
}

Task<AccountResult> AccountService::RequestPasswordReset(std::string email) {
    if (!IsEmail(Trim(email))) co_return AccountResult::InvalidEmail;
    const auto reply = co_await Backend::Call<LoginReply>("auth_reset_request", ResetRequest{.email = Trim(email)},
                                                          RetryPolicy::ForPlayer());
    co_return FromAnswer(reply);
}

Task<AccountResult> AccountService::ConfirmPasswordReset(std::string email, std::string code, std::string newPassword) {
    // Checked without asking the server. " 123456 " has six characters after trimming and passes;
    // "12345" gives InvalidCode at once.
    if (Trim(code).size() != 6) co_return AccountResult::InvalidCode;
    if (!IsPassword(newPassword)) co_return AccountResult::WeakPassword;
    ResetConfirmation confirmation;
    confirmation.email = Trim(email);
    confirmation.code = Trim(code);
    confirmation.password = std::move(newPassword);
    // Sends the credential that this phone already has. Only LogIn() makes a new one, and a reset
    // doesn't switch the account.
    confirmation.device_id = The<BackendSession>().DeviceId();
    const auto reply =
        co_await Backend::Call<ResetReply>("auth_reset_confirm", std::move(confirmation), RetryPolicy::ForPlayer());
    // Written after each successful reset. An empty id therefore also wipes the note of an earlier
    // one, as LostGoogleLink() takes empty for none.
    if (reply) Preferences::Set(LostGoogleKey, reply->lost_google);
    co_return FromAnswer(reply);
}

// The Google dialog stands in for the emailed code. The password is checked first, so that the
// player doesn't go through the dialog for one that is refused anyway.
Task<AccountResult> AccountService::ResetPasswordWithGoogle(std::string newPassword) {
    if (!IsPassword(newPassword)) co_return AccountResult::WeakPassword;
    const auto [result, idToken] = co_await AskGoogle();
    if (result != AccountResult::Success) co_return result;
    GooglePassword request{idToken, std::move(newPassword), The<BackendSession>().DeviceId()};
    const auto reply = co_await Backend::Call("password_google", std::move(request), RetryPolicy::ForPlayer());
    co_return FromOutcome(reply.outcome);
}

// Doesn't compare accounts, so it can be asked before anybody has signed in.
bool AccountService::LostGoogleLink() {
    return !Preferences::Text(LostGoogleKey).empty();
}

// True once at most for each note, and only for the account concerned. If another player is signed
// in, the note stays for its owner.
bool AccountService::TakeLostGoogleLink() {
    if (!LostGoogleLink() || Preferences::Text(LostGoogleKey) != The<BackendSession>().UserId()) return false;
    Preferences::Remove(LostGoogleKey);
    return true;
}

Task<AccountResult> AccountService::LinkEmail(std::string email, std::string password) {
    email = Trim(email);
    if (!IsEmail(email)) co_return AccountResult::InvalidEmail;
    if (!IsPassword(password)) co_return AccountResult::WeakPassword;
    EmailLink link{email, std::move(password)};
    const auto& account = The<AvatarService>();
    // Applies while Google is linked and no email exists yet. In the other cases the link is sent
    // without a Google token.
    if (account.GoogleLinked() && !account.HasEmail()) {  // somebody else may hold the unlocked phone
        const auto [result, idToken] = co_await AskGoogle();
        if (result != AccountResult::Success) co_return result;
        link.id_token = idToken;
    }
    co_return co_await Link("email_link", std::move(link), AccountResult::EmailInUse);
}

Task<AccountResult> AccountService::LinkGoogle() {
    const auto [result, idToken] = co_await AskGoogle();
    if (result != AccountResult::Success) co_return result;
    co_return co_await Link("google_link", GoogleToken{idToken}, AccountResult::GoogleInUse);
}

// --- deletion ---

namespace {

/// Blocks sign-ins, which could create a second account meanwhile.
class DeletionInProgress {
public:
    // Tied to the object's lifetime, so the flag is cleared on each way out of DeleteAccount(),
    // also when the deletion isn't confirmed.
    DeletionInProgress() { The<BackendSession>().accountDeletionInProgress = true; }
    ~DeletionInProgress() { The<BackendSession>().accountDeletionInProgress = false; }
};

/// 401 may mean that the first answer was lost and the account is already gone. Then a sign-in with this phone's
/// credential shows whether it still exists.
Task<bool> WasDeleted(ServerAnswer answer, std::string credential) {
    if (answer.status == 401) {
        // With create off, the question can't itself open a new account for this credential.
        const auto asked = co_await The<ServerCalls>().Send(
            {.procedure = "sign_in_device", .body = ToJson(DeviceSignIn{.id = credential, .create = false})});
        // Only a 404 proves the deletion, and not one whose error is "signed_out". A body that
        // can't be parsed counts as having no error code, so such a 404 is taken as deleted.
        co_return asked.status == 404 &&
            FromJson<ServerError>(asked.body).value_or(ServerError()).error != "signed_out";
    }
    const auto reply = FromJson<DeleteAccountReply>(answer.body);
    // Status 200 isn't enough: the body must parse and confirm both fields, because the local data
    // is erased next.
    co_return answer.status == 200 && reply && reply->ok && reply->deleted;
}

void CleanUp(const std::string& userId) {
    auto& session = The<BackendSession>();
    // The check covers the wait for the server's answer. Without it, the newcomer would be logged
    // out. If nobody is signed in, the cleaning goes on.
    if (session.IsLoggedIn() && session.UserId() != userId) return;  // another player has signed in
    The<GameSave>().DeleteAccount(userId);
    session.Logout();
    // The server has already deleted the account, so a failed write changes only the message.
    The<DeletionNotice>().text =
        The<GameSave>().Write()
            ? Texts::Get("Account_Deleted", "Ton compte a été supprimé.")
            : Texts::Get("Account_Deleted_Partly",
                         "Compte supprimé sur le serveur. Le nettoyage local n’a pas pu être terminé ; contacte le "
                         "support.");
}

}  // namespace

Task<Outcome> AccountService::DeleteAccount(std::string expectedUserId) {
    co_await The<ServerLink>().CheckNow();  // an outage may be over
    auto& session = The<BackendSession>();
    // Reads the state afresh at each call. It is asked again after the renewal, which may have
    // ended the session or let another account in.
    const auto maySend = [&] {
        return The<ServerLink>().Available() && !expectedUserId.empty() && session.UserId() == expectedUserId;
    };
    if (maySend() && session.ExpiresSoon())
        co_await session.Renew(session.AccessToken());  // which may sign the player out
    if (!maySend()) co_return {Outcome::Offline};
    const DeletionInProgress inProgress;
    // Copied before the request, so that WasDeleted() asks about the credential that was in use
    // when the deletion was sent.
    const std::string credential = session.DeviceId();
    // Sent as a plain call because WasDeleted() needs the HTTP status, above all to recognise 401.
    const auto answer = co_await The<ServerCalls>().Send(
        {.procedure = "account_delete",
         .body = ToJson(DeleteAccountRequest{.confirm = true, .expected_user_id = expectedUserId}),
         .token = session.AccessToken()});
    if (!co_await WasDeleted(answer, credential)) {
        LogWarning("[AccountService] Suppression non confirmée : " + std::to_string(answer.status));
        // If the body names an error, the caller gets it as a refusal. Without one, the result is
        // Offline: whether the account still exists is unknown.
        const auto refusal = FromJson<ServerError>(answer.body).value_or(ServerError());
        co_return refusal.error.empty() ? Outcome{Outcome::Offline} : Outcome::Refusal(refusal.error);
    }
    CleanUp(expectedUserId);
    co_return {};
}

void AccountService::NoteSignOut(BackendSession::SignOutReason why) {
    if (why == BackendSession::SignOutReason::AccountLost) return;  // the start screen says it as long as it is so
    The<DeletionNotice>().text =
        why == BackendSession::SignOutReason::AccountDeleted
            ? Texts::Get("Account_Deleted", "Ton compte a été supprimé.")
            : Texts::Get("Account_NewPassword", "Ton mot de passe a changé. Connecte-toi à nouveau.");
}

// Reading empties the notice, so it is shown once. An empty string means that there is none.
std::string AccountService::TakeDeletionNotice() {
    return std::exchange(The<DeletionNotice>().text, "");
}

// --- texts ---

std::string AccountService::MessageFor(AccountResult result) {
    switch (result) {
        // These results need no error message, so callers get an empty text.
        case AccountResult::Success:
        case AccountResult::GoogleLinked:
        case AccountResult::GoogleCancelled: return "";
        case AccountResult::InvalidCredentials:
            return Texts::Get("Auth_ERR_CREDENTIALS", "Pseudo, email ou mot de passe incorrect.");
        case AccountResult::Locked:
            // Rounds up to whole minutes: 60 seconds give 119 / 60 = 1, and 61 give 120 / 60 = 2.
            // The player is never told 0 minutes; an unknown time gets the text without a number.
            if (const int64_t seconds = The<LastAttempt>().lockedFor)
                return Texts::Get("Auth_ERR_LOCKED_FOR", "Trop d'essais. Réessaie dans {0} min.",
                                  {(seconds + 59) / 60});
            return Texts::Get("Auth_ERR_LOCKED", "Trop d'essais. Réessaie plus tard.");
        case AccountResult::InvalidCode: return Texts::Get("Auth_ERR_CODE", "Code incorrect.");
        case AccountResult::ExpiredCode:
            return Texts::Get("Auth_ERR_CODE_EXPIRED", "Ce code a expiré. Demandes-en un nouveau.");
        case AccountResult::WeakPassword:
            return Texts::Get("Auth_ERR_PASSWORD_SHORT", "Le mot de passe doit faire au moins {0} caractères.",
                              {PasswordMinLength});
        case AccountResult::EmailUnavailable:
            return Texts::Get("Auth_ERR_EMAIL_SERVICE", "L'email n'a pas pu être envoyé. Réessaie plus tard.");
        case AccountResult::GoogleUnavailable:
            return Texts::Get("Auth_ERR_GOOGLE", "La connexion Google n'est pas disponible sur cet appareil.");
        case AccountResult::GoogleUnknown:
            return Texts::Get("Auth_ERR_GOOGLE_UNKNOWN", "Aucun compte n'utilise ce compte Google.");
        case AccountResult::OtherGoogle:
            return Texts::Get("Secure_ERR_OTHER_GOOGLE",
                              "Ce n'est pas le compte Google associé à ton compte. Choisis le bon.");
        case AccountResult::LateGoogle:
            return Texts::Get("NewPassword_ERR_GOOGLE",
                              "Google a été associé après ton adresse : seul un code peut confirmer.");
        case AccountResult::EmailInUse:
            return Texts::Get("Secure_ERR_EMAIL_USED", "Cet email est déjà utilisé par un autre compte.");
        case AccountResult::GoogleInUse:
            return Texts::Get("Secure_ERR_GOOGLE_USED", "Ce compte Google est déjà utilisé par un autre compte.");
        case AccountResult::InvalidEmail: return Texts::Get("Auth_ERR_EMAIL", "Adresse email invalide.");
        // A save that couldn't be loaded reads like a lost connection, though the player is
        // already logged in then.
        case AccountResult::SaveUnavailable:
        case AccountResult::Network:
            return Texts::Get("Start_ERR_NETWORK", "Connexion impossible. Vérifie ton réseau et réessaie.");
        case AccountResult::Error: break;
    }
    return Texts::Get("Start_ERR_UNKNOWN", "Une erreur est survenue. Réessaie.");
}

// A full disk takes precedence over the caller's text, because checking the connection wouldn't
// help then.
std::string AccountService::WhyNotSignedIn(std::string offline) {
    return The<BackendSession>().StorageFull() ? ExplainOutcome(Outcome::FullDisk(), {}) : offline;
}

}  // namespace Vorlane
