#pragma once
#include <atomic>
#include <string>
#include <vector>

#include "base/Workers.h"
#include "server/Work.h"

namespace Vorlane {

/// Sends codes by mail through a program such as "/usr/sbin/sendmail -t", which reads the whole mail, its receiver
/// included, from its input. No shell sees any of it. The program may hang: nobody waits for it but threads of its own,
/// and they no longer than 20 seconds.
class MailCommand {
public:
    /// `command` is the program and its arguments, apart by spaces. Throws when there is no such program.
    explicit MailCommand(const std::string& command);
    /// Mails that are still waiting are handed over too, but nobody waits for their programs any more.
    ~MailCommand() { ending = true; }

    /// Returns at once. Failures are logged.
    void Send(const Mail& mail);

private:
    void Run(const Mail& mail) const;
    bool Succeeds(int program) const;

    static constexpr int MostWaiting = 100;  // if each takes its 20 seconds, codes still arrive before they expire
    std::vector<std::string> words;
    std::atomic<int> waiting = 0;
    std::atomic<bool> ending = false;
    Workers workers{4};  // last, so that they end first
};

}  // namespace Vorlane
