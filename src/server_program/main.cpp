// The server program for online play. The game itself contains the same server, without the network.

#include <fcntl.h>
#include <sys/file.h>
#include <sys/resource.h>

#include <boost/asio/signal_set.hpp>
#include <csignal>
#include <cstdio>
#include <string>

#include "base/Log.h"
#include "cards/Catalogue.h"
#include "server/DownloadPacks.h"
#include "server/Server.h"
#include "server_http/GoogleKeys.h"
#include "server_http/HttpListener.h"
#include "server_http/MailCommand.h"
#include "server_http/Network.h"
#include "server_program/Arguments.h"
#include "server_program/OperatorCommands.h"

using namespace Vorlane;

namespace {

std::string ReadContent(const Files::Path& file) {
    auto text = Files::ReadText(file);
    if (!text) throw SettingsError(file.string() + " can't be read");
    return std::move(*text);
}

ServerServices MakeServices(const Arguments& arguments) {
    ServerServices services;
    if (!arguments.packs.empty()) services.packs = std::make_shared<DownloadPacks>(arguments.packs);
    if (!arguments.mail.empty())
        services.sendMail = [program = std::make_shared<MailCommand>(arguments.mail)](const Mail& mail) {
            program->Send(mail);
        };
    if (!arguments.googleClients.empty())
        services.checkGoogleToken = [keys = std::make_shared<GoogleKeys>(arguments.googleClients)](
                                        const std::string& token) { return keys->OwnerOf(token); };
    return services;
}

/// A clean shutdown would write to the failed disk again. The service manager must restart this process.
void ExitWithoutShutdown() {
    std::fputs("vorlane-server: syncing to the disk failed\n", stderr);
    std::_Exit(1);
}

ServerOptions MakeOptions(const Arguments& arguments) {
    if (!CollectionCatalog::Load(ReadContent(arguments.content / "Collection/Catalogue.json")))
        throw SettingsError("Collection/Catalogue.json can't be used");
    return {.file = arguments.data / "server.db",
            .durability = Store::Durability::EveryCommit,
            .settings = ServerSettings::Read(ReadContent(arguments.content / "server.json")),
            .services = MakeServices(arguments),
            .isPublic = true,
            .testHooks = arguments.test,
            .diskFailed = &ExitWithoutShutdown};
}

/// Every phone keeps up to seven connections open.
void AllowManyConnections() {
    rlimit files{};
    if (getrlimit(RLIMIT_NOFILE, &files) != 0) return;
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
}

/// Locks the data folder, since two servers would each pay for the same matches. False when another process has locked
/// it. The lock ends with the process, even after a crash.
bool LockFolder(const Files::Path& data) {
    std::error_code failed;
    std::filesystem::create_directories(data, failed);
    const int folder = open(data.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder < 0) throw SettingsError(data.string() + " can't be used");
    return flock(folder, LOCK_EX | LOCK_NB) == 0;
}

/// Accepts the operator's commands until SIGTERM.
void WaitForSignal(Server& server, const Files::Path& data) {
    boost::asio::io_context context;
    const OperatorSocket commands(server, context, data);
    boost::asio::signal_set ends(context, SIGINT, SIGTERM);
    ends.async_wait([&](auto, int) { context.stop(); });
    RunCallbacks(context);
}

void Serve(const Arguments& arguments) {
    if (!LockFolder(arguments.data)) throw SettingsError("another server uses " + arguments.data.string());
    Server server(MakeOptions(arguments));
    const HttpListener listener(server, arguments.http);
    std::printf("vorlane-server listens on port %d\n", int(listener.Port()));
    std::fflush(stdout);
    WaitForSignal(server, arguments.data);
}

OperatorReply GiveCommand(const Arguments& arguments) {
    if (!std::filesystem::exists(arguments.data / "server.db"))
        throw SettingsError(arguments.data.string() + " has no database");
    if (!LockFolder(arguments.data)) return OperatorSocket::Send(arguments.data, arguments.command);
    Server server(MakeOptions(arguments));
    return CarryOut(server, arguments.command);
}

}  // namespace

int main(int count, char** words) {
    const auto arguments = Arguments::Read({words, words + count});
    if (!arguments) return 2;
    if (arguments->help) return 0;
    std::signal(SIGPIPE, SIG_IGN);  // the program that reads the log may end
    std::signal(SIGHUP, SIG_IGN);   // it would end the server, and the service manager wouldn't restart it
    StampLog();
    AllowManyConnections();
    try {
        if (!arguments->command.Given()) {
            Serve(*arguments);
            return 0;
        }
        const OperatorReply reply = GiveCommand(*arguments);
        std::fprintf(reply.done ? stdout : stderr, "%s\n", reply.text.c_str());
        return reply.done ? 0 : 1;
    } catch (const std::exception& e) {
        std::fprintf(stderr, "vorlane-server: %s\n", e.what());
        return 1;
    }
}
