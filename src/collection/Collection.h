#pragma once

namespace Vorlane {

/// Makes "collection", "card", "formation" and "downloads" known to Windows.
void RegisterCollectionWindows();

}  // namespace Vorlane
