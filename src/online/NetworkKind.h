#pragma once
#include <string>

namespace Vorlane {

/// The type of the network connection, for analytics: "wifi" for any local network, "cellular" or "none".
std::string NetworkKind();

}  // namespace Vorlane
