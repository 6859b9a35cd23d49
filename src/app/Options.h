#pragma once
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "base/Json.h"

namespace Vorlane {

/// Where a script continues after its `restart` line: passed to the new process.
struct RestartState {
    int line = 0;            // the last one played
    double clock = 0;        // the server's, in Unix seconds
    bool temporary = false;  // the data folder is deleted when the script ends
    VORLANE_RECORD(line, clock, temporary)
};

/// The options from the command line.
struct Options {
    std::string scene = "SceneLogo";
    std::filesystem::path script, data, content;  // empty: none, or the default folder
    bool help = false;                            // printed already
    bool headless = false;
    bool hurried = false;  // the script taps everything twice
    int series = 0;        // the script makes the tap of this line again and again, then ends
    int width = 1600, height = 720;
    std::optional<uint64_t> seed;
    std::string server;  // its address; empty: the embedded server
    std::optional<RestartState> restart;
    std::vector<std::string> commandLine;

    /// Without --data, a headless script gets an empty folder, so that it never changes the player's data.
    bool UsesTemporaryData() const { return restart ? restart->temporary : headless && data.empty(); }

    /// None for an invalid command line; the reason is printed.
    static std::optional<Options> Read(int count, char** words);
};

}  // namespace Vorlane
