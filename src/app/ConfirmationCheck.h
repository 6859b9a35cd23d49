#pragma once

namespace Vorlane {

/// From now on, it is an error in the log when a tap opens a window and a control for deliberate taps lies there that
/// isn't `readFirst`: a slow double tap would confirm unread.
void CheckConfirmations();

}  // namespace Vorlane
