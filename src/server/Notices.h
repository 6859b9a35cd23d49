#pragma once
#include <string>

#include "protocol/Social.h"
#include "server/Work.h"

namespace Vorlane {

/// Stores a notice until it expires or the player deletes it, and sends it at once to a connected phone.
void SendNotice(Work& work, const std::string& account, NoticeCode code, const std::string& subject,
                const std::string& content, const std::string& sender = {});

}  // namespace Vorlane
