#include "server_program/Arguments.h"

#include <charconv>
#include <cstdio>
#include <functional>
#include <map>

namespace Vorlane {
namespace {

constexpr const char* Usage =
    "vorlane-server --data DIR [--port 8710] [--listen ADDRESS] [--proxy ADDRESS] [--tls CERTIFICATE KEY]\n"
    "               [--content DIR] [--packs DIR] [--mail COMMAND] [--google CLIENT_ID]... [--test]\n"
    "  --data     where players and everything else are kept\n"
    "  --listen   this machine's address to be reached at; by default, all of its IPv4 addresses\n"
    "  --proxy    calls from this address say in X-Forwarded-For for whom they are\n"
    "  --content  what the game was built with; by default, resources beside this program\n"
    "  --packs    pictures that phones download, with their list, packs.json\n"
    "  --mail     sends the codes for forgotten passwords: \"/usr/sbin/sendmail -t\"\n"
    "  --google   takes Google's sign-ins that were made for this client id\n"
    "  --test     takes hooks at /test/ and has no limits: never where others can reach it\n";

/// Takes the words that follow an option. False when they make no sense.
using Take = std::function<bool(const std::string* words)>;
struct Option {
    size_t words;
    Take take;
};

bool ReadPort(const std::string& word, uint16_t& port) {
    const char* end = word.data() + word.size();
    const auto [read, trouble] = std::from_chars(word.data(), end, port);
    return trouble == std::errc() && read == end;
}

template <class Text>
Option Into(Text& text) {
    return {1, [&text](const std::string* words) { return text = words[0], !words[0].empty(); }};
}

std::map<std::string, Option> OptionsFor(Arguments& arguments) {
    HttpListener::Options& http = arguments.http;
    return {{"--help", {0, [&](auto) { return arguments.help = true; }}},
            {"--test", {0, [&](auto) { return arguments.test = true; }}},
            {"--port", {1, [&](auto words) { return ReadPort(words[0], http.port); }}},
            {"--listen", Into(http.address)},
            {"--proxy", Into(http.proxy)},
            {"--data", Into(arguments.data)},
            {"--content", Into(arguments.content)},
            {"--packs", Into(arguments.packs)},
            {"--mail", Into(arguments.mail)},
            {"--google", {1, [&](auto words) { return arguments.googleClients.push_back(words[0]), true; }}},
            {"--tls", {2, [&](auto words) {
                           http.certificate = words[0];
                           http.key = words[1];
                           return true;
                       }}}};
}

/// A program found through PATH is called by its name alone, so the system must tell its folder.
Files::Path ProgramFolder(const Files::Path& calledAs) {
    if (calledAs.has_parent_path()) return calledAs.parent_path();
    std::error_code unknown;
    return std::filesystem::read_symlink("/proc/self/exe", unknown).parent_path();
}

std::nullopt_t Refuse(const std::string& why) {
    std::fprintf(stderr, "vorlane-server: %s\n%s", why.c_str(), Usage);
    return std::nullopt;
}

}  // namespace

std::optional<Arguments> Arguments::Read(const std::vector<std::string>& words) {
    Arguments arguments;
    arguments.content = ProgramFolder(words[0]) / "resources";
    const auto options = OptionsFor(arguments);
    for (size_t i = 1; i < words.size();) {
        const auto known = options.find(words[i]);
        if (known == options.end()) return Refuse(words[i] + " is unknown");
        const Option& option = known->second;
        if (words.size() - ++i < option.words || !option.take(words.data() + i))
            return Refuse(known->first + " needs something else");
        i += option.words;
    }
    if (arguments.help) return std::fputs(Usage, stdout), arguments;
    if (arguments.data.empty()) return Refuse("--data is missing");
    arguments.http.content = arguments.content;
    arguments.http.limits = !arguments.test;
    return arguments;
}

}  // namespace Vorlane
