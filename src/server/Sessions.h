#pragma once
#include <string>

#include "protocol/Accounts.h"
#include "server/Work.h"

namespace Vorlane {

/// A new session of that account: its two tokens.
SessionTokens OpenSession(Caller& caller, const std::string& account);
void EndSessions(Work& work, const std::string& account);
/// Devices are kept as hashes: whoever knows a device's id can open its account.
std::string DeviceKey(const std::string& deviceId);

}  // namespace Vorlane
