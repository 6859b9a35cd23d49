#pragma once
#include <string>

#include "server/Work.h"

namespace Vorlane {

/// The ad network says that this ticket's video was watched: it becomes one credit, once. False for a ticket that is
/// unknown, over, verified already or beyond its day's limit. A phone's word never comes here.
bool VerifyAd(Work& work, const std::string& ticketId);

}  // namespace Vorlane
