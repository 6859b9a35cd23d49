#pragma once
#include <optional>
#include <vector>

#include "engine/TaskTools.h"
#include "shop/DrawSlot.h"
#include "ui/Tabs.h"
#include "ui/Window.h"

namespace Vorlane {

/// Where cards are drawn: one or ten, for coins, tickets or tokens, or for a video where
/// those are missing. A draw that the server hasn't answered yet waits
/// here to be taken up again. The cards themselves are shown by windows of their own.
class DrawWindow : public Window {
public:
    void ShowLast(const DrawnCard& card);

private:
    Frame Framed() const override { return {.form = Form::Page, .veil = 0.78f}; }
    void Build(Rect& page) override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override { video.Cancel(); }

    void AddShowcase(Rect& place);
    void AddChoice(Rect& page, Place place);
    void Refresh();
    void FillSlot(Rect& place, const DrawSlot& slot);
    void AddMoney(Plate& plate, const DrawSlot& slot);
    void Press(Pay pay);
    Task<> Watch();

    int count = 1;
    std::optional<DrawnCard> lastDrawn;
    std::vector<DrawSlot> shown;
    Ref<Rect> slots, back;
    Ref<Label> last;
    Ref<Tabs> choice;
    bool tall = false;
    CancelSource video;  // what is on the screen ends with this window
};

}  // namespace Vorlane
