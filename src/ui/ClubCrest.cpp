#include "ui/ClubCrest.h"

#include "cards/Teams.h"
#include "engine/Resources.h"

namespace Vorlane {

std::shared_ptr<Sprite> ClubCrest(int team) {
    const EquipeData* club = Teams::Find(team);
    return club ? Resources::Load<Sprite>(club->TeamSprite) : nullptr;
}

}  // namespace Vorlane
