#pragma once
#include "save/Profile.h"

namespace Vorlane {

/// Brings together what two phones made of one profile. `baseline` is what both started from; null when nobody knows.
/// There is always a result, and nothing that was earned on either side is missing in it: what is counted adds up,
/// lists unite, and where the player made two choices, this phone's holds.
ProfileData Merge(const ProfileData* baseline, const ProfileData& local, const ProfileData& remote);

}  // namespace Vorlane
