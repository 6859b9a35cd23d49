#pragma once
#include <functional>
#include <optional>
#include <string>

#include "engine/Ref.h"
#include "engine/TaskTools.h"

namespace Vorlane {

enum class VideoEnd { Verified, Pending, Cancelled, Unavailable };
/// Text for the player after a video.
std::string Explain(VideoEnd end);

/// Rewarded videos for one purpose. `OfferVideos` sets the functions; until then no video is offered.
template <class OfferOf>
class RewardVideos : public Tracked {
public:
    using Offer = OfferOf;
    using End = VideoEnd;

    std::function<std::optional<Offer>()> offer;  // returns none when the configuration has no videos
    std::function<Task<End>(CancelToken)> watch;
    std::function<void()> readCredits;  // asks the server again for the earned credits
    Event<> Changed;

    std::optional<Offer> Offered() const { return offer && watch ? offer() : std::nullopt; }
};

}  // namespace Vorlane
