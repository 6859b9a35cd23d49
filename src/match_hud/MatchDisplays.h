#pragma once

namespace Vorlane::Match::Runtime {

/// Lets this room's displays join every match; called once by the app's start-up.
void AddMatchDisplays();

}  // namespace Vorlane::Match::Runtime
