#pragma once
#include "player/Wallet.h"
#include "ui/Window.h"

namespace Vorlane {

/// The chances in short: by rarity, and what is promised. Opened for the number of cards, "1" or "10".
class OddsWindow : public Window {
    Frame Framed() const override;
    void Build(Rect& page) override;
    void OnStarted() override { The<Wallet>().Changed.Add(this, &OddsWindow::Refresh); }
    void Refresh();
    void AddPill(Rect& page, int index);

    Ref<Label> odds[4], pity, guarantee;
};

/// Every card that can be drawn, each with its own chance.
class PoolWindow : public Window {
    Frame Framed() const override { return {.form = Form::Screen}; }
    void Build(Rect& page) override;
};

}  // namespace Vorlane
