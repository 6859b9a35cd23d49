// The game's server for phones that meet. Inside the game runs the same one, without the network.

#include <sys/resource.h>

#include <boost/asio/signal_set.hpp>
#include <csignal>
#include <cstdio>
#include <string>
#include <string_view>

#include "cards/Catalogue.h"
#include "server/PackShelf.h"
#include "server/Server.h"
#include "server_http/GoogleKeys.h"
#include "server_http/HttpListener.h"
#include "server_http/MailCommand.h"

using namespace Vorlane;

namespace {

constexpr const char* Usage =
    "vorlane-server [--port 8710] --data DIR [--content DIR] [--packs DIR] [--tls CERTIFICATE KEY]\n"
    "               [--mail COMMAND] [--google CLIENT_ID]... [--test]\n"
    "  --content  what the game was built with; by default, resources beside this program\n"
    "  --mail     sends the codes for forgotten passwords: \"/usr/sbin/sendmail -t\"\n"
    "  --google   takes Google's sign-ins that were made for this client id\n"
    "  --packs    pictures that phones download, with their list, packs.json\n"
    "  --test     takes hooks at /test/ and has no limits: never where others can reach it\n";

struct Arguments {
    HttpListener::Options http;
    Files::Path data, content, packs;
    std::string mail;
    std::vector<std::string> googleClients;
    bool test = false;
};

std::optional<Arguments> Read(int count, char** words) {
    Arguments arguments;
    arguments.content = Files::Path(words[0]).parent_path() / "resources";
    for (int i = 1; i < count; ++i) {
        const std::string_view word = words[i];
        const int left = count - 1 - i;
        if (word == "--test")
            arguments.test = true;
        else if (word == "--port" && left >= 1)
            arguments.http.port = uint16_t(std::atoi(words[++i]));
        else if (word == "--data" && left >= 1)
            arguments.data = words[++i];
        else if (word == "--content" && left >= 1)
            arguments.content = words[++i];
        else if (word == "--mail" && left >= 1)
            arguments.mail = words[++i];
        else if (word == "--google" && left >= 1)
            arguments.googleClients.push_back(words[++i]);
        else if (word == "--packs" && left >= 1)
            arguments.packs = words[++i];
        else if (word == "--tls" && left >= 2) {
            arguments.http.certificate = words[++i];
            arguments.http.key = words[++i];
        } else
            return {};
    }
    if (arguments.data.empty()) return {};
    arguments.http.content = arguments.content;
    arguments.http.limits = !arguments.test;
    return arguments;
}

std::string Table(const Files::Path& file) {
    auto text = Files::ReadText(file);
    if (!text) throw SettingsError(file.string() + " can't be read");
    return std::move(*text);
}

ServerServices Outside(const Arguments& arguments) {
    ServerServices services;
    if (!arguments.packs.empty()) services.packs = std::make_shared<PackShelf>(arguments.packs);
    if (!arguments.mail.empty()) services.sendMail = MailCommand(arguments.mail);
    if (!arguments.googleClients.empty())
        services.checkGoogleToken = [keys = std::make_shared<GoogleKeys>(arguments.googleClients)](
                                        const std::string& token) { return keys->OwnerOf(token); };
    return services;
}

/// An orderly end would write once more what may be lost already. Whatever watches this process starts it again.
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
            .faults = arguments.test,
            .diskFailed = &EndAtOnce};
}

/// Every phone keeps a connection or two.
void AllowManyConnections() {
    rlimit files{};
    if (getrlimit(RLIMIT_NOFILE, &files) != 0) return;
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
}

void WaitForTheEnd() {
    boost::asio::io_context signals;
    boost::asio::signal_set ends(signals, SIGINT, SIGTERM);
    ends.async_wait([](auto, int) {});
    signals.run();
}

}  // namespace

int main(int count, char** words) {
    const auto arguments = Read(count, words);
    if (!arguments) {
        std::fputs(Usage, stderr);
        return 2;
    }
    AllowManyConnections();
    try {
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
