#pragma once

namespace Vorlane {

/// From now on, it is an error in the log when a button opens a window and a control for deliberate taps lies where
/// that button was: a slow double tap would confirm unread.
void CheckConfirmations();

}  // namespace Vorlane
