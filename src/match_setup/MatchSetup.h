#pragma once
#include "match/MatchOutcome.h"

namespace Vorlane {

/// Connects the pitch to the game around it: the looks of cards, teams and cosmetics, downloads and reports. Call once,
/// at start-up.
void SetUpMatches();

/// Adds a finished match to the player's statistics, history and card experience.
void SaveMatchResult(const Match::MatchOutcome& outcome);

}  // namespace Vorlane
