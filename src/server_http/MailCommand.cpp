#include "server_http/MailCommand.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <stdexcept>
#include <thread>

#include "base/Log.h"
#include "base/Text.h"

namespace Vorlane {
namespace {

constexpr std::chrono::seconds Timeout{20};

/// With the receiver, the code and its minutes. In all four languages, since the server doesn't know the player's.
constexpr const char* MailText =
    "To: <{0}>\n"
    "Subject: Vorlane Football: {1}\n"
    "MIME-Version: 1.0\n"
    "Content-Type: text/plain; charset=utf-8\n"
    "Content-Transfer-Encoding: 8bit\n\n"
    "Ton code, valable {2} minutes : {1}\n"
    "Your code, good for {2} minutes: {1}\n"
    "Tu código, válido durante {2} minutos: {1}\n"
    "Dein Code, {2} Minuten gültig: {1}\n";

}  // namespace

MailCommand::MailCommand(const std::string& command) {
    for (std::string& word : Split(command, ' '))
        if (!word.empty()) words.push_back(std::move(word));
    if (words.empty() || !std::filesystem::is_regular_file(words[0]) || access(words[0].c_str(), X_OK) != 0)
        throw std::runtime_error("\"" + command + "\" can't be used as a mail program");
}

void MailCommand::Send(const Mail& mail) {
    if (++waiting > MostWaiting) {
        --waiting;
        return LogError("[MailCommand] a mail was dropped: too many are waiting");
    }
    workers.Add([this, mail] {
        Run(mail);
        --waiting;
    });
}

void MailCommand::Run(const Mail& mail) const {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) return LogError("[MailCommand] the pipe to the mail program can't be opened");
    const std::string text = fmt::format(MailText, mail.to, mail.code, Mail::CodeMinutes);
    // Doesn't block, since the text fits into the pipe's buffer.
    const bool written = write(ends[1], text.data(), text.size()) == ssize_t(text.size());
    close(ends[1]);

    std::vector<char*> arguments;
    for (const std::string& word : words) arguments.push_back(const_cast<char*>(word.c_str()));
    arguments.push_back(nullptr);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[0], STDIN_FILENO);
    posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);  // closes our port and connections there
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t signals;  // reset them: we may ignore some that it needs
    sigfillset(&signals);
    posix_spawnattr_setsigdefault(&attributes, &signals);
    posix_spawnattr_setpgroup(&attributes, 0);  // its own process group, to kill its children too
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETPGROUP);
    pid_t program = 0;
    const bool started =
        written && posix_spawn(&program, arguments[0], &actions, &attributes, arguments.data(), environ) == 0;
    posix_spawn_file_actions_destroy(&actions);
    posix_spawnattr_destroy(&attributes);
    close(ends[0]);
    if (!started || !EndsWithSuccess(program)) LogError("[MailCommand] a mail couldn't be sent");
}

/// Waits for the program. False when it fails, or takes too long and is killed.
bool MailCommand::EndsWithSuccess(int program) const {
    const auto deadline = std::chrono::steady_clock::now() + Timeout;
    int status = 0;
    while (waitpid(program, &status, WNOHANG) == 0) {
        if (stopping) return true;
        if (std::chrono::steady_clock::now() > deadline) {
            kill(-program, SIGKILL);
            waitpid(program, &status, 0);
            return false;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    return WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

}  // namespace Vorlane
