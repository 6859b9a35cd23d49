#include "world_map/WorldMapRoom.h"

#include "world_map/WorldMapWindow.h"

namespace Vorlane {

void RegisterWorldMap() {
    Windows::Register<WorldMapWindow>("world_map");
}

}  // namespace Vorlane
