/*
 * Ties the names used with Windows::Open to the window classes of the shop and the draws.
 */
#include "shop/ShopRoom.h"

#include "shop/CardReviewWindow.h"
#include "shop/DrawWindow.h"
#include "shop/OddsWindow.h"
#include "shop/PurchaseWindow.h"
#include "shop/RevealWindow.h"
#include "shop/ShopWindow.h"
#include "shop/TenCardsWindow.h"

namespace Vorlane {

void RegisterShopWindows() {
    Windows::Register<ShopWindow>("shop");
    Windows::Register<PurchaseWindow>("purchase");
    Windows::Register<DrawWindow>("draw");
    Windows::Register<OddsWindow>("draw_odds");
    Windows::Register<PoolWindow>("draw_pool");
    Windows::Register<RevealWindow>("draw_card");
    Windows::Register<TenCardsWindow>("draw_ten");
    // TenCardsWindow casts the window opened under this name to CardReviewWindow, so keep the two
    // together.
    Windows::Register<CardReviewWindow>("drawn_card");
}

}  // namespace Vorlane
