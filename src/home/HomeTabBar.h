#pragma once
#include <array>

#include "engine/Routine.h"
#include "engine/ui/Ui.h"

namespace Vorlane {

class Plate;

/// The home's six tabs. The open page's tab is raised; tapping it again returns to the first page, with the game modes.
/// The bar slides away while a window covers the pages.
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
        float share = -1;  // 0 flat, 1 raised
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
