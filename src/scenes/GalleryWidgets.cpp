// The gallery's pages with the widgets of the menu screens.

#include "engine/TaskTools.h"
#include "engine/Time.h"
#include "scenes/GalleryPages.h"
#include "ui/Amount.h"
#include "ui/Busy.h"
#include "ui/CollectibleCardView.h"
#include "ui/Countdown.h"
#include "ui/GameUi.h"
#include "ui/List.h"
#include "ui/PlayerCardLook.h"
#include "ui/Tabs.h"
#include "ui/Toast.h"
#include "ui/Window.h"

namespace Vorlane::GalleryLook {
namespace {

// --- buttons, plates, values ---

void AddActions(Rect& card) {
    const struct {
        Tone tone;
        const char* text;
    } tones[] = {{Tone::Gold, "JOUER"},      {Tone::Teal, "ENTRAÎNEMENT"}, {Tone::Dark, "PLUS TARD"},
                 {Tone::Chosen, "Français"}, {Tone::Red, "QUITTER"},       {Tone::Green, "ACCEPTER"}};
    for (int i = 0; i < 6; ++i) {
        // The first three buttons form the upper row, as heights count upwards: index 4 gives x =
        // 1/3 and y = 0, the middle of the lower row.
        const float x = float(i % 3) / 3, y = i < 3 ? 0.5f : 0;
        Place place = Share(x, y, x + 1.0f / 3, y + 0.5f);
        // The place is stretched over its share of the card, so a negative size shrinks it and
        // leaves gaps between neighbours.
        place.size = {-24, -24};
        GameUi::Button(card, tones[i].text, {.text = tones[i].text, .tone = tones[i].tone, .place = place});
    }
}

void AddPlates(Rect& card) {
    // The plain plate takes the left half and the golden one the right. Only the golden one
    // carries a badge.
    for (bool golden : {false, true}) {
        Place place = Share(golden ? 0.5f : 0, 0, golden ? 1 : 0.5f, 1);
        place.size = {-24, -24};
        Plate& plate = GameUi::Panel(card, "Plaque", place, {.golden = golden});
        GameUi::Fabric(plate);
        if (golden) GameUi::Badge(plate, "3");
        GameUi::Title(plate, "Titre", {.text = golden ? "CHOISI" : "AUTRE", .size = 48});
    }
}

void AddAmounts(Rect& card) {
    const Currency currencies[] = {Currency::Pieces, Currency::Billets, Currency::Jetons};
    for (int i = 0; i < 3; ++i) {
        // Each row is 78 high and starts 98 below the one before, at -8, -106 and -204, which
        // leaves gaps of 20.
        const Place place = At(Anchor::Top, {330, 78}, {0, -8 - 98 * float(i)});
        auto& amount = Ui::Amount(card, {.place = place, .currency = currencies[i], .plus = i == 0});
        amount.Set(i == 0 ? 12450 : 9999999);
        // Only the first amount is built with a plus button; a click there takes 12450 to 13450.
        amount.PlusClicked.Add(&amount, [&amount] { amount.Set(amount.Value() + 1000); });
    }
}

void AddTabs(Rect& card) {
    auto& tabs = Ui::Tabs(card, {"CONTRE L'IA", "À DEUX"}, At(Anchor::Top, {640, 110}));
    Label& chosen = GameUi::Text(card, "Choix", {.place = At(Anchor::Bottom, {600, 60}, {0, 90}), .color = Muted});
    // The tabs are numbered from 0, while the text counts from 1.
    tabs.Chosen.Add(&chosen, [&chosen](int tab) { chosen.SetText("Onglet " + std::to_string(tab + 1)); });
    Label& clock = GameUi::Text(card, "Compte a rebours", {.place = At(Anchor::Bottom, {600, 60}, {0, 20})});
    // The countdown hands over the time as finished text, and this function only puts the words in
    // front of it.
    clock.AddSibling<Countdown>().Start(27735, [](std::string time) { return "Nouvelle sélection dans " + time; });
}

// --- windows and lists ---

class SampleWindow : public Window {
    Frame GetFrame() const override { return {.title = "COURRIER", .size = {1300, 760}}; }
    void Build(Rect& page) override {
        // Keeps 160 free at the bottom for the button, which is 144 high.
        GameUi::Text(page, "Texte",
                     {.text = "Une fenêtre vient de là où on l'a demandée.", .place = Fill(0, 160, 0, 0)});
        auto& thanks = GameUi::Button(page, "Merci",
                                      {.text = "MERCI", .tone = Tone::Gold, .place = At(Anchor::Bottom, {460, 144})});
        thanks.Clicked.Add(this, &Window::Close);
    }
};

/// Like an answer from the server. Fails if `count` is negative.
Task<Reply<std::vector<int>>> LoadNumbers(int count) {
    // `count` is taken by value, so the coroutine keeps its own copy across this wait.
    co_await Delay(1);
    // Zero is no failure: it passes this test and gives an empty list, while 3 gives 1, 2, 3.
    if (count < 0) co_return Outcome{Outcome::Offline, {}};
    std::vector<int> numbers;
    for (int i = 0; i < count; ++i) numbers.push_back(i + 1);
    co_return numbers;
}

List<int>& AddNumbers(Rect& card, const ListOptions& options, int count) {
    auto& list = Ui::List<int>(card, options, [](Rect& cell, const int& number) {
        Plate& plate = GameUi::Panel(cell, "Plaque", Fill(), {.radius = 20, .depth = 8, .shadow = 0});
        GameUi::Text(plate, "Nombre", {.text = std::to_string(number), .size = 34});
    });
    // The list gets a function to call, not the numbers themselves. It captures `count` by value
    // because it may run after AddNumbers has returned.
    list.Load([count] { return LoadNumbers(count); });
    return list;
}

void AddWindowButtons(Rect& card) {
    // The return type is spelled out because a lambda would otherwise return the button by value,
    // and the callers below need the real one to attach their clicks. Rows are 104 apart and 96
    // high.
    auto add = [&card](int row, const char* text) -> Button& {
        return GameUi::Button(card, text,
                              {.text = text, .size = 40, .place = At(Anchor::Top, {400, 96}, {0, -104 * float(row)})});
    };
    add(0, "FENÊTRE").Clicked.Add([] { Windows::Open("gallery"); });
    add(1, "MESSAGE").Clicked.Add([] { Toast::Show("Bientôt disponible !"); });
    auto& slow = add(2, "ATTENDRE");
    slow.Clicked.Add(&slow, [&slow] {
        StartTask(slow, [&slow]() -> Task<> {
            // Lives in the coroutine, so it lasts through the wait below and ends by itself when
            // the task finishes.
            const Busy busy(slow);
            co_await Delay(2);
        });
    });
}

}  // namespace

void AddWidgets(Rect& page) {
    AddActions(Card(page, "Boutons", 0, 0, 3));
    AddAmounts(Card(page, "Montants", 3, 0));
    AddPlates(Card(page, "Plaques", 0, 1, 2));
    AddTabs(Card(page, "Choix et attente", 2, 1, 2));
}

void AddLists(Rect& page) {
    // Ties the window's type to the name that the "FENÊTRE" button opens, so the two strings must
    // stay equal.
    Windows::Register<SampleWindow>("gallery");
    AddWindowButtons(Card(page, "Fenêtres", 0, 0));
    // The four lists share one loader and differ in its count: 300 and 80 give numbers, 0 gives an
    // empty answer with its own text, and -1 takes the failing branch.
    AddNumbers(Card(page, "Liste", 1, 0), {.cell = {0, 84}}, 300);
    AddNumbers(Card(page, "Vide", 2, 0), {.empty = "Rien pour le moment."}, 0);
    AddNumbers(Card(page, "Grille", 3, 0), {.cell = {110, 110}, .columns = 0}, 80);
    AddNumbers(Card(page, "Échec", 0, 1, 2), {}, -1);
}

void AddPlayerCards(Rect& page) {
    const char* names[] = {"player_leko", "player_fenui", "player_sanaya", "player_maewa"};
    const auto players = CollectionCatalog::Players();
    int column = 0;
    for (const char* id : names) {
        const PlayerCard* card = CollectionCatalog::FindPlayer(id);
        // Stands in for an id that the catalogue does not know. Steps of 7 spread the choice: with
        // 20 players the columns take entries 0, 7, 14 and 1.
        if (!card && !players.empty()) card = players[size_t(column * 7) % players.size()];
        // Reached without a card when the catalogue has no players at all; the page then stays
        // without them.
        if (!card) return;
        // Each large card is 0.2 wide with a gap of 0.01. The fourth ends at 0.83, which leaves
        // the strip from 0.85 to 1 for the small tiles.
        const float x = 0.21f * float(column);
        Rect& large = Ui::Group(page, "Grande " + std::to_string(column), Share(x, 0, x + 0.2f, 1));
        CollectibleCardView::Create(large, PlayerCardLook::Data(*card, 7 + 5 * column, true, column == 0));
        large.AddSibling<CardHoloTilt>();
        for (bool owned : {true, false}) {
            // The owned tile is the upper one, from 0.52 to 0.98, and the other runs from 0.02 to
            // 0.48.
            const float y = owned ? 0.5f : 0;
            Rect& tile = Ui::Group(page, "Petite", Share(0.85f, y + 0.02f, 1, y + 0.48f));
            if (column == 3) CollectibleCardView::Create(tile, PlayerCardLook::Tile(*card, 31, owned));
        }
        ++column;
    }
}

}  // namespace Vorlane::GalleryLook
