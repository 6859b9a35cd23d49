#pragma once
#include "protocol/Accounts.h"

namespace Vorlane {

/// "auth_reset_confirm": of the account's devices, only this one stays linked.
struct ResetConfirmation : ResetRequest {
    std::string device_id;

    VORLANE_RECORD_OF(ResetRequest, device_id)
};

}  // namespace Vorlane
