#pragma once
#include "engine/Component.h"

namespace Vorlane::Match::Runtime {

/// Marks objects of the pitch's floor, so that powers find it whatever model is used.
class PowerPitchSurface : public Component {};

}  // namespace Vorlane::Match::Runtime
