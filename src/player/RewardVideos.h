#pragma once
#include <functional>
#include <optional>

#include "engine/Ref.h"
#include "engine/TaskTools.h"

namespace Vorlane {

enum class VideoEnd { Verified, Pending, Cancelled, Unavailable };

/// Videos that earn something. Whoever can show them fills this in; until then none is offered.
template <class OfferOf>
class RewardVideos : public Tracked {
public:
    using Offer = OfferOf;
    using End = VideoEnd;

    std::function<std::optional<Offer>()> offer;  // none: the configuration has no videos
    std::function<Task<End>(CancelToken)> watch;
    std::function<void()> readCredits;  // asks the server anew what has been earned
    Event<> Changed;

    std::optional<Offer> Offered() const { return offer && watch ? offer() : std::nullopt; }
};

}  // namespace Vorlane
