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
#include "server_program/Arguments.h"

using namespace Vorlane;

namespace {

std::string Table(const Files::Path& file) {
    auto text = Files::ReadText(file);
    if (!text) throw SettingsError(file.string() + " can't be read");
    return std::move(*text);
}

ServerServices Outside(const Arguments& arguments) {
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

/// Exits without a clean shutdown, which would write to the failed disk again. The service manager must restart this
/// process.
void EndAtOnce() {
    std::fputs("vorlane-server: the disk doesn't keep what is written\n", stderr);
    std::_Exit(1);
}

ServerOptions Prepare(const Arguments& arguments) {
    if (!CollectionCatalog::Load(Table(arguments.content / "Collection/Catalogue.json")))
        throw SettingsError("the catalogue can't be used");
    return {.file = arguments.data / "server.db",
            .durability = Store::Durability::EveryCommit,
            .settings = ServerSettings::Read(Table(arguments.content / "server.json")),
            .services = Outside(arguments),
            .forStrangers = true,
            .faults = arguments.test,
            .diskFailed = &EndAtOnce};
}

/// Every phone keeps one or two connections open.
void AllowManyConnections() {
    rlimit files{};
    if (getrlimit(RLIMIT_NOFILE, &files) != 0) return;
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
}

/// Locks the data folder, since two servers would each pay for the same matches. The lock ends with the process, even
/// after a crash.
void TakeFolder(const Files::Path& data) {
    std::error_code failed;
    std::filesystem::create_directories(data, failed);
    const int folder = open(data.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder < 0) throw SettingsError(data.string() + " can't be used");
    if (flock(folder, LOCK_EX | LOCK_NB) != 0) throw SettingsError("another server uses " + data.string());
}

void WaitForTheEnd() {
    boost::asio::io_context signals;
    boost::asio::signal_set ends(signals, SIGINT, SIGTERM);
    ends.async_wait([](auto, int) {});
    signals.run();
}

}  // namespace

int main(int count, char** words) {
    const auto arguments = Arguments::Read({words, words + count});
    if (!arguments) return 2;
    if (arguments->help) return 0;
    std::signal(SIGPIPE, SIG_IGN);  // the program that reads our log may end
    StampLog();
    AllowManyConnections();
    try {
        TakeFolder(arguments->data);
        Server server(Prepare(*arguments));
        const HttpListener listener(server, arguments->http);
        std::printf("vorlane-server listens on port %d\n", int(listener.Port()));
        std::fflush(stdout);
        WaitForTheEnd();
    } catch (const std::exception& e) {
        std::fprintf(stderr, "vorlane-server: %s\n", e.what());
        return 1;
    }
}
