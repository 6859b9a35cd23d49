#pragma once
#include <array>
#include <chrono>
#include <memory>

#include "base/Files.h"
#include "server_http/Network.h"

namespace Vorlane {

/// The server's TLS certificate. It is renewed every few weeks, so the files are read again when they change; open
/// connections aren't affected.
class Certificate {
public:
    /// Throws when the files can't be used.
    Certificate(Files::Path chain, Files::Path key);

    /// For the next connection. Not thread-safe.
    asio::ssl::context& Current();

private:
    using Times = std::array<std::filesystem::file_time_type, 2>;
    using TimePoint = std::chrono::steady_clock::time_point;
    Times WriteTimes() const;  // of both files
    std::unique_ptr<asio::ssl::context> Load() const;
    void ReloadIfChanged();
    void WarnBeforeEnd();

    const Files::Path chain, key;
    Times triedTimes;
    TimePoint retryAt = TimePoint::max();  // after a failure
    TimePoint endCheckAt{};
    std::unique_ptr<asio::ssl::context> context;
};

}  // namespace Vorlane
