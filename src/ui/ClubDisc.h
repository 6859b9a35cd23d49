#pragma once
#include <string>
#include <string_view>

#include "engine/ui/Rect.h"
#include "ui/Plate.h"

namespace Vorlane {

enum class ClubSide { Player, Opponent, Others };

/// Shown for a club without a crest.
std::string FirstLetter(std::string_view name);

/// A club's crest on a round plate, whose colour shows whose club it is. An unknown club shows the first letter of
/// `name`.
Plate& AddClubDisc(Component& parent, int team, std::string_view name, ClubSide whose, Place place);

}  // namespace Vorlane
