#pragma once
#include "player/Wallet.h"
#include "ui/Window.h"

namespace Vorlane {

/// A summary of the odds: by rarity, plus the guarantees. Opened with the number of cards, "1" or "10".
class OddsWindow : public Window {
    Frame GetFrame() const override;
    void Build(Rect& page) override;
    void OnStarted() override { The<Wallet>().Changed.Add(this, &OddsWindow::Refresh); }
    void Refresh();
    void AddRarity(Rect& page, int index);

    Ref<Label> odds[4], pity, guarantee;
};

/// Every card that can be drawn, with its own probability.
class PoolWindow : public Window {
    Frame GetFrame() const override { return {.form = Form::Screen}; }
    void Build(Rect& page) override;
};

}  // namespace Vorlane
