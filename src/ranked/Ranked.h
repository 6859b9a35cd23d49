#pragma once

namespace Vorlane {

/// "ranked", "ranking", and what follows an online match: "progress" and "promotion".
void RegisterRankedWindows();

}  // namespace Vorlane
