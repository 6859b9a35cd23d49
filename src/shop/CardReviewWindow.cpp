/*
 * Shows one drawn card enlarged, in front of a light in the tone of its rarity, with its number in
 * the batch and the text of its result. Show() stores the card and the number before it asks for a
 * rebuild, because Build() takes both from these fields and leaves the page empty without a card.
 */
#include "shop/CardReviewWindow.h"

#include <algorithm>

#include "base/Texts.h"
#include "player/Wallet.h"
#include "shop/DrawnCardLook.h"
#include "ui/CollectibleCardView.h"
#include "ui/GameUi.h"
#include "ui/TreasureLight.h"

namespace Vorlane {

void CardReviewWindow::Show(const DrawnCard& shown, int which) {
    card = shown;
    number = which;
    Rebuild();
}

void CardReviewWindow::Build(Rect& page) {
    if (!card) return;  // not until Show()
    TreasureLight::AddDarkBackground(page, 0.14f);
    // Invisible, but it catches touches: a tap beside the card closes the window, just as the
    // button at the bottom does.
    auto& away = Ui::Box(page, "Presser", {.color = Color::Clear, .catchesTouches = true}).AddSibling<Button>();
    away.Clicked.Add(this, &Window::Close);
    const int rarity = int(DrawnCardLook::RarityOf(*card));
    auto& light = TreasureLight::Add(page, 1150, {0, 60});
    light.Shine(CollectibleCardView::Tone(rarity), 0.5f, rarity >= 2 ? 0.4f : 0);
    // Grows the card on high pages only: a height of 1080 or less gives 1, 1296 gives 1.2 and so a
    // card of 600 x 900, and from 1404 on it stays at 1.3.
    const float larger = std::clamp(page.Size().y / 1080, 1.0f, 1.3f);
    Rect& room = Ui::Group(light.Middle(), "Carte", At(Anchor::Centre, Vec2(500, 750) * larger));
    Ui::Box(room, "Touche", {.color = Color::Clear, .catchesTouches = true});  // only taps beside the card close
    DrawnCardLook::AddFace(room, *card).AddSibling<CardHoloTilt>();
    // The number is printed as Show() got it, so a caller that counts from 0 has to add 1 itself.
    GameUi::Title(page, "Progression du lot",
                  {.text = Texts::Get("Draw_SequenceCount", "CARTE {0} / {1}",
                                      {std::to_string(number), std::to_string(Wallet::BatchSize)}),
                   .size = 44,
                   .place = At(Anchor::TopLeft, {440, 60}, {60, -40}),
                   .color = GameUi::Gold});
    GameUi::Text(page, "Effet",
                 {.text = DrawnCardLook::ResultText(*card, true),
                  .size = 44,
                  .place = At(Anchor::TopRight, {520, 180}, {-60, -40}),
                  .color = GameUi::Gold,
                  .vertical = VerticalAlign::Top,
                  .wrap = true,
                  .tags = true});
    auto& back = GameUi::Button(page, "Retour",
                                {.text = Texts::Get("Draw_BackToCards", "RETOUR AUX CARTES"),
                                 .size = 46,
                                 .place = At(Anchor::Bottom, {680, 132}, {0, 20})});
    back.Clicked.Add(this, &Window::Close);
}

}  // namespace Vorlane
