#pragma once

namespace Vorlane {

/// Connects matches to the player's data: the looks of cards, teams and cosmetics, and where results are saved. Call
/// once, at start-up.
void SetUpMatches();

}  // namespace Vorlane
