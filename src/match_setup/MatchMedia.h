#pragma once

namespace Vorlane {

/// Brings pictures that don't ship with the game to whoever shows them, and fetches those of a coming match while the
/// curtain is down. A picture that can't be had never keeps anybody from playing: cards and pitch have their own looks.
struct MatchMedia {
    /// Once, at the start.
    static void Install();
};

}  // namespace Vorlane
