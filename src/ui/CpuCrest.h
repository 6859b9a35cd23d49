#pragma once
#include <memory>

#include "engine/Texture.h"

namespace Vorlane {

/// Crests of the computer's cup teams, whose ids are -1000 and below: the first fifteen are drawn, any
/// beyond have a flower of their own each, painted once.
struct CpuCrest {
    static std::shared_ptr<Sprite> Get(int teamId);
};

}  // namespace Vorlane
