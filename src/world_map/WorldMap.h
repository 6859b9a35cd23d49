#pragma once

namespace Vorlane {

/// "world_map": the ten kingdoms, to be walked over.
void RegisterWorldMap();

}  // namespace Vorlane
