#pragma once
#include "protocol/Accounts.h"

namespace Vorlane {

/// "auth_reset_confirm": of the account's devices, only this one stays linked.
struct ResetConfirmation : ResetRequest {
    std::string device_id;

    VORLANE_RECORD_OF(ResetRequest, device_id)
};

struct ResetReply : LoginReply {
    /// The account's id if the new password has removed its Google identity, which may have been a stranger's.
    std::string lost_google;

    VORLANE_RECORD_OF(LoginReply, lost_google)
};

/// "password_google": a new password for the signed-in account, for players whose e-mail address is wrong. Refused with
/// "invalid_token", "other_google", or "late_google" if the identity was linked after the e-mail address.
struct GooglePassword {
    std::string id_token;
    std::string password;
    std::string device_id;  // as in ResetConfirmation

    VORLANE_RECORD(id_token, password, device_id)
};

}  // namespace Vorlane
