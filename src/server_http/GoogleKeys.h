#pragma once
#include <chrono>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "base/Json.h"
#include "server/GoogleTokens.h"

namespace Vorlane {

/// Checks Google's identity tokens: signed with one of Google's published keys, issued for one of our client ids, and
/// not expired. Thread-safe.
class GoogleKeys {
public:
    /// The text at a web address; none on failure.
    using Fetch = std::function<std::optional<std::string>(const std::string& url)>;

    GoogleKeys(std::vector<std::string> clientIds, Fetch fetch = &FromTheWeb);

    std::optional<GoogleIdentity> OwnerOf(const std::string& idToken);

private:
    struct Key {
        std::string kid, n, e;

        VORLANE_RECORD(kid, n, e)
    };
    struct KeyList {
        std::vector<Key> keys;

        VORLANE_RECORD(keys)
    };
    static std::optional<std::string> FromTheWeb(const std::string& url);
    static bool IsSigned(const std::string& text, const std::string& signature, const Key& key);
    std::optional<Key> Find(const std::string& kid);

    const std::vector<std::string> clientIds;
    const Fetch fetch;
    std::mutex mutex;
    std::map<std::string, Key> keys;
    std::optional<std::chrono::steady_clock::time_point> fetched;
};

}  // namespace Vorlane
