#pragma once
#include <string_view>

#include "engine/ui/Rect.h"
#include "ui/Plate.h"

namespace Vorlane {

enum class Whose { Player, Opponent, Others };

/// A club as a piece: its crest on a round plate whose colour says whose it is. Who has no club that is known here gets
/// the first letter of `name`.
Plate& AddClubDisc(Component& parent, int team, std::string_view name, Whose whose, Place place);

}  // namespace Vorlane
