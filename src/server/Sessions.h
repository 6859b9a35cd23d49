#pragma once
#include <string>

#include "protocol/Accounts.h"
#include "server/Work.h"

namespace Vorlane {

/// Opens a session and returns its two tokens.
SessionTokens OpenSession(Caller& caller, const std::string& account);
void EndSessions(Work& work, const std::string& account);
/// The hash under which a device is stored. Its plain id would open the account.
std::string DeviceKey(const std::string& deviceId);
/// The device's next start opens this account. A device that already belongs to another player stays theirs.
void LinkDevice(Caller& caller, const std::string& account, const std::string& deviceId);

/// A setting in a store that replaces a damaged one, see EmbeddedServer.
inline constexpr const char* StoreReplacedKey = "replaced";

}  // namespace Vorlane
