#pragma once

namespace Vorlane {

/// The shop and the card draws: "shop", "purchase", "draw" and what they open.
void RegisterShopWindows();

}  // namespace Vorlane
