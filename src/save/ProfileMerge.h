#pragma once
#include "save/Profile.h"

namespace Vorlane {

/// Merges the changes that two phones made to one profile. `baseline` is the state that both started from; null if
/// unknown. With a baseline, nothing earned on either side is lost: counters add up and lists are united. Where both
/// changed a choice, this phone's counts.
ProfileData Merge(const ProfileData* baseline, const ProfileData& local, const ProfileData& remote);

}  // namespace Vorlane
