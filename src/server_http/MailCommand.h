#pragma once
#include <string>
#include <vector>

#include "server/Work.h"

namespace Vorlane {

/// Sends codes by mail through a program such as "/usr/sbin/sendmail -t", which reads the whole mail, its receiver
/// included, from its input. No shell sees any of it.
class MailCommand {
public:
    /// `command` is the program and its arguments, apart by spaces.
    explicit MailCommand(const std::string& command);

    /// False when the program failed or took longer than 20 seconds.
    bool operator()(const Mail& mail) const;

private:
    std::vector<std::string> words;
};

}  // namespace Vorlane
