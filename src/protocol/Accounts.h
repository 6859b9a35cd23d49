#pragma once
// Sign-in and account calls. Field names are the JSON keys.

#include <cstdint>
#include <string>

#include "base/Json.h"

namespace Vorlane {

/// "sign_in_device": `id` is the phone's own credential, 32 hexadecimal digits, perhaps with "vorl-" before them.
struct DeviceSignIn {
    std::string id;
    bool create = false;
    std::string account;  // with the player's progress: if the server has lost it, no other one is created

    VORLANE_RECORD(id, create, account)
};

/// "sign_in_google".
struct GoogleSignInCall {
    std::string id_token;
    bool create = false;

    VORLANE_RECORD(id_token, create)
};

/// What every sign-in and "refresh" answer: two texts from which a session can be restored. See SessionToken.h.
struct SessionTokens {
    std::string access;
    std::string refresh;
    bool created = false;

    VORLANE_RECORD(access, refresh, created)
};

/// "refresh".
struct RefreshCall {
    std::string refresh;

    VORLANE_RECORD(refresh)
};

/// "sign_out": unknown tokens are ignored.
struct SignOutCall {
    std::string access;
    std::string refresh;

    VORLANE_RECORD(access, refresh)
};

struct AccountUser {
    std::string id;
    std::string username;
    std::string avatar_url;
    std::string google_id;

    VORLANE_RECORD(id, username, avatar_url, google_id)
};

/// The answer of "account_read", "email_link" and "google_link". Empty texts where there is nothing.
struct AccountInfo {
    AccountUser user;
    std::string email;
    std::string contact;         // support e-mail address; may be empty
    bool google_proves = false;  // the Google identity was linked before the address: it can confirm a new password

    VORLANE_RECORD(user, email, contact, google_proves)
};

/// "account_rename": refused with 400 "invalid" or 409 "taken".
struct RenameCall {
    std::string username;

    VORLANE_RECORD(username)
};

/// "email_link": adds an address and a password, or changes the address of an account with this password.
struct EmailLink {
    std::string email;
    std::string password;
    std::string id_token;  // for an account that only Google has secured so far

    VORLANE_RECORD(email, password, id_token)
};

/// "google_link", "google_unlink" and "avatar_google".
struct GoogleToken {
    std::string id_token;

    VORLANE_RECORD(id_token)
};

/// "auth_login": `identifier` is a user name or an e-mail address.
struct LoginRequest {
    std::string identifier;
    std::string password;
    std::string device_id;

    VORLANE_RECORD(identifier, password, device_id)
};

/// "auth_login_google".
struct GoogleLoginRequest {
    std::string id_token;
    std::string device_id;
    bool link = false;  // link an identity that nobody uses to the calling account

    VORLANE_RECORD(id_token, device_id, link)
};

/// "auth_reset_request" sends the address alone, "auth_reset_confirm" all three.
struct ResetRequest {
    std::string email;
    std::string code;
    std::string password;

    VORLANE_RECORD(email, code, password)
};

/// The answer of the four calls above.
struct LoginReply {
    bool ok = false;
    std::string error;
    std::string token;
    std::string refresh_token;
    bool linked = false;  // the Google identity was linked to the calling account, which stays signed in: no tokens
    int64_t seconds = 0;  // how long "locked" lasts

    VORLANE_RECORD(ok, error, token, refresh_token, linked, seconds)
};

/// "account_delete".
struct DeleteAccountRequest {
    bool confirm = false;
    std::string expected_user_id;

    VORLANE_RECORD(confirm, expected_user_id)
};

struct DeleteAccountReply {
    bool ok = false;
    std::string error;
    bool deleted = false;

    VORLANE_RECORD(ok, error, deleted)
};

/// The answer of "avatar_google" and "avatar_clear".
struct AvatarReply {
    bool ok = false;
    std::string error;
    std::string avatar_url;

    VORLANE_RECORD(ok, error, avatar_url)
};

/// The body of an answer with a status of 400 and above.
struct ServerError {
    std::string error;

    VORLANE_RECORD(error)
};

/// Calls and answers without fields.
struct Nothing {
    template <class V>
    void VisitFields(V&&) const {}
};

}  // namespace Vorlane
