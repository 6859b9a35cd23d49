#pragma once
#include "engine/Component.h"

namespace Vorlane {

/// A touch presses only what the player has had time to see at that place: what has just appeared, moved, changed its
/// words or been pressed takes none for a moment, and neither does what lay under a window that has just closed. So the
/// second of two quick taps never hits what the first one brought.
///
/// Add this beside a button whose quick taps all count, such as a zoom.
class QuickTaps : public Component {
public:
    /// Whether a touch there would press what it hits.
    static bool Ready(Vec2 pixel);
};

}  // namespace Vorlane
