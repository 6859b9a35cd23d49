#pragma once
#include <array>
#include <memory>

#include "base/Files.h"
#include "server_http/Network.h"

namespace Vorlane {

/// What the server proves its name with. Certificates are renewed every few weeks: the files are read again once they
/// have changed, and connections that are open stay so.
class Certificate {
public:
    /// Throws when the files can't be used.
    Certificate(Files::Path chain, Files::Path key);

    /// For the next connection; to be asked from one thread at a time.
    asio::ssl::context& Current();

private:
    using Written = std::array<std::filesystem::file_time_type, 2>;
    Written LastWritten() const;
    std::unique_ptr<asio::ssl::context> Read() const;

    const Files::Path chain, key;
    Written read;
    std::unique_ptr<asio::ssl::context> context;
};

}  // namespace Vorlane
