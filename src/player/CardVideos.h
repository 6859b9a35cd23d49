#pragma once
#include <functional>
#include <optional>

#include "engine/Ref.h"
#include "player/WheelVideos.h"

namespace Vorlane {

/// Videos that earn a card: The<CardVideos>(). Whoever can show them fills this in; until then none is offered.
class CardVideos : public Tracked {
public:
    struct Offer {
        bool ready = false, loading = false;
        int credits = 0;  // earned, but not drawn yet
        int watchedToday = 0, mostToday = 5;

        bool UsedUp() const { return watchedToday >= mostToday; }
        bool CanWatch() const { return ready && !UsedUp(); }
        bool operator==(const Offer&) const = default;
    };
    using End = WheelVideos::End;

    std::function<std::optional<Offer>()> offer;  // none: the configuration has no videos
    std::function<Task<End>(CancelToken)> watch;
    std::function<void()> creditSpent;
    Event<> Changed;

    std::optional<Offer> Offered() const { return offer && watch ? offer() : std::nullopt; }
};

}  // namespace Vorlane
