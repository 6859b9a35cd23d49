/*
 * Shows the cards in a list that can be searched and filtered, and hands the chosen one to the
 * bench. Build creates the filter button, the search field and the list before it calls ShowCards,
 * which needs all three. Each press on the filter and each change of the text calls ShowCards
 * again, which takes all cards anew and keeps those that Passes accepts. A press on a row made by
 * AddRow tests that card, which restarts the match, and closes the window.
 */
#include "laboratory/LaboratoryPicker.h"

#include <algorithm>

#include "base/Text.h"
#include "engine/Input.h"
#include "engine/World.h"
#include "laboratory/LaboratoryBench.h"
#include "ui/GameUi.h"
#include "ui/PlayerCardLook.h"
#include "ui/RarityLook.h"
#include "ui/SmallCard.h"

namespace Vorlane {

Window::Frame LaboratoryPicker::GetFrame() const {
    const Vec2 screen = Screen::Size();
    // The width for a height of 1080, with screens narrower than 16:9 counted as 16:9. At 16:9
    // this is 1920, which gives a window of 1830; at 20:9 it is 2400, and the window stops at
    // 2070.
    const float room = 1080 * std::max(screen.x / screen.y, 16 / 9.0f);
    return {.size = {std::min(2070.0f, room - 90), 996}, .middle = {0, 0}};
}

void LaboratoryPicker::Build(Rect& page) {
    GameUi::Title(page, "Titre",
                  {.text = "CHOISIR UNE CARTE",
                   .size = 72,
                   .place = {{0, 1}, {1, 1}, {0, 1}, {0, 14}, {-160, 84}},
                   .color = MatchUi::Gold,
                   .align = Align::Left});
    filterButton = GameUi::Button(
        page, "Filtre",
        {.text = " ", .size = 40, .tone = Tone::Chosen, .place = {{0, 1}, {0, 1}, {0, 1}, {0, -88}, {610, 110}}});
    filterButton->Clicked.Add(this, [this] {
        // Steps through the filters and returns from the last to the first: (2 + 1) % 3 = 0. The 3
        // must match the enum and the names in ShowCards.
        filter = Filter((int(filter) + 1) % 3);
        ShowCards();
    });
    Plate& field = GameUi::Hollow(page, "Champ", {{0, 1}, {1, 1}, {1, 1}, {0, -88}, {-640, 110}});
    // If the page is built again, the text typed so far is carried over. It must be read before
    // the old field is replaced.
    const std::string typed = search ? search->Text() : "";
    search = Ui::Input(field, "Recherche", Fill(36, 8, 36, 8), "Rechercher un joueur…");
    search->target->SetColor(Color::Clear);
    for (const Ref<Label>& words : {search->label, search->placeholder}) {
        // Only the colour changes; each label keeps its own alpha, so the placeholder can stay
        // fainter than the typed text.
        words->SetColor(Color::White.WithAlpha(words->Alpha()));
        words->Restyle([](TextStyle& style) { style.size = 42; });
    }
    // The text is put back before the listener is added, because ShowCards needs the list, which
    // is created only afterwards.
    search->SetText(typed, false);
    search->Changed.Add(this, [this](const std::string&) { ShowCards(); });
    list = Ui::List<const PlayerCard*>(
        page, {.place = Fill(0, 66, 0, 216), .cell = {0, 154}, .columns = 2, .empty = "Aucune carte"},
        [this](Rect& cell, const PlayerCard* card) { AddRow(cell, *card); });
    GameUi::Text(page, "Note",
                 {.text = "Les brouillons sont disponibles ici. Sélectionner une carte réinitialise le terrain.",
                  .size = 34,
                  .place = FromBottom(0, 54)});
    ShowCards();
}

bool LaboratoryPicker::Passes(const PlayerCard& card) const {
    if (filter == Filter::WithPower && card.power == Match::PowerId::None) return false;
    if (filter == Filter::Drafts && !card.draft) return false;
    const std::string wanted = ToLower(search->Text());
    // A search of nothing but spaces accepts every card that passed the filter. Otherwise the text
    // is looked for as typed, ignoring case, in the name followed by a space and the id.
    return Trim(wanted).empty() || ToLower(card.Name() + " " + card.id).find(wanted) != std::string::npos;
}

void LaboratoryPicker::ShowCards() {
    constexpr const char* Names[] = {"TOUTES LES CARTES", "AVEC POUVOIR", "BROUILLONS"};
    GameUi::Caption(*filterButton).SetText(Names[int(filter)]);
    std::vector<const PlayerCard*> cards = Trial::Cards();
    std::erase_if(cards, [this](const PlayerCard* card) { return !Passes(*card); });
    list->SetItems(std::move(cards));
}

void LaboratoryPicker::AddRow(Rect& cell, const PlayerCard& card) {
    const auto* bench = Scenes::FindFirst<LaboratoryBench>();
    // Comparing addresses is enough, since both pointers lead to the catalogue's own cards. The
    // golden row is the card of the side selected on the bench.
    const bool chosen = bench && bench->Tested() == &card;
    Plate& row = GameUi::Panel(cell, card.id, Fill(6), {.radius = 30, .depth = 10, .shadow = 0, .golden = chosen});
    AddPieceDisc(row, &card, MatchUi::HomeKit, At(Anchor::Left, {108, 108}, {26, 4}));
    GameUi::Text(
        row, "Nom",
        {.text = card.ShortName(), .size = 46, .place = Fill(156, 72, 150, 8), .align = Align::Left, .ellipsis = true});
    GameUi::Text(row, "Sorte",
                 {.text = CollectionCatalog::RarityName(card.rarity) + " · " + CollectionCatalog::RoleName(card.role),
                  .size = 34,
                  .place = Fill(156, 20, 150, 72),
                  .color = CollectibleCardView::Tone(int(card.rarity)),
                  .align = Align::Left});
    if (card.draft) {
        // The look is a copy, so the smaller radius and depth apply to this badge alone.
        PlateLook badge = GameUi::Look(Tone::Gold);
        badge.radius = 26, badge.depth = 4;
        Plate& draft = GameUi::Panel(row, "Brouillon", At(Anchor::Right, {230, 54}, {-150, 28}), badge);
        GameUi::Text(
            draft, "Texte",
            {.text = "BROUILLON", .size = 32, .place = Fill(14, 8, 14, 4), .color = GameUi::TextOn(badge.top)});
    }
    if (card.power != Match::PowerId::None)
        Ui::Box(row, "Pouvoir",
                {.place = At(Anchor::Right, {106, 106}, {-28, 4}),
                 .sprite = PlayerCardLook::PictureOf(card.power),
                 .keepAspect = true});
    // The reference leads to the catalogue's card, not to a local copy, so it still holds after
    // AddRow has returned. Without a bench the press just closes the window.
    GameUi::MakeButton(row).Clicked.Add(this, [this, &card] {
        if (auto* bench = Scenes::FindFirst<LaboratoryBench>()) bench->Test(card);
        Close();
    });
}

}  // namespace Vorlane
