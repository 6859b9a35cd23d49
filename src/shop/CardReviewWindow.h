/*
 * A window of form Screen that holds one drawn card, empty until one is given, and asks in
 * OnFrame() for a rebuild on resize.
 */
#pragma once
#include <optional>

#include "protocol/Wallet.h"
#include "ui/Window.h"

namespace Vorlane {

/// One card of a ten-card draw, enlarged.
class CardReviewWindow : public Window {
public:
    void Show(const DrawnCard& shown, int number);

private:
    Frame GetFrame() const override { return {.form = Form::Screen, .veil = 0.94f}; }
    void OnFrame() override { RebuildOnResize(); }
    void Build(Rect& page) override;

    std::optional<DrawnCard> card;
    int number = 0;
};

}  // namespace Vorlane
