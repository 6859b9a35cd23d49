#pragma once
#include "engine/Component.h"

namespace Vorlane::Match::Runtime {

/// Marks what belongs to the pitch's floor, so that powers find it whatever it is made of.
class PowerPitchSurface : public Component {};

}  // namespace Vorlane::Match::Runtime
