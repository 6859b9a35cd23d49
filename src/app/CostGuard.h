#pragma once

namespace Vorlane {

/// Checks a script that makes one tap several times. Once `ExpectNone` was called, everything that costs, deletes,
/// sends or gives something up is an error in the log, except retries of earlier requests.
class CostGuard {
public:
    static void Install();
    static void ExpectNone();
};

}  // namespace Vorlane
