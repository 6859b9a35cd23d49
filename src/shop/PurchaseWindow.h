#pragma once
#include <optional>

#include "player/Wallet.h"
#include "ui/Busy.h"
#include "ui/OpeningTouch.h"
#include "ui/Window.h"

namespace Vorlane {

struct CollectionItem;
class TreasureLight;

/// Confirms a purchase and then celebrates it. Opened with an item's id. It can't be closed while the server handles
/// the purchase.
class PurchaseWindow : public Window {
private:
    Frame GetFrame() const override { return {.size = {1360, 820}, .cross = false, .veilCloses = true}; }
    bool DelaysNotices() const override { return buying; }
    void OnStarted() override;
    void Build(Rect& page) override;
    bool Back() override { return buying; }

    std::optional<int> Balance() const;
    int Price() const;
    int OtherPrice() const;  // in the other currency; 0 if there is none
    Pay Payment() const;
    void AddTexts(Rect& page);
    void AddBalance(Rect& words);
    void AddButtons(Rect& page);
    void UpdateBalance();
    void SwitchCurrency();
    void ShowPurchasing();
    Task<> Buy();
    Routine Celebrate();

    const bool fromRight = TouchIsOnTheRight();
    const CollectionItem* item = nullptr;
    bool payInTickets = false;  // for an item that also has a price in coins
    bool buying = false;
    std::optional<int> shownBalance;  // empty until the wallet has loaded
    int shownPrice = 0, shownOtherPrice = 0;
    std::optional<Busy> busy;
    Ref<Rect> content, buttons;
    Ref<Label> purchasing;
    Ref<TreasureLight> light;
};

}  // namespace Vorlane
