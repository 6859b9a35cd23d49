#pragma once
#include "protocol/Accounts.h"

namespace Vorlane {

/// "auth_reset_confirm": of the account's phones, only the one that asks keeps it.
struct ResetConfirmation : ResetRequest {
    std::string device_id;

    VORLANE_RECORD_OF(ResetRequest, device_id)
};

}  // namespace Vorlane
