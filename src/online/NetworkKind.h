#pragma once
#include <string>

namespace Vorlane {

/// Over what this phone reaches the server now, for the statistics: "wifi" for any local network, "cellular" or "none".
std::string NetworkKind();

}  // namespace Vorlane
