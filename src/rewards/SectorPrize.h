#pragma once
#include <optional>
#include <string>

#include "rewards/RewardPart.h"

namespace Vorlane {

/// How wheel and lists show the prize of a sector. Until the server's prizes have loaded, the usual ones are shown.
struct SectorPrize {
    RewardPart part;
    std::string number;         // "2 000"; empty for an item
    std::string name;           // "Carte XP · 2 000"
    std::optional<int> chance;  // percent; none until the server has told it

    static SectorPrize Of(int segment);
    void ShowPicture(Rect& place) const;  // instead of the last one
};

}  // namespace Vorlane
