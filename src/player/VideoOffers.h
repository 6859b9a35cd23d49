#pragma once

namespace Vorlane {

/// Lets wheel and draws offer videos wherever the server's configuration has them. Called once, at the start.
void OfferVideos();

}  // namespace Vorlane
