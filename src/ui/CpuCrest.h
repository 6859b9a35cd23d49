#pragma once
#include <memory>

#include "engine/Texture.h"

namespace Vorlane {

/// Crests of the computer's cup teams, whose ids are below -1000. The first fifteen are pictures; each later team gets
/// a generated flower.
struct CpuCrest {
    static std::shared_ptr<Sprite> Get(int teamId);
};

}  // namespace Vorlane
