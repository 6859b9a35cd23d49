#pragma once

namespace Vorlane::Match::Runtime {

/// Adds this room's displays to every match; called once at app start.
void AddMatchDisplays();

}  // namespace Vorlane::Match::Runtime
