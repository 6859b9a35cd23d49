/*
 * Supplies the pages of the start screen with their common parts, the slide between pages and the
 * message line. A form page calls AddCard first and adds its parts to the group it returns.
 * PlaceNext stacks them using nextTop, one running position per panel, so the order of calls is
 * the order on screen.
 */
#include "boot/StartPanel.h"

#include "boot/AccountPanels.h"
#include "ui/UiWindowFit.h"

namespace Vorlane {
namespace {

constexpr Color ErrorColor = GameUi::WarningInk, InfoColor = GameUi::Selection;
constexpr float Gap = 22;

}  // namespace

void StartPanel::SlideTo(float offset, float alpha) {
    Get<Rect>()->SetPosition({offset, 0});
    auto* group = Get<CanvasGroup>();
    group->SetAlpha(alpha);
    group->SetBlocksTouches(alpha >= 1);
}

void StartPanel::ShowMessage(const std::string& text, bool error) {
    // Opened calls this on every panel, also on those that never called AddMessage, such as the
    // club page.
    if (!message) return;
    message->SetText(text);
    message->SetColor(error ? ErrorColor : InfoColor);
}

void StartPanel::ReturnToChoice() {
    Screen().Show<ChoicePanel>(-1);
}

void StartPanel::AddBackButton() {
    GameUi::Button(*this, "Retour",
                   {.place = At(Anchor::TopLeft, {124, 124}, {40, -32}), .icon = MatchUi::Art("Home/back")})
        .Clicked.Add(this, [this] { Screen().GoBack(); });
}

Rect& StartPanel::AddCard(std::string title, Vec2 size) {
    Plate& card = GameUi::Panel(*this, "Carte", At(Anchor::Centre, size, {0, -24}), {.radius = 54});
    card.AddSibling<UiWindowFit>();
    GameUi::Fabric(card);
    GameUi::Ribbon(card, std::move(title), 0.8f * size.x);
    AddBackButton();
    // Parts belong in this inner group, not on the card: its insets keep them clear of the ribbon
    // and the edges.
    return Ui::Group(card, "Formulaire", Fill(90, 50, 90, 96));
}

Place StartPanel::PlaceNext(float height, float inset) {
    // Anchored to the form's upper edge, so a lower part has a more negative y. The inset is taken
    // off both sides. After PlaceNextAt(14), a text of height 60 moves nextTop to 14 + 60 + 22 =
    // 96, where the next part begins.
    const Place place{{0, 1}, {1, 1}, {0.5f, 1}, {0, -nextTop}, {-2 * inset, height}};
    nextTop += height + Gap;
    return place;
}

InputField& StartPanel::AddField(Component& form, std::string name, std::string placeholder) {
    InputField& field = Ui::Input(form, std::move(name), PlaceNext(112, 0), std::move(placeholder));
    MatchUi::Round(*field.Get<Image>(), 30);
    // Both labels get the same size and margins, so the typed text appears exactly where the
    // placeholder stood.
    for (Label* text : {field.label.Get(), field.placeholder.Get()}) {
        text->Restyle([](TextStyle& style) { style.size = 46; });
        text->GetRect().Set(Fill(36, 6, 36, 6));
    }
    return field;
}

Button& StartPanel::AddAction(Component& form, std::string name, std::string text, Tone tone,
                              std::shared_ptr<Sprite> icon, float size) {
    return GameUi::Button(
        form, std::move(name),
        {.text = std::move(text), .size = size, .tone = tone, .place = PlaceNext(128, 120), .icon = std::move(icon)});
}

Button& StartPanel::AddLink(Component& form, std::string name, std::string text) {
    Label& label =
        GameUi::Text(form, std::move(name),
                     {.text = std::move(text), .size = 40, .place = PlaceNext(64, 0), .color = GameUi::LinkColor});
    // The label itself becomes the button, so its full-width row takes the tap, not just the
    // letters.
    return GameUi::MakeButton(label);
}

Label& StartPanel::AddText(Component& form, std::string name, std::string text, float height) {
    return GameUi::Text(form, std::move(name),
                        {.text = std::move(text),
                         .size = 40,
                         .place = PlaceNext(height, 0),
                         .color = GameUi::Ivory,
                         .wrap = true,
                         .bold = false});
}

Label& StartPanel::AddMessage(Component& form) {
    // The room is taken even while the text is empty, so a message that appears doesn't push the
    // parts below it. ShowMessage writes to the line added last.
    message = AddText(form, "Message", "", 84);
    message->Restyle([](TextStyle& style) { style.bold = true; });
    return *message;
}

}  // namespace Vorlane
