#pragma once

namespace Vorlane {

/// Connects the wheel and the card draws to the rewarded videos. Call it once at startup.
void OfferVideos();

}  // namespace Vorlane
