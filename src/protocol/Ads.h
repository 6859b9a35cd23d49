#pragma once
// Rewarded videos. Only the server decides whether one was watched.

#include <cstdint>
#include <optional>
#include <string>

#include "base/Json.h"

namespace Vorlane {

struct AdConfig {
    int version = 0;  // 0 turns everything off
    bool ads_enabled = false;
    bool approved = false;
    bool analytics_enabled = false;
    std::string android_app_id, android_rewarded_id;
    std::string ios_app_id, ios_rewarded_id;
    int ads_per_credit = 0;
    int daily_limit = 0;
    int card_daily_limit = 0;

    VORLANE_RECORD(version, ads_enabled, approved, analytics_enabled, android_app_id, android_rewarded_id, ios_app_id,
                   ios_rewarded_id, ads_per_credit, daily_limit, card_daily_limit)
};

struct AdStatus {
    int verified_today = 0;
    int daily_limit = 0;
    int ad_progress = 0;
    int ads_per_credit = 0;
    int wheel_credits = 0;
    int cards_verified_today = 0;
    int card_daily_limit = 0;
    int card_credits = 0;

    VORLANE_RECORD(verified_today, daily_limit, ad_progress, ads_per_credit, wheel_credits, cards_verified_today,
                   card_daily_limit, card_credits)
};

struct AdTicket {
    std::string id;
    std::string user_id;
    std::string platform;
    std::string placement;
    std::string unit;
    std::string status;  // open, closed, verified or expired
    int64_t issued_at = 0;
    int64_t expires_at = 0;

    VORLANE_RECORD(id, user_id, platform, placement, unit, status, issued_at, expires_at)
};

/// "ads_begin": `placement` is "wheel" or "cards".
struct AdRequest {
    std::string placement;
    std::string platform;
    std::string app_id;
    std::string request_id;

    VORLANE_RECORD(placement, platform, app_id, request_id)
};

/// "ads_status" and "ads_close".
struct AdTicketCall {
    std::string ticket_id;

    VORLANE_RECORD(ticket_id)
};

/// The answer of "monetization_config" and of the three calls above.
struct AdReply {
    bool ok = false;
    std::string error;
    std::optional<AdConfig> config;
    std::optional<AdStatus> status;
    std::optional<AdTicket> ticket;

    VORLANE_RECORD(ok, error, config, status, ticket)
};

}  // namespace Vorlane
