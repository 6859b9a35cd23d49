#pragma once

namespace Vorlane::Match::Runtime {

/// Adds feedback, atmosphere and cosmetics to every match. Called once at start-up; a match also works without them.
void AddMatchEffects();

}  // namespace Vorlane::Match::Runtime
