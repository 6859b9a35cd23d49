#pragma once

namespace Vorlane::Match::Runtime {

/// Lets every match have its feedback, its atmosphere and its dress; called once by the app's start-up. A match plays
/// without them just the same.
void AddMatchEffects();

}  // namespace Vorlane::Match::Runtime
