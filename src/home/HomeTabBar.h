#pragma once
#include <array>

#include "engine/Routine.h"
#include "engine/ui/Ui.h"

namespace Vorlane {

class Plate;

/// The six pages. The page that is open is the raised one; tapping it again leads back to the first, where one plays.
/// The bar gives way to windows that stand over the pages.
class HomeTabBar : public Component {
private:
    void OnCreated() override;
    void OnFrame() override;
    void Build();
    void AddTab(int index);
    void Press(int index);
    void FollowWindows();
    void PutAway();

    struct Tab {
        Ref<Rect> icon;
        Ref<Plate> raised;
        Ref<Label> label;
        float share = -1;  // of the way up
    };
    void Show(Tab& tab, float share);

    static constexpr int Count = 6;
    std::array<Tab, Count> tabs;
    Ref<Rect> bar;
    Ref<CanvasGroup> group;
    int current = 0;
    bool wanted = true;
    float shown = 1;
};

}  // namespace Vorlane
