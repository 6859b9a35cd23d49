/*
 * Builds a row of equally wide tabs and keeps one of them selected. A tap goes through Press,
 * which updates the look with Choose and then raises Chosen; code that calls Choose directly
 * changes only the look and the current index.
 */
#include "ui/Tabs.h"

#include "ui/GameUi.h"

namespace Vorlane {

void Tabs::Build(const std::vector<std::string>& names) {
    // With four names the share is 0.25, and the second tab reaches from 0.25 to 0.5 of the width.
    const float share = 1 / float(names.size());
    for (size_t i = 0; i < names.size(); ++i) {
        Place place = Share(share * float(i), 0, share * float(i + 1), 1);
        place.size = {-16, -16};
        PlateLook look = GameUi::Look(Tone::Chosen);
        look.radius = 48, look.line = 0, look.depth = 7, look.shadow = 0;
        Plate& face = GameUi::Panel(*this, "Onglet " + names[i], place, look);
        face.SetCatchesTouches(true);
        auto& button = face.AddSibling<Button>();
        button.transition = Selectable::Transition::None;
        GameUi::AddPressFeedback(button);
        button.Clicked.Add(this, [this, i] { Press(int(i)); });
        Label& text = GameUi::Title(face, "Texte", {.text = names[i], .size = 56, .place = Fill(20, 4, 20, 0)});
        tabs.push_back({face, text});
    }
    Choose(0);
}

void Tabs::Choose(int index) {
    current = index;
    for (int i = 0; i < int(tabs.size()); ++i) {
        // Only the plate of the selected tab is visible; the others show just their text.
        tabs[size_t(i)].face->SetAlpha(i == index ? 1 : 0);
        tabs[size_t(i)].text->SetColor(i == index ? Color::White : GameUi::Muted);
    }
}

void Tabs::Press(int index) {
    if (index == current) return;
    // Comes before the event, so that a listener who asks Current() gets the new tab.
    Choose(index);
    Chosen(index);
}

Tabs& Ui::Tabs(Component& parent, const std::vector<std::string>& names, Place place) {
    auto& tabs = GameUi::Hollow(parent, "Onglets", place).AddSibling<Vorlane::Tabs>();
    tabs.Build(names);
    return tabs;
}

}  // namespace Vorlane
