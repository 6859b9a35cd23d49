/*
 * Turns the command line into `Options` in a single pass, and gives nothing after an error, which
 * it prints with or without the usage text. The words are also kept unchanged, because restarting
 * the game in a script builds the next command line from them.
 */
#include "app/Options.h"

#include <cstdio>
#include <string_view>

#include "base/Text.h"

namespace Vorlane {

namespace {

constexpr const char* Usage =
    "Usage:\n"
    "vorlane [SCENE] [--size 1600x720] [--seed N] [--data DIR] [--content DIR] [--server URL]\n"
    "vorlane --headless --script FILE [--hurried] [--series LINE] [the same options]\n";

// "1600x720" is cut at the x into 1600 and 720. Both sides must lie between 1 and 8192, so
// "9000x720" is refused.
bool ReadSize(std::string_view text, int& width, int& height) {
    constexpr int Largest = 8192;
    const size_t cross = text.find('x');
    return cross != text.npos && ReadNumber(text.substr(0, cross), width) &&
           ReadNumber(text.substr(cross + 1), height) && width > 0 && height > 0 && width <= Largest &&
           height <= Largest;
}

// False stands for an unknown name as well as for a value that can't be read; `Read` reports both
// in the same way. The seed remains empty unless it is given, so that others can choose a default.
bool ReadOption(Options& options, std::string_view name, std::string_view value) {
    if (name == "--script") return options.script = value, true;
    if (name == "--data") return options.data = value, true;
    if (name == "--content") return options.content = value, true;
    if (name == "--server") return options.server = value, true;
    if (name == "--resume") return bool(options.restart = FromJson<RestartState>(value));
    if (name == "--size") return ReadSize(value, options.width, options.height);
    if (name == "--series") return ReadNumber(value, options.series);
    if (name == "--seed") return ReadNumber(value, options.seed.emplace());
    return false;
}

}  // namespace

std::optional<Options> Options::Read(int count, char** words) {
    Options options;
    options.commandLine.assign(words, words + count);
    // Starts at 1 because the first word is the program itself.
    for (int i = 1; i < count; ++i) {
        const std::string_view word = words[i];
        if (word == "--help") {
            std::fputs(Usage, stdout);
            options.help = true;
            return options;
        }
        if (word == "--headless")
            options.headless = true;
        else if (word == "--hurried")
            options.hurried = true;
        else if (!word.starts_with("-"))
            options.scene = word;
        else if (i + 1 >= count || !ReadOption(options, word, words[i + 1])) {
            std::fprintf(stderr, "vorlane: %s is not understood\n%s", words[i], Usage);
            return {};
        } else
            ++i;
    }
    // Checked after the loop, so `--script` may come before or after `--headless`.
    if (options.headless && options.script.empty()) {
        std::fprintf(stderr, "vorlane: --headless plays a script: add --script FILE\n");
        return {};
    }
    return options;
}

}  // namespace Vorlane
