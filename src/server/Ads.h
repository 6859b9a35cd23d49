#pragma once
#include <string>

#include "server/Work.h"

namespace Vorlane {

/// Turns a ticket into one credit, once. Call it only when the ad network has confirmed that the video was watched,
/// never because a phone says so. False for a ticket that is unknown, expired, already verified or above the day's
/// limit.
bool VerifyAd(Work& work, const std::string& ticketId);

}  // namespace Vorlane
