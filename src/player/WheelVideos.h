#pragma once
#include "player/RewardVideos.h"
#include "protocol/Ads.h"

namespace Vorlane {

struct WheelVideoOffer {
    bool ready = false, loading = false;
    AdStatus status;

    bool Known() const { return status.ads_per_credit == 1; }  // else this game is older than its server
    bool CanWatch() const { return ready && Known() && status.verified_today < status.daily_limit; }
};

/// Videos that earn a spin of the wheel: The<WheelVideos>().
class WheelVideos : public RewardVideos<WheelVideoOffer> {};

}  // namespace Vorlane
