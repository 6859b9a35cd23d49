#pragma once
#include <string>
#include <vector>

#include "engine/ui/Ui.h"

namespace Vorlane {

class Plate;

/// A strip of tabs, one of which is selected.
///
///     Ui::Tabs(page, {"Cartes", "Stades"}, Share(0.2f, 0.9f, 0.8f, 1)).Chosen.Add(this, &ShopWindow::Show);
class Tabs : public Component {
public:
    Event<int> Chosen;  // raised by taps, not by Choose()
    int Current() const { return current; }
    void Choose(int index);  // doesn't raise Chosen

    void Build(const std::vector<std::string>& names);

private:
    void Press(int index);
    struct Tab {
        Ref<Plate> face;
        Ref<Label> text;
    };
    std::vector<Tab> tabs;
    int current = -1;
};

namespace Ui {
Vorlane::Tabs& Tabs(Component& parent, const std::vector<std::string>& names, Place place = Fill());
}

}  // namespace Vorlane
