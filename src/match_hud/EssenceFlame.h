#pragma once
#include <memory>

#include "engine/Texture.h"

namespace Vorlane::Match::Runtime {

/// The little flame that stands for ten points of energy, drawn once: grey, to be tinted.
std::shared_ptr<Sprite> EssenceFlame();

}  // namespace Vorlane::Match::Runtime
