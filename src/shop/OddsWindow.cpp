/*
 * Shows the chances of a draw in two windows: a summary by rarity with the guarantees, and a list
 * of the single cards with their percentages. The summary's Build creates labels without values
 * and Refresh fills them from the wallet, at the end of Build and again whenever the wallet
 * reports a change. Until the draw rules have loaded, it shows placeholders and the button to the
 * card list asks for a refresh instead of opening it. The card list takes the pool from the wallet
 * once, while it is built.
 */
#include "shop/OddsWindow.h"

#include "base/Text.h"
#include "base/Texts.h"
#include "shop/DrawnCardLook.h"
#include "ui/CollectibleCardView.h"
#include "ui/GameUi.h"
#include "ui/List.h"
#include "ui/PlayerCardLook.h"
#include "ui/Toast.h"
#include "ui/TreasureLight.h"

namespace Vorlane {
namespace {

/// Chances below `least` are written as "< least", never rounded to 0.
std::string Percent(float value, std::string_view pattern, float least) {
    // With `least` 0.001, a chance of 0.0004 becomes "< 0.001 %". An exact 0 skips this line and
    // is written as 0, so an impossible draw still differs from a very rare one.
    if (value > 0 && value < least) return "< " + FormatNumber(least, pattern) + " %";
    return FormatNumber(value, pattern) + " %";
}

void FillPoolCell(Rect& cell, const DrawPoolItem& item) {
    const CollectionRarity rarity = CollectionCatalog::RarityOf(item.rarity);
    // Leaves 64 units free at the bottom for the chance, which is 56 high.
    Rect& room = Ui::Group(cell, "Carte", Fill(0, 64, 0, 0));
    // The pool comes from the wallet and may hold an id that the catalogue can't find as a player;
    // such a cell shows the name as text instead of a card.
    if (const PlayerCard* card = CollectionCatalog::FindPlayer(item.id))
        CollectibleCardView::Create(room, PlayerCardLook::Tile(*card, 1, true));
    else
        GameUi::Text(room, "Nom", {.text = DrawnCardLook::NameOf({.id = item.id}), .wrap = true});
    GameUi::Title(cell, "Chance",
                  {.text = Percent(item.percent, "0.###", 0.001f),
                   .size = 46,
                   .place = At(Anchor::Bottom, {300, 56}),
                   .color = CollectibleCardView::Tone(int(rarity))});
}

}  // namespace

// --- summary ---

Window::Frame OddsWindow::GetFrame() const {
    return {.title = Texts::Get("Gacha_Odds", "CHANCES DE TIRAGE"), .size = {1240, 900}, .veilCloses = true};
}

void OddsWindow::Build(Rect& page) {
    GameUi::Text(page, "Chances de base",
                 {.text = Texts::Get("Gacha_BaseOdds", "Chances de base"),
                  .size = 36,
                  .place = FromTop(0, 44),
                  .color = GameUi::Muted});
    for (int i = 0; i < 4; ++i) AddRarity(page, i);
    pity = GameUi::Text(page, "Pitié légendaire",
                        {.size = 40, .place = FromTop(288, 108), .color = GameUi::Gold, .wrap = true});
    guarantee = GameUi::Text(page, "Garantie du lot", {.size = 38, .place = FromTop(402, 50), .wrap = true});
    GameUi::Text(page, "Compteur",
                 {.text = Texts::Get("Draw_PityReset", "Le compteur repart à zéro après une légendaire."),
                  .size = 34,
                  .place = FromTop(456, 46),
                  .color = GameUi::Muted,
                  .wrap = true});
    GameUi::Text(page, "Explication",
                 {.text = Texts::Get("Draw_Help",
                                     "Un double renforce ta carte. Au\u00a0maximum, il te rend des jetons de tirage."),
                  .size = 34,
                  .place = FromTop(508, 88),
                  .color = GameUi::Muted,
                  .wrap = true});
    auto& details = GameUi::Button(page, "Détail des cartes",
                                   {.text = Texts::Get("Gacha_Details", "DÉTAIL DES CARTES"),
                                    .size = 48,
                                    .place = At(Anchor::Bottom, {680, 132})});
    details.Clicked.Add(this, [this] {
        // A second tap while the window is closing would otherwise open the card list twice.
        if (Closing()) return;
        if (!The<Wallet>().DrawRulesReady()) {
            // The window stays open here, so the player can tap again once the rules have arrived.
            Toast::Show(Wallet::Explain(Outcome::Refusal("draw_rules_unavailable")));
            The<Wallet>().Refresh();
            return;
        }
        Close();
        Windows::Open("draw_pool");
    });
    // Has to come after the labels are created, because Refresh writes through `odds`, `pity` and
    // `guarantee` without checking them.
    Refresh();
}

// Places the four rarities in two columns and two rows. Index 3, for example, is odd and not below
// 2, so it starts at 51 % of the width and 170 from the top. Rows are 100 high, which leaves a gap
// of 12 between 58 + 100 and 170.
void OddsWindow::AddRarity(Rect& page, int index) {
    const float left = index % 2 ? 0.51f : 0, top = index < 2 ? 58 : 170;
    const Place place{{left, 1}, {left + 0.49f, 1}, {0.5f, 1}, {0, -top}, {0, 100}};
    Plate& row = GameUi::Hollow(page, "Chance " + std::to_string(index + 1), place);
    const Color tone = CollectibleCardView::Tone(index);
    Ui::Box(row, "Pastille", {.place = At(Anchor::Left, {34, 34}, {36, 0}), .color = tone, .sprite = Ui::Disc()});
    GameUi::Text(row, "Nom",
                 {.text = CollectionCatalog::RarityName(CollectionRarity(index)),
                  .size = 42,
                  .place = Fill(90, 0, 210, 0),
                  .color = tone,
                  .align = Align::Left});
    odds[index] = GameUi::Title(row, "Valeur",
                                {.size = 48, .place = At(Anchor::Right, {200, 70}, {-34, 0}), .align = Align::Right});
}

void OddsWindow::Refresh() {
    const Wallet& wallet = The<Wallet>();
    const bool ready = wallet.DrawRulesReady();
    // The default odds merely keep the array below valid when the wallet has none. They don't
    // reach the screen as real chances, because a dash is written while the rules aren't ready.
    const DrawOdds chances = wallet.Current().draw_odds.value_or(DrawOdds());
    // The order must match the CollectionRarity values, since AddRarity uses the same index for
    // the name and the colour.
    const float values[] = {chances.common, chances.rare, chances.epic, chances.legendary};
    for (int i = 0; i < 4; ++i) odds[i]->SetText(ready ? Percent(values[i], "0.##", 0.01f) : "—");
    // Any subject other than "1" gets the text for a lot of ten.
    guarantee->SetText(Subject() == "1" ? Texts::Get("Draw_SingleChoice", "Une carte par tirage")
                                        : Texts::Get("Draw_TenGuarantee", "Au moins une Rare ou supérieure garantie"));
    // Must stay ahead of the next line, which dereferences `draw_rules` and relies on
    // DrawRulesReady for it to be there.
    if (!ready) return pity->SetText(Texts::Get("Draw_RulesLoading", "Garanties à charger depuis le serveur"));
    const DrawRules& rules = *wallet.Current().draw_rules;
    // With a limit of 50 and a count of 12, the text says 38 cards to go and "12 / 50". The plural
    // is chosen after the numbers have been filled in.
    pity->SetText(
        Texts::ChoosePlural(Texts::Get("Draw_Pity", "Légendaire garantie dans {0} carte(s)\n{1} / {2} sans légendaire",
                                       {rules.pity_limit - rules.pity_count, rules.pity_count, rules.pity_limit})));
}

// --- card by card ---

void PoolWindow::Build(Rect& page) {
    TreasureLight::AddDarkBackground(page, 0);
    // The text may carry an ⓘ, which has no use in a title; Trim then removes the space it leaves
    // behind.
    const std::string title = Replace(Texts::Get("Draw_AllOdds", "CARTES ET CHANCES"), "ⓘ", "");
    GameUi::Title(
        page, "Titre",
        {.text = Trim(title), .size = 72, .place = At(Anchor::Top, {1300, 90}, {0, -22}), .color = GameUi::Gold});
    GameUi::Text(page, "Règles des garanties",
                 {.text = Texts::Get("Draw_GuaranteeRules",
                                     "Chances de base ci-dessous. Légendaire au plus tard à la 50e carte sans "
                                     "légendaire ; compteur remis à zéro à chaque légendaire. Lot de dix : la dernière "
                                     "carte garantit Rare ou supérieure si nécessaire."),
                  .size = 34,
                  .place = FromTop(110, 118, 150),
                  .color = GameUi::Muted,
                  .wrap = true});
    GameUi::CloseButton(page, At(Anchor::TopRight, {116, 116}, {-30, -30})).Clicked.Add(this, &Window::Close);
    auto& list = Ui::List<DrawPoolItem>(
        page, {.place = Fill(60, 0, 60, 236), .cell = {286, 494}, .gap = {26, 34}, .columns = 0}, &FillPoolCell);
    // If the wallet has no pool, the list is simply empty.
    list.SetItems(The<Wallet>().Current().draw_pool.value_or(std::vector<DrawPoolItem>()));
}

}  // namespace Vorlane
