// Manual sign-in to another account, with a password or with Google, and the reset of a forgotten password.

#include "base/Text.h"
#include "protocol/Credentials.h"
#include "protocol/PasswordReset.h"
#include "server/Accounts.h"
#include "server/Procedures.h"
#include "server/Sessions.h"
#include "server/Topics.h"

namespace Vorlane {
namespace {

using Limits = Attempts::Limits;
using Limit = Attempts::Limit;
// Most limits count for an identifier and a network address together, so that strangers can't lock out the owner. The
// others stop somebody who has many addresses. Nothing locks an address for all accounts, since a whole mobile network
// may share it: who tries many accounts is slowed down instead (`Shared` in HttpListener.cpp).
constexpr Limit WrongPasswords{5, 15 * 60}, WrongPasswordsFromEverywhere{50, 15 * 60};
constexpr Limit WrongCodes{5, 60 * 60};
constexpr Limit Mails{3, 60 * 60}, MailsFromEverywhere{10, 60 * 60};
constexpr size_t LongestIdentifier = 254;  // bytes, of an e-mail address
constexpr int CodeTries = 20;              // from all network addresses together

LoginReply SwitchTo(Caller& caller, const std::string& account, const std::string& deviceId) {
    LinkDevice(caller, account, deviceId);
    SessionTokens session = OpenSession(caller, account);
    return {.ok = true, .token = std::move(session.access), .refresh_token = std::move(session.refresh)};
}

/// Begins all keys that count wrong passwords for this name or e-mail address.
std::string PasswordKey(const std::string& identifier) {
    return "passwords of " + FoldName(identifier) + " from ";
}

Limits PasswordLimits(const Caller& caller, const std::string& identifier) {
    const std::string key = PasswordKey(identifier);
    return {{key + caller.address, WrongPasswords}, {key + "all", WrongPasswordsFromEverywhere}};
}
Limits CodeLimits(const Caller& caller, const std::string& email) {
    return {{"codes of " + email + " from " + caller.address, WrongCodes}};
}
Limits MailLimits(const Caller& caller, const std::string& email) {
    return {{"mails to " + email + " from " + caller.address, Mails}, {"mails to " + email, MailsFromEverywhere}};
}

/// An unknown user takes as long as a wrong password and gets the same answer: neither may show which accounts exist.
LoginReply Login(Caller& caller, const LoginRequest& request) {
    const std::string identifier = Trim(request.identifier);
    if (identifier.size() > LongestIdentifier) throw Refusal{"invalid_credentials"};
    const Limits limits = PasswordLimits(caller, identifier);
    caller.RefuseWhenLocked(limits);
    const auto account = caller.store.Row<std::string, std::string>(
        "SELECT id, password FROM accounts WHERE name_folded = ? OR email = ?", FoldName(identifier),
        FoldEmail(identifier));
    if (!caller.hashes.Matches(request.password, account ? std::get<1>(*account) : "")) {
        caller.attempts.Add(limits, caller.now);
        throw Refusal{"invalid_credentials"};
    }
    caller.attempts.Reset(PasswordKey(identifier));
    return SwitchTo(caller, std::get<0>(*account), request.device_id);
}

LoginReply LoginWithGoogle(Caller& caller, const GoogleLoginRequest& request) {
    const GoogleIdentity identity = CheckGoogleToken(caller, request.id_token);
    const auto account = AccountOfGoogle(caller, identity);
    if (account) return SwitchTo(caller, *account, request.device_id);
    if (!request.link || caller.account.empty()) throw Refusal{"unknown_identity"};
    LinkGoogle(caller, identity);
    return {.ok = true, .linked = true};
}

/// An unknown address gets a code too, which isn't sent: later answers must not show that there is no account.
LoginReply SendResetCode(Caller& caller, const ResetRequest& request) {
    if (!caller.services.sendMail) throw Refusal{"email_unavailable"};
    const std::string email = FoldEmail(request.email);
    if (!IsEmail(email)) throw Refusal{"invalid_email"};
    const Limits limits = MailLimits(caller, email);
    caller.RefuseWhenLocked(limits);
    caller.RefuseWhenLocked(CodeLimits(caller, email));  // while locked, a new code would be refused
    const std::string& code = caller.hashes.NewCode();
    const std::string hash = caller.hashes.Make(code);
    caller.attempts.Add(limits, caller.now);
    caller.store.Run("INSERT OR REPLACE INTO reset_codes VALUES (?, ?, ?, 0)", email, hash,
                     caller.now + Mail::CodeMinutes * 60);
    if (caller.store.Value<int>("SELECT 1 FROM accounts WHERE email = ?", email)) caller.mails.push_back({email, code});
    return {.ok = true};
}

/// Somebody with the old password may have signed in elsewhere: only `deviceId` stays signed in.
void SetPassword(Caller& caller, const std::string& account, const std::string& password, const std::string& deviceId) {
    caller.store.Run("UPDATE accounts SET password = ? WHERE id = ?", caller.hashes.Make(password), account);
    SignOutPhones(caller, account, DeviceKey(deviceId));
    const auto email = caller.store.Value<std::string>("SELECT email FROM accounts WHERE id = ?", account);
    for (const std::string& identifier : {email.value_or(""), NameOf(caller, account)})
        caller.attempts.Reset(PasswordKey(identifier));
    ForgiveAddressChanges(caller, account);
}

ResetReply ResetPassword(Caller& caller, const ResetConfirmation& request) {
    if (!IsPassword(request.password)) throw Refusal{"weak_password"};
    const std::string email = FoldEmail(request.email);
    if (!IsEmail(email)) throw Refusal{"invalid_code"};
    const auto row = caller.store.Row<std::string, int64_t, int>(
        "SELECT code_hash, expires, tries FROM reset_codes WHERE email = ?", email);
    // If no code was requested, answer as for a wrong one.
    const auto& [hash, expires, tries] = row.value_or(std::tuple{std::string(), caller.now + 1, 0});
    if (expires <= caller.now) throw Refusal{"expired_code"};
    const Limits limits = CodeLimits(caller, email);
    caller.RefuseWhenLocked(limits);
    if (tries >= CodeTries) throw Refusal{"locked", 429, expires - caller.now};
    if (!caller.hashes.Matches(Trim(request.code), hash)) {
        caller.attempts.Add(limits, caller.now);
        caller.store.Run("UPDATE reset_codes SET tries = tries + 1 WHERE email = ?", email);
        ResetReply refusal;  // not thrown: a rollback would undo the count
        refusal.error = "invalid_code";
        return refusal;
    }
    const auto account = caller.store.Value<std::string>("SELECT id FROM accounts WHERE email = ?", email);
    if (!account) throw Refusal{"invalid_code"};  // no such account, or its address has changed
    SetPassword(caller, *account, request.password, request.device_id);
    // Whoever had the old password may also have linked a Google identity: remove it, and the picture that came with
    // it.
    const bool hadGoogle =
        caller.store.Run("UPDATE accounts SET google_id = NULL WHERE id = ? AND google_id IS NOT NULL", *account) > 0;
    caller.store.Run("UPDATE accounts SET avatar_url = '' WHERE id = ?", *account);
    caller.store.Run("DELETE FROM reset_codes WHERE email = ?", email);
    ResetReply reply;
    reply.ok = true;
    if (hadGoogle) reply.lost_google = *account;
    return reply;
}

Nothing SetPasswordWithGoogle(Caller& caller, const GooglePassword& request) {
    if (!IsPassword(request.password)) throw Refusal{"weak_password"};
    const GoogleIdentity identity = CheckGoogleToken(caller, request.id_token);
    if (AccountOfGoogle(caller, identity) != caller.account) throw Refusal{"other_google"};
    if (!caller.store.Value<int>("SELECT 1 FROM accounts WHERE id = ? AND google_proves = 1", caller.account))
        throw Refusal{"late_google"};
    SetPassword(caller, caller.account, request.password, request.device_id);
    return {};
}

}  // namespace

void AddLogins(Procedures& procedures) {
    constexpr auto guests = Procedures::Access::PlayersAndGuests;
    procedures.Add("auth_login", &Login, guests);
    procedures.Add("auth_login_google", &LoginWithGoogle, guests);
    procedures.Add("auth_reset_request", &SendResetCode, guests);
    procedures.Add("auth_reset_confirm", &ResetPassword, guests);
    procedures.Add("password_google", &SetPasswordWithGoogle);
}

}  // namespace Vorlane
