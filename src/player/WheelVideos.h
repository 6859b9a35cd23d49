#pragma once
#include <functional>
#include <optional>

#include "engine/Ref.h"
#include "engine/Task.h"
#include "protocol/Ads.h"

namespace Vorlane {

/// Videos that earn a spin of the wheel: The<WheelVideos>(). Whoever can show them fills this in; until then none is
/// offered.
class WheelVideos : public Tracked {
public:
    struct Offer {
        bool ready = false, loading = false;
        AdStatus status;

        bool Known() const { return status.ads_per_credit == 1; }  // else this game is older than its server
        bool CanWatch() const { return ready && Known() && status.verified_today < status.daily_limit; }
    };
    enum class End { Verified, Pending, Cancelled, Unavailable };

    std::function<std::optional<Offer>()> offer;  // none: the configuration has no videos
    std::function<Task<End>(CancelToken)> watch;
    std::function<void()> creditSpent;
    Event<> Changed;

    std::optional<Offer> Offered() const { return offer && watch ? offer() : std::nullopt; }
};

}  // namespace Vorlane
