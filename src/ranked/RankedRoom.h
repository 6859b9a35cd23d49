#pragma once

namespace Vorlane {

/// Registers "ranked", "ranking", and the windows after an online match: "progress" and "promotion".
void RegisterRankedWindows();

}  // namespace Vorlane
