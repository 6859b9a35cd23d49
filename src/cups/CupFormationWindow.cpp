/*
 * Edits a cup's squad of four and its formation on a local copy, which reaches the tournament
 * service only through Save. Build creates the card list, the pitch and the formation buttons
 * once, and ShowSquad then brings them in line with the squad, the formation and the selected
 * position; handlers that change one of these call it again. A card that still lacks its pictures
 * takes a detour through a download before it is placed. News from the services can arrive at any
 * time, so unsaved edits and a save in progress are both remembered across rebuilds.
 */
#include "cups/CupFormationWindow.h"

#include <algorithm>

#include "base/Text.h"
#include "base/Texts.h"
#include "cups/CupLook.h"
#include "player/CollectionService.h"
#include "player/ResourceDownloads.h"
#include "player/TournamentService.h"
#include "ui/Busy.h"
#include "ui/FadingListEdge.h"
#include "ui/FormationPitch.h"
#include "ui/SmallCard.h"
#include "ui/Toast.h"

namespace Vorlane {

using Match::Formation;
using Match::PlayerRole;

namespace {

constexpr size_t Players = 4;
// The first entry is also the fallback for a cup without a readable formation. Each entry must be
// accepted by TryParse, because the parsed value is used unchecked.
constexpr const char* Formations[] = {"1-2", "2-1", "3-0", "0-3"};
constexpr float ListWidth = 600, ListTop = 196;

/// Slot 0 is the goal: only keepers may play there, and nowhere else.
bool MayStand(const PlayerCard& card, int slot) {
    return (card.role == PlayerRole::Gardien) == (slot == 0);
}

/// Says why it failed, even after the player has closed the window.
Task<Outcome> SaveAndExplain(std::string cup, std::vector<std::string> squad, std::string formation) {
    const Outcome outcome = co_await The<TournamentService>().SaveFormation(cup, squad, formation, false);
    Toast::ShowFailure(outcome, TournamentService::Explain(outcome));
    co_return outcome;
}

}  // namespace

void CupFormationWindow::OnStarted() {
    // Listeners are added before the requests, so that an answer cannot slip by unheard. A changed
    // cup only refreshes the squad, while a changed collection needs a new card list and therefore
    // a rebuild.
    The<TournamentService>().Changed.Add(this, &CupFormationWindow::FollowCup);
    The<TournamentService>().Refresh();
    The<CollectionService>().Changed.Add(this, &CupFormationWindow::Rebuild);
    The<CollectionService>().EnsureLoaded();
}

/// Loads the saved squad. It may have empty positions, to be filled here.
void CupFormationWindow::LoadSquad() {
    if (const Tournament* cup = The<TournamentService>().Find(Subject())) {
        squad = cup->squad;
        formation = Formation::TryParse(cup->formation).value_or(*Formation::TryParse(Formations[0]));
    }
    // From here on the squad has exactly four entries, with an empty string for a free position.
    // Indexing by the selected position relies on this, even when the cup was not found.
    squad.resize(Players);
}

/// Another phone may have saved another squad since the cup was read.
void CupFormationWindow::FollowCup() {
    // Reloading would discard the player's unsaved changes. Without a pitch nothing is built yet,
    // and Build will load the squad itself.
    if (edited || !pitch) return;
    LoadSquad();
    ShowSquad();
}

void CupFormationWindow::Build(Rect& page) {
    // Only the first build loads the squad; later ones, after a resize or a collection change,
    // keep what the player has chosen.
    if (squad.empty()) LoadSquad();
    // These lists point to the controls of the previous build, and AddCards also uses the number
    // of entries to place its rows.
    cardButtons.clear();
    formationButtons.clear();
    const float side = CupLook::SideMargin(page), foot = 40;
    CupLook::AddFrame(*this, page, Texts::Get("Cup_FormationTitle", "FORMATION DE LA COUPE"));
    GameUi::Text(page, "Aide",
                 {.text = Texts::Get("Cup_FormationShort", "TOUCHE UN POSTE, PUIS UNE CARTE"),
                  .size = 38,
                  .place = FromTop(118, 54, side + 4),
                  .align = Align::Left});
    Rect& form = Ui::Group(page, "Formulaire");
    changes = form.AddSibling<CanvasGroup>();
    // A rebuild during a save creates a new, enabled group, so the lock has to be applied again.
    changes->SetInteractable(!saving);
    AddCards(form);
    const float left = side + ListWidth + 44, low = 160;
    pitch = FormationPitch::Add(form, Fill(left, foot + low + 32, side, ListTop - 4));
    Rect& bar = Ui::Group(form, "Pied", Place{{0, 0}, {1, 0}, {0, 0}, {left, foot}, {-left - side, low}});
    const bool wide = bar.Size().x > 1400;
    AddFormations(bar, Share(0, 0, wide ? 0.67f : 0.56f, 1));
    Place rest = Share(wide ? 0.685f : 0.575f, 0, 1, 1);
    save = GameUi::Button(
        bar, "Enregistrer",
        {.text = Texts::Get("Cup_SaveFormation", "ENREGISTRER"), .size = 64, .tone = Tone::Gold, .place = rest});
    save->Clicked.Add(this, [this] { Save(); });
    // This comes last because it uses the pitch, the save button and both button lists.
    ShowSquad();
}

// --- the cards ---

void CupFormationWindow::AddCards(Rect& page) {
    constexpr float High = 142, Gap = 16;
    ScrollView& list = Ui::Scroll(page, "Cartes disponibles",
                                  Place{{0, 0}, {0, 1}, {0, 0}, {CupLook::SideMargin(page), 0}, {ListWidth, -ListTop}});
    FadingListEdge::Add(list);
    const PlayerCollection& owned = The<CollectionService>().Current();
    for (const PlayerCard* card : CollectionCatalog::Players()) {
        if (!owned.Has(card->id)) continue;
        // AddCard appends one entry per row, so the count is the index of the next row, and cards
        // the player does not own leave no gap. The third owned card starts at 2 * 158 = 316.
        const float top = float(cardButtons.size()) * (High + Gap);
        AddCard(Ui::Group(*list.content, "Place", FromTop(top, High)), *card);
    }
    list.content->SetHeight(float(cardButtons.size()) * (High + Gap) + 20);
}

void CupFormationWindow::AddCard(Component& place, const PlayerCard& card) {
    auto& button = GameUi::Button(place, "Joueur disponible " + card.id, {.tone = Tone::Dark});
    AddPieceDisc(button, &card, Color::Hex(0x2F6FD8), At(Anchor::Left, {104, 114}, {22, 2}));
    Label& name =
        GameUi::Text(button, "Nom", {.size = 42, .smallest = 30, .place = Fill(150, 62, 96, 16), .align = Align::Left});
    const auto showName = [&name, &card] {
        // IsDownloaded means that the card's pictures have to be downloaded, not that they are
        // already there; IsReady tells the latter. The arrow marks a card that will be downloaded
        // when tapped.
        const bool missing = card.IsDownloaded() && !The<ResourceDownloads>().IsReady(card);
        name.SetText((missing ? "↓  " : "") + card.ShortName());
    };
    showName();
    // The handler is registered for the label rather than the window, since it writes to that
    // label and a rebuild creates new ones.
    if (card.IsDownloaded()) The<ResourceDownloads>().Changed.Add(&name, showName);
    GameUi::Text(button, "Poste",
                 {.text = ToUpper(CollectionCatalog::RoleName(card.role)),
                  .size = 34,
                  .smallest = 26,
                  .place = Fill(150, 22, 96, 78),
                  .color = GameUi::Muted,
                  .align = Align::Left});
    Rect& tick = Ui::Group(button, "Choisi", At(Anchor::Right, {66, 66}, {-26, 4}));
    GameUi::CheckMark(tick, {0, 0}, {0.5f, 0.5f});
    button.Clicked.Add(this, [this, &card] { ChooseCard(card); });
    cardButtons.push_back({&card, button.Get<Plate>(), tick});
}

void CupFormationWindow::AddFormations(Rect& bar, Place place) {
    Rect& row = Ui::Group(bar, "Formations", place);
    const bool wide = row.Size().x > 900;
    const float count = float(std::size(Formations));
    for (size_t i = 0; i < std::size(Formations); ++i) {
        const Formation shape = *Formation::TryParse(Formations[i]);
        // Each button takes an equal share of the row, less 16 units as a gap: the second of four
        // spans 0.25 to 0.5.
        Place spot = Share(float(i) / count, 0, float(i + 1) / count, 1);
        spot.size.x = -16;
        auto& button = GameUi::Button(row, Formations[i], {.tone = Tone::Dark, .place = spot});
        if (wide) FormationPitch::AddMiniature(button, shape, At(Anchor::Left, {116, 100}, {20, 4}));
        GameUi::Title(button, "Libelle",
                      {.text = Formations[i], .size = 48, .place = wide ? Fill(142, 14, 12, 6) : Fill(10, 14, 10, 6)});
        button.Clicked.Add(this, [this, shape] {
            formation = shape;
            edited = true;
            ShowSquad();
        });
        formationButtons.push_back({shape, button.Get<Plate>()});
    }
}

// The pitch is emptied and filled again, whereas the card and formation buttons stay and only
// change their look, which keeps the list's scroll position.
void CupFormationWindow::ShowSquad() {
    GameUi::Clear(*pitch);
    for (int slot = 0; slot < int(squad.size()); ++slot) {
        const PlayerCard* card = CollectionCatalog::FindPlayer(squad[size_t(slot)]);
        FormationPitch::AddPlayer(*pitch, card, slot, formation, slot == selected).Clicked.Add(this, [this, slot] {
            selected = slot;
            ShowSquad();
        });
    }
    for (const CardButton& row : cardButtons) {
        // The tick marks a card placed anywhere in the squad; teal marks the one in the selected
        // position.
        const bool chosen = std::ranges::find(squad, row.card->id) != squad.end();
        row.tick->Object().SetActive(chosen);
        row.plate->SetLook(GameUi::Look(squad[size_t(selected)] == row.card->id ? Tone::Teal : Tone::Dark));
        // Dimmed cards can still be tapped, and ChooseCard then explains why they do not fit.
        row.plate->SetColor(MayStand(*row.card, selected) ? Color::White : Color(0.6f, 0.6f, 0.6f));
    }
    for (const FormationButton& choice : formationButtons)
        choice.plate->SetLook(GameUi::Look(choice.formation == formation ? Tone::Chosen : Tone::Dark));
    // Saving needs all four positions filled.
    save->SetInteractable(std::ranges::none_of(squad, &std::string::empty));
}

// --- changes ---

void CupFormationWindow::ChooseCard(const PlayerCard& card) {
    if (!MayStand(card, selected))
        return Toast::Show(Texts::Get("Cup_InvalidSquad", "Choisis un gardien et trois joueurs de champ différents."));
    // The download ends by placing the card itself, so nothing is placed here yet.
    if (card.IsDownloaded() && !The<ResourceDownloads>().IsReady(card)) {
        DownloadCard(card.id);
        return;
    }
    PlaceCard(card.id);
}

/// Downloads a card's pictures, then puts it into the position that was selected when the card was tapped.
Task<> CupFormationWindow::DownloadCard(std::string card) {
    // Save holds the same button busy, so a download and a save cannot overlap, nor can two
    // downloads.
    const Busy busy(*save);
    if (!busy) co_return;
    // The player may tap another position during the download. The remembered one passed the role
    // check, so the selection goes back to it before the card is placed.
    const int slot = selected;
    Toast::Show(Texts::Get("Cup_Downloading", "Téléchargement de l'illustration…"));
    if (!co_await The<ResourceDownloads>().DownloadForPlayer(card)) {
        Toast::Show(Texts::Get("Cup_DownloadFailed", "Téléchargement impossible. Réessaie."));
        co_return;
    }
    selected = slot;
    PlaceCard(card);
}

/// If the card already plays in another position, the two cards swap.
void CupFormationWindow::PlaceCard(const std::string& card) {
    std::string& place = squad[size_t(selected)];
    const auto before = std::ranges::find(squad, card);
    // The old position is written first, while the selected one still holds its card. With K, A,
    // B, C and position 1 selected, choosing C gives K, C, B, A. If the selected position was
    // empty, the card simply moves and leaves its old position empty.
    if (before != squad.end()) *before = place;
    place = card;
    edited = true;
    ShowSquad();
}

Task<> CupFormationWindow::Save() {
    const Busy busy(*save);
    if (!busy) co_return;
    // The flag carries the lock over to a rebuild; the line below applies it to the controls on
    // screen now.
    saving = true;
    changes->SetInteractable(false);  // the answer would overwrite them
    const Outcome outcome = co_await SaveAndExplain(Subject(), squad, formation.Label());
    saving = false;
    // If a rebuild took place during the wait, this is the new group, not the one that was locked
    // above.
    changes->SetInteractable(true);
    // After a failure the window stays open with the choices intact, so the player can try again.
    if (outcome) Close();
}

}  // namespace Vorlane
