#include "server_http/Certificate.h"

#include <fstream>
#include <stdexcept>

#include "base/Log.h"

namespace Vorlane {

constexpr std::chrono::seconds RetryInterval{20};

Certificate::Certificate(Files::Path chain, Files::Path key)
    : chain(std::move(chain)), key(std::move(key)), triedTimes(WriteTimes()), context(Load()) {}

Certificate::Times Certificate::WriteTimes() const {
    std::error_code missing;
    return {std::filesystem::last_write_time(chain, missing), std::filesystem::last_write_time(key, missing)};
}

std::unique_ptr<asio::ssl::context> Certificate::Load() const {
    for (const Files::Path& file : {chain, key})  // the TLS library's error names neither file nor reason
        if (!std::ifstream(file)) throw std::runtime_error(file.string() + " can't be read");
    auto loaded = std::make_unique<asio::ssl::context>(asio::ssl::context::tls_server);
    loaded->set_options(asio::ssl::context::no_tlsv1 | asio::ssl::context::no_tlsv1_1);
    loaded->use_certificate_chain_file(chain.string());
    loaded->use_private_key_file(key.string(), asio::ssl::context::pem);
    return loaded;
}

/// While only one of the two files has been replaced, they don't match: the previous certificate is used until they do.
/// New files are also tried again when they don't change any more: perhaps only their permissions were wrong.
asio::ssl::context& Certificate::Current() {
    const Times times = WriteTimes();
    const auto now = std::chrono::steady_clock::now();
    if (times == triedTimes && now < retryAt) return *context;
    triedTimes = times;
    try {
        context = Load();
        retryAt = TimePoint::max();
        LogInfo("[Certificate] reloaded");
    } catch (const std::runtime_error& e) {
        retryAt = now + RetryInterval;
        LogWarning(std::string("[Certificate] the new files can't be used yet: ") + e.what());
    }
    return *context;
}

}  // namespace Vorlane
