#pragma once
#include <string>

#include "protocol/Social.h"
#include "server/Work.h"

namespace Vorlane {

/// Kept until it expires or its owner deletes it, and told at once to a phone that listens.
void SendNotice(Work& work, const std::string& account, NoticeCode code, const std::string& subject,
                const std::string& content, const std::string& sender = {});

}  // namespace Vorlane
