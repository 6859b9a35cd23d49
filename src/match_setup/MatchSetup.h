#pragma once

namespace Vorlane {

/// Tells matches what they don't know by themselves: what cards, teams and cosmetics look like, and where a result that
/// counts is written down. Once, at the start.
void SetUpMatches();

}  // namespace Vorlane
