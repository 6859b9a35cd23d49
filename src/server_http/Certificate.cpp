#include "server_http/Certificate.h"

#include <fmt/chrono.h>

#include <algorithm>
#include <ctime>
#include <fstream>
#include <stdexcept>

#include "base/Log.h"

namespace Vorlane {

constexpr std::chrono::seconds RetryInterval{20};
constexpr std::chrono::hours EndCheckInterval{24};

Certificate::Certificate(Files::Path chain, Files::Path key)
    : chain(std::move(chain)), key(std::move(key)), triedTimes(WriteTimes()), context(Load()) {
    WarnBeforeEnd();
}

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
void Certificate::ReloadIfChanged() {
    const Times times = WriteTimes();
    const auto now = std::chrono::steady_clock::now();
    if (times == triedTimes && now < retryAt) return;
    triedTimes = times;
    try {
        context = Load();
        retryAt = TimePoint::max();
        endCheckAt = now;
        LogInfo("[Certificate] reloaded");
    } catch (const std::runtime_error& e) {
        retryAt = now + RetryInterval;
        LogWarning(std::string("[Certificate] the new files can't be used yet: ") + e.what());
    }
}

/// The server wouldn't notice that phones refuse its expired certificate. One that is valid for a few days only is
/// renewed in its last week, so that is no reason to warn.
void Certificate::WarnBeforeEnd() {
    const auto now = std::chrono::steady_clock::now();
    if (now < endCheckAt) return;
    endCheckAt = now + EndCheckInterval;
    const X509* used = SSL_CTX_get0_certificate(context->native_handle());
    const ASN1_TIME* end = X509_get0_notAfter(used);
    int daysLeft = 0, days = 0, seconds = 0;
    std::tm date{};
    if (!ASN1_TIME_diff(&days, &seconds, X509_get0_notBefore(used), end) ||
        !ASN1_TIME_diff(&daysLeft, &seconds, nullptr, end) || !ASN1_TIME_to_tm(end, &date))
        return;
    if (daysLeft < std::clamp(days / 3, 1, 7))
        LogError(fmt::format("[Certificate] {} {} on {:%F %R}. Renew it: phones refuse an expired one", chain.string(),
                             daysLeft < 0 || seconds < 0 ? "expired" : "expires", date));
}

asio::ssl::context& Certificate::Current() {
    ReloadIfChanged();
    WarnBeforeEnd();
    return *context;
}

}  // namespace Vorlane
