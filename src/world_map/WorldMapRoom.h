#pragma once

namespace Vorlane {

/// Registers "world_map", the map of the ten kingdoms.
void RegisterWorldMap();

}  // namespace Vorlane
