#pragma once
#include <optional>
#include <string>
#include <vector>

#include "server_http/HttpListener.h"
#include "server_program/OperatorCommands.h"

namespace Vorlane {

/// The options of the command line.
struct Arguments {
    /// None when they are invalid, after printing the error. With --help, prints the usage.
    static std::optional<Arguments> Read(const std::vector<std::string>& words);

    HttpListener::Options http;
    Files::Path data, content, packs;
    std::string mail;
    std::vector<std::string> googleClients;
    OperatorCommand command;  // given: carry it out and end
    bool test = false, help = false;
};

}  // namespace Vorlane
