#pragma once
#include "player/RewardVideos.h"
#include "protocol/Ads.h"

namespace Vorlane {

struct WheelVideoOffer {
    bool ready = false, loading = false;
    AdStatus status;

    bool Known() const { return status.ads_per_credit == 1; }  // otherwise the server is newer than this game
    bool CanWatch() const { return ready && Known() && status.verified_today < status.daily_limit; }
};

/// Videos that earn a spin of the wheel: The<WheelVideos>().
class WheelVideos : public RewardVideos<WheelVideoOffer> {};

}  // namespace Vorlane
