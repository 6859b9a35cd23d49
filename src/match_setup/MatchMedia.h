#pragma once

namespace Vorlane {

/// Gives screens the downloaded pictures, and downloads those of the next match behind the loading curtain. A failed
/// download never stops a match: cards and pitch have default looks.
struct MatchMedia {
    /// Call once, at start-up.
    static void Install();
};

}  // namespace Vorlane
