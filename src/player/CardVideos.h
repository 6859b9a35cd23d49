#pragma once
#include "player/RewardVideos.h"

namespace Vorlane {

struct CardVideoOffer {
    bool ready = false, loading = false;
    int credits = 0;  // earned, but not drawn yet
    int watchedToday = 0, mostToday = 5;

    bool UsedUp() const { return watchedToday >= mostToday; }
    bool CanWatch() const { return ready && !UsedUp(); }
    bool operator==(const CardVideoOffer&) const = default;
};

/// Videos that earn a card: The<CardVideos>().
class CardVideos : public RewardVideos<CardVideoOffer> {};

}  // namespace Vorlane
