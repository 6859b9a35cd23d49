#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

class AventureWorldLife;
class AventureWorldView;

/// Boats and a whale, below the landmarks.
void AddSeaLife(Rect& ground, AventureWorldLife& life);
/// Smoke, birds, a balloon, and clouds that part for whoever comes down.
void AddSkyLife(Rect& ground, AventureWorldLife& life, AventureWorldView& view);

}  // namespace Vorlane
