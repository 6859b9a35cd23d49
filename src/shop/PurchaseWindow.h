#pragma once
#include <optional>

#include "engine/Task.h"
#include "player/Wallet.h"
#include "ui/Busy.h"
#include "ui/Window.h"

namespace Vorlane {

struct CollectionItem;
class TreasureLight;

/// The last question before a purchase, opened for an item's id, and the joy after it. While the server works, nothing
/// closes it.
class PurchaseWindow : public Window {
private:
    Frame Framed() const override { return {.size = {1360, 820}, .cross = false, .veilCloses = true}; }
    void OnStarted() override;
    void Build(Rect& page) override;
    bool Back() override { return buying; }

    std::optional<int> Balance() const;
    int Price() const;
    Pay Means() const;
    void AddWords(Rect& page);
    void AddBalance(Rect& words);
    void AddButtons(Rect& page);
    void BuildAgain();
    void HearMoney();
    void Switch();
    void ShowPurchasing();
    Task<> Buy();
    Routine Celebrate();

    const CollectionItem* item = nullptr;
    bool otherPrice = false;  // in tickets, of an item that also has a price in coins
    bool buying = false;
    std::optional<int> shownBalance;  // none until the server has told it
    std::optional<Busy> busy;
    Ref<Rect> whole, buttons;
    Ref<Label> purchasing;
    Ref<TreasureLight> light;
};

}  // namespace Vorlane
