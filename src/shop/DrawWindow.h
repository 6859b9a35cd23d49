#pragma once
#include <optional>
#include <vector>

#include "engine/TaskTools.h"
#include "shop/DrawSlot.h"
#include "ui/Tabs.h"
#include "ui/Window.h"

namespace Vorlane {

/// Draws one or ten cards for coins, tickets or tokens, or one for a video if tokens are missing. A draw that the
/// server hasn't answered yet can be resumed here. Other windows reveal the cards.
class DrawWindow : public Window {
public:
    void ShowLast(const DrawnCard& card);

private:
    Frame GetFrame() const override { return {.form = Form::Page, .veil = 0.78f}; }
    void Build(Rect& page) override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override { video.Cancel(); }

    void AddShowcase(Rect& place);
    void AddCountTabs(Rect& page, Place place);
    void Refresh();
    void FillSlot(Rect& place, const DrawSlot& slot);
    void AddMoney(Plate& plate, const DrawSlot& slot);
    void Press(Pay pay);
    Task<> Watch();

    int count = 1;
    std::optional<DrawnCard> lastDrawn;
    std::vector<DrawSlot> shownSlots;
    Ref<Rect> slots, cardBack;
    Ref<Label> lastLabel;
    Ref<Tabs> countTabs;
    bool tall = false;
    CancelSource video;  // a video on screen is cancelled when this window is destroyed
};

}  // namespace Vorlane
