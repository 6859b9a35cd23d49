#pragma once

namespace Vorlane {

/// Registers the windows "collection", "card", "formation" and "downloads".
void RegisterCollectionWindows();

}  // namespace Vorlane
