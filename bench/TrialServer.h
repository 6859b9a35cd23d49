#pragma once
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>

#include "GameSettings.h"
#include "base/Hash.h"
#include "protocol/Accounts.h"
#include "server/Server.h"
#include "server_http/HttpListener.h"

namespace Vorlane {

/// Monotonic time in seconds.
inline double Now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

inline int Argument(int count, char** words, int place, int usual) {
    return count > place ? std::atoi(words[place]) : usual;
}

/// A server with the same settings as vorlane-server, on a free port, with a temporary database.
class TrialServer {
public:
    explicit TrialServer(std::function<double()> clock = {}) {
        server = std::make_unique<Server>(ServerOptions{.file = folder / "server.db",
                                                        .durability = Store::Durability::EveryCommit,
                                                        .settings = LoadGameSettings(),
                                                        .clock = std::move(clock)});
        listener = std::make_unique<HttpListener>(
            *server,
            HttpListener::Options{.port = 0, .content = VORLANE_CONTENT, .limits = false, .address = "127.0.0.1"});
    }
    ~TrialServer() {
        listener.reset();
        server.reset();
        std::filesystem::remove_all(folder);
    }

    Server* operator->() const { return server.get(); }
    uint16_t Port() const { return listener->Port(); }
    /// Creates a player and returns the access token.
    std::string SignIn() const {
        const auto answer = server->Handle({"sign_in_device", ToJson(DeviceSignIn{NewGuid(), true}), "", NewGuid()});
        return FromJson<SessionTokens>(answer.body)->access;
    }

private:
    const Files::Path folder = std::filesystem::temp_directory_path() / ("vorlane-" + NewGuid());
    std::unique_ptr<Server> server;
    std::unique_ptr<HttpListener> listener;
};

}  // namespace Vorlane
