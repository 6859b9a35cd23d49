/*
 * Checks, without any state of its own, that a server configuration is switched on, well formed
 * and meant for this build.
 */
#include "telemetry/MonetizationPolicy.h"

#include <algorithm>
#include <string_view>

namespace Vorlane {
namespace {

constexpr std::string_view Prefix = "ca-app-pub-", TrialPublisher = "3940256099942544";
constexpr size_t PublisherDigits = 16, OwnDigits = 10;

// True for an empty text, so callers must check the length themselves.
bool AreDigits(std::string_view text) {
    return std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; });
}

// The length must be 11 + 16 + 1 + 10 = 38. Testing it first keeps the later positions in range:
// publisher from 11, separator at 27, own digits from 28.
bool IsId(std::string_view id, char between) {
    if (id.size() != Prefix.size() + PublisherDigits + 1 + OwnDigits || !id.starts_with(Prefix)) return false;
    const std::string_view publisher = id.substr(Prefix.size(), PublisherDigits);
    return AreDigits(publisher) && publisher != TrialPublisher && id[Prefix.size() + PublisherDigits] == between &&
           AreDigits(id.substr(id.size() - OwnDigits));
}

}  // namespace

bool MonetizationPolicy::IsAppId(const std::string& id) {
    return IsId(id, '~');
}
bool MonetizationPolicy::IsUnitId(const std::string& id) {
    return IsId(id, '/');
}

// Any platform but "android" gets the iOS unit. The reference points into `config`.
const std::string& MonetizationPolicy::UnitOf(const AdConfig& config, const std::string& platform) {
    return platform == "android" ? config.android_rewarded_id : config.ios_rewarded_id;
}

bool MonetizationPolicy::CanRequest(const AdConfig& config, const std::string& platform,
                                    const std::string& builtAppId) {
    if (config.version <= 0 || !config.ads_enabled || !config.approved) return false;
    if (platform != "android" && platform != "ios") return false;
    const std::string& app = platform == "android" ? config.android_app_id : config.ios_app_id;
    const std::string& unit = UnitOf(config, platform);
    constexpr size_t publisher = Prefix.size() + PublisherDigits;
    // The app id must be the one built into the game, and the first 27 characters, prefix and
    // publisher, must agree: an app and a unit of different publishers are refused.
    return builtAppId == app && IsAppId(app) && IsUnitId(unit) && app.compare(0, publisher, unit, 0, publisher) == 0;
}

}  // namespace Vorlane
