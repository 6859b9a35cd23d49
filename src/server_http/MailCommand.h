#pragma once
#include <atomic>
#include <string>
#include <vector>

#include "base/Workers.h"
#include "server/Work.h"

namespace Vorlane {

/// Sends codes by mail through a program such as "/usr/sbin/sendmail -t", which reads the whole mail with its receiver
/// from standard input. No shell is involved. Runs on its own threads, since the program may hang; after 20 seconds it
/// is killed.
class MailCommand {
public:
    /// `command` is the program and its arguments, separated by spaces. Throws when there is no such program.
    explicit MailCommand(const std::string& command);
    /// Still passes waiting mails to the program, but no longer waits for it to end.
    ~MailCommand() { stopping = true; }

    /// Returns at once. Failures are logged.
    void Send(const Mail& mail);

private:
    void Run(const Mail& mail) const;
    bool EndsWithSuccess(int program) const;

    static constexpr int MostWaiting = 100;  // so few that codes arrive before they expire, even at 20 s each
    std::vector<std::string> words;
    std::atomic<int> waiting = 0;
    std::atomic<bool> stopping = false;
    Workers workers{4};  // last, so that they end first
};

}  // namespace Vorlane
