#pragma once

namespace Vorlane {

/// Registers the windows of the shop and the card draws: "shop", "purchase", "draw" and those that they open.
void RegisterShopWindows();

}  // namespace Vorlane
