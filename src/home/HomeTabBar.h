#pragma once
#include <array>

#include "engine/Routine.h"
#include "engine/ui/Ui.h"

namespace Vorlane {

class Plate;

/// The home's six tabs. The open page's tab is raised; tapping it again returns to the first page, with the game modes.
/// The bar slides away while a panel or a full-screen window is open.
class HomeTabBar : public Component {
private:
    void OnCreated() override;
    void OnFrame() override;
    void Build();
    void AddTab(int index);
    void Press(int index);
    void HandleWindowsChanged();
    void ApplyVisibility();

    struct Tab {
        Ref<Rect> icon;
        Ref<Plate> raised;
        Ref<Label> label;
        float raisedBy = -1;  // 0: flat, 1: fully raised, below 0: not drawn yet
    };
    static void Raise(Tab& tab, float by);

    static constexpr int Count = 6;
    std::array<Tab, Count> tabs;
    Ref<Rect> bar;
    Ref<CanvasGroup> group;
    int current = 0;
    bool visible = true;   // false while a window covers the bar
    float visibility = 1;  // approaches 0 or 1 while the bar slides
};

}  // namespace Vorlane
