/*
 * Turns the words of the command line into an Arguments object, or prints an error with the usage
 * text and gives none. A table maps each option's name to the number of words it takes and to a
 * function that stores them straight into the object; one loop walks through the words and looks
 * them up there. Defaults are set before that loop and values derived from others after it, so
 * different options may come in any order.
 */
#include "server_program/Arguments.h"

#include <cstdio>
#include <functional>
#include <map>

#include "base/Text.h"

namespace Vorlane {
namespace {

constexpr const char* Usage =
    "Usage: vorlane-server --data DIR [OPTIONS]\n"
    "  --data DIR         folder of the database and everything else that the server stores\n"
    "  --port PORT        default: 8710; 0 for any free port\n"
    "  --listen ADDRESS   IP address to listen on; default: all IPv4 addresses\n"
    "  --proxy ADDRESS    IP address of a reverse proxy, whose X-Forwarded-For header names the client\n"
    "  --tls CHAIN KEY    PEM files with the certificate chain and the private key; default: no TLS\n"
    "  --content DIR      the game's built resources; default: the folder \"resources\" beside this program\n"
    "  --packs DIR        pictures that phones download, with their list, packs.json\n"
    "  --mail COMMAND     program that sends mails with password reset codes: \"/usr/sbin/sendmail -t\"\n"
    "  --google ID        accept Google sign-ins for this client id; may be given several times\n"
    "  --test             enable test hooks at /test/ and disable rate limits; never on a public server\n"
    "  --delete-account NAME\n"
    "                     delete that player's account and end; a server may be running in the same folder\n"
    "  --rename-account NAME\n"
    "                     the same, but replace the name by \"joueur\" and a number\n"
    "  --help             show this text\n";

struct Option {
    size_t values;                                      // how many words follow the option
    std::function<bool(const std::string* words)> set;  // false when they are invalid
};

/// `target` is a std::string or a path.
template <class Text>
Option TextOption(Text& target) {
    return {1, [&target](const std::string* words) {
                target = words[0];
                return !words[0].empty();
            }};
}

Option Flag(bool& target) {
    return {0, [&target](const std::string*) { return target = true; }};
}

// The functions keep references into `arguments`, so the table may be used only while that object
// exists and stays in place. A repeated option overwrites its earlier value, except --google,
// which adds another client id.
std::map<std::string, Option> OptionsFor(Arguments& arguments) {
    HttpListener::Options& http = arguments.http;
    return {{"--help", Flag(arguments.help)},
            {"--test", Flag(arguments.test)},
            {"--port", {1, [&](auto words) { return ReadNumber(words[0], http.port); }}},
            {"--listen", TextOption(http.address)},
            {"--proxy", TextOption(http.proxy)},
            {"--data", TextOption(arguments.data)},
            {"--content", TextOption(arguments.content)},
            {"--packs", TextOption(arguments.packs)},
            {"--mail", TextOption(arguments.mail)},
            {"--delete-account", TextOption(arguments.command.deletes)},
            {"--rename-account", TextOption(arguments.command.renames)},
            {"--google",
             {1,
              [&](auto words) {
                  arguments.googleClients.push_back(words[0]);
                  return true;
              }}},
            {"--tls", {2, [&](auto words) {
                           http.certificate = words[0];
                           http.key = words[1];
                           return true;
                       }}}};
}

/// A program found through PATH is started by its name alone, so its folder has to be read from the system.
Files::Path ProgramFolder(const Files::Path& calledAs) {
    // "./bin/vorlane-server" gives "./bin", while a bare "vorlane-server" has no parent path. If
    // the link can't be read, the result is empty and the default content folder becomes
    // "resources" in the current folder.
    if (calledAs.has_parent_path()) return calledAs.parent_path();
    std::error_code unknown;
    return std::filesystem::read_symlink("/proc/self/exe", unknown).parent_path();
}

std::nullopt_t Fail(const std::string& error) {
    std::fprintf(stderr, "vorlane-server: %s\n%s", error.c_str(), Usage);
    return std::nullopt;
}

}  // namespace

std::optional<Arguments> Arguments::Read(const std::vector<std::string>& words) {
    Arguments arguments;
    arguments.content = ProgramFolder(words[0]) / "resources";
    const auto options = OptionsFor(arguments);
    // With the words vorlane-server --tls a b --test, i is 1 at --tls, 2 when a and b are stored,
    // and 4 at --test.
    for (size_t i = 1; i < words.size();) {
        const auto found = options.find(words[i]);
        if (found == options.end()) return Fail("unknown option " + words[i]);
        const auto& [name, option] = *found;
        ++i;
        // The count is checked first, so that no option reads past the last word: a final --data
        // leaves 0 words, fewer than its 1. The subtraction can't wrap, since i is at most
        // words.size() here.
        if (words.size() - i < option.values || !option.set(words.data() + i)) return Fail("invalid value for " + name);
        i += option.values;
    }
    // Comes before the check of --data, so that --help works alone. An invalid option still wins,
    // since the loop has gone through all words by now.
    if (arguments.help) {
        std::fputs(Usage, stdout);
        return arguments;
    }
    if (arguments.data.empty()) return Fail("--data is required");
    arguments.http.content = arguments.content;
    arguments.http.limits = !arguments.test;
    return arguments;
}

}  // namespace Vorlane
