#pragma once
#include <memory>

namespace Vorlane {

class Sprite;

/// Null for an unknown club.
std::shared_ptr<Sprite> ClubCrest(int team);

}  // namespace Vorlane
