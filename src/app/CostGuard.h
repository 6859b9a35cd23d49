#pragma once

namespace Vorlane {

/// From now on, everything that costs, deletes, sends or gives something up is an error in the log: the script only
/// repeats a tap.
void ExpectNoCosts();

}  // namespace Vorlane
