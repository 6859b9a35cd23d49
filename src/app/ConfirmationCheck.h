#pragma once

namespace Vorlane {

/// From now on, it is an error in the log when a tap opens a window and a second one at the same place, 0.9 s later,
/// would press a control for deliberate taps there: a slow double tap would confirm unread.
void CheckConfirmations();

}  // namespace Vorlane
