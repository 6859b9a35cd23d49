#pragma once
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>

namespace Vorlane {

/// What the command line asks for.
struct Options {
    std::string scene = "MatchSandbox";
    std::filesystem::path script, data, content;  // empty: none, or the usual place
    bool headless = false;
    int width = 1600, height = 720;
    std::optional<uint64_t> seed;

    /// None, with a line that says why, when it can't be understood.
    static std::optional<Options> Read(int count, char** words);
};

}  // namespace Vorlane
