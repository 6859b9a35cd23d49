#pragma once
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>

#include "base/Json.h"

namespace Vorlane {

/// Where a script goes on after its `restart` line. The game that it killed hands this to the next one.
struct Resumption {
    int line = 0;            // the last one played
    double clock = 0;        // the server's, in Unix seconds
    bool temporary = false;  // the data folder goes with the script
    VORLANE_RECORD(line, clock, temporary)
};

/// What the command line asks for.
struct Options {
    std::string scene = "SceneLogo";
    std::filesystem::path script, data, content;  // empty: none, or the usual place
    bool headless = false;
    bool hurried = false;  // the script's finger taps everything twice
    int width = 1600, height = 720;
    std::optional<uint64_t> seed;
    std::string server;  // its address; empty: the game brings its own
    std::optional<Resumption> resumption;
    std::vector<std::string> words;  // as they came

    /// None, with a line that says why, when it can't be understood.
    static std::optional<Options> Read(int count, char** words);
};

}  // namespace Vorlane
