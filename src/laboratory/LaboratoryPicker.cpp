#include "laboratory/LaboratoryPicker.h"

#include "base/Text.h"
#include "engine/Resources.h"
#include "engine/World.h"
#include "laboratory/LaboratoryBench.h"
#include "ui/GameUi.h"
#include "ui/PlayerCardLook.h"
#include "ui/RarityLook.h"

namespace Vorlane {

Window::Frame LaboratoryPicker::Framed() const {
    return {.title = "CHOISIR UNE CARTE", .size = {1880, 900}};
}

void LaboratoryPicker::Build(Rect& page) {
    filterButton = GameUi::Button(
        page, "Filtre",
        {.text = " ", .size = 40, .tone = Tone::Chosen, .place = {{0, 1}, {0, 1}, {0, 1}, {0, 0}, {560, 110}}});
    filterButton->Clicked.Add(this, [this] {
        filter = Filter((int(filter) + 1) % 3);
        ShowCards();
    });
    Plate& field = GameUi::Hollow(page, "Champ", {{0, 1}, {1, 1}, {1, 1}, {0, 0}, {-590, 110}});
    const std::string typed = search ? search->Text() : "";
    search = Ui::Input(field, "Recherche", Fill(36, 8, 36, 8), "Rechercher un joueur…");
    search->SetText(typed, false);
    search->Changed.Add(this, [this](const std::string&) { ShowCards(); });
    list = Ui::List<const PlayerCard*>(
        page, {.place = Fill(0, 66, 0, 130), .cell = {0, 130}, .columns = 2, .empty = "Aucune carte"},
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
    Plate& row = GameUi::Panel(cell, card.id, Fill(4), {.radius = 26, .depth = 8, .shadow = 0});
    Ui::Box(row, "Visage",
            {.place = At(Anchor::Left, {96, 96}, {20, 0}), .sprite = PlayerCardLook::IconOf(card), .keepAspect = true});
    GameUi::Text(row, "Nom",
                 {.text = card.ShortName() + (card.draft ? "  ·  BROUILLON" : ""),
                  .size = 42,
                  .place = Fill(136, 58, 130, 8),
                  .align = Align::Left,
                  .ellipsis = true});
    GameUi::Text(row, "Sorte",
                 {.text = CollectionCatalog::RarityName(card.rarity) + " · " + CollectionCatalog::RoleName(card.role),
                  .size = 34,
                  .place = Fill(136, 12, 130, 62),
                  .color = CollectibleCardView::Tone(int(card.rarity)),
                  .align = Align::Left});
    if (card.power != Match::PowerId::None)
        Ui::Box(row, "Pouvoir",
                {.place = At(Anchor::Right, {96, 96}, {-22, 0}),
                 .sprite = Resources::Load<Sprite>("Powers/" + std::string(CollectionCatalog::WordOf(card.power))),
                 .keepAspect = true});
    GameUi::MakeButton(row).Clicked.Add(this, [this, &card] {
        if (auto* bench = Scenes::FindFirst<LaboratoryBench>()) bench->Test(card);
        Close();
    });
}

}  // namespace Vorlane
