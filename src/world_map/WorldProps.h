#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

class AventureWorldLife;
class AventureWorldView;

/// Boats and a whale, below the landmarks.
void AddSeaLife(Rect& ground, AventureWorldLife& life);
/// Smoke, birds, a balloon, and clouds that fade out when the view zooms in.
void AddSkyLife(Rect& ground, AventureWorldLife& life, AventureWorldView& view);

}  // namespace Vorlane
