/*
 * Lets the player choose a formation and swap outfield players, working on local copies of the
 * squad and the formation label that the collection service holds. Choose and Pick edit those
 * copies, and Save draws them at once and sends them. Load copies the service's state back, but
 * only while no save is waiting. Draw refreshes the list, the hint and the players, so Build has
 * to create the list and the pitch before it calls ShowAll.
 */
#include "collection/FormationWindow.h"

#include <algorithm>

#include "base/Text.h"
#include "base/Texts.h"
#include "ui/FadingListEdge.h"
#include "ui/FormationPitch.h"
#include "ui/GameUi.h"
#include "ui/Landmarks.h"

namespace Vorlane {

using Match::Formation;
using Match::PlayerRole;

namespace {

constexpr float ListWidth = 552, HeadHeight = 96;

/// "2-2 A": the base formation gets a letter too, to tell it from its variants.
std::string LetteredLabel(const Formation& formation) {
    // Only a formation with both defenders and attackers gets the " A": an unnamed "2-2" becomes
    // "2-2 A", while one without defenders or without attackers keeps its bare label.
    const bool alone = formation.defenders == 0 || formation.attackers == 0;
    return formation.Label() + (formation.variant.empty() && !alone ? " A" : "");
}

std::string Describe(const Formation& formation) {
    if (formation.variant.empty())
        return Texts::Get("Formation_Detail", "{0} déf.  ·  {1} att.", {formation.defenders, formation.attackers});
    // Every named variant other than "B" is described as compact.
    const std::string text = formation.variant == "B" ? Texts::Get("Formation_Wide", "Large · jeu sur les côtés")
                                                      : Texts::Get("Formation_Compact", "Resserrée · bloc compact");
    // Keeps what stands before the first "·": "Large · jeu sur les côtés" becomes "Large". A
    // translation without that sign stays whole, as find then returns npos.
    return Trim(text.substr(0, text.find("·")));  // the list has no space for more
}

}  // namespace

void FormationWindow::OnCreated() {
    Load();
    // Subscribed before the refresh, so that a change the refresh brings reaches Load.
    The<CollectionService>().Changed.Add(this, &FormationWindow::Load);
    The<CollectionService>().Refresh();  // another phone may have changed the squad
}

void FormationWindow::Build(Rect& page) {
    AddFormations(page);
    AddPitch(page);
    ShowAll();
}

/// Skips the reload if nothing has changed, so that a player already picked for a swap stays picked.
void FormationWindow::Load() {
    const auto& collection = The<CollectionService>();
    // While a save is unanswered, the local squad is ahead of the service's, and reloading would
    // undo the player's change on screen. Save calls Load again once the answer is in.
    if (saving || (squad == collection.Squad() && formation.Label() == collection.Formation())) return;
    squad = collection.Squad();
    formation = Formation::StandardFromSaved(collection.Formation());
    // An index into the old squad could point at another player in the new one.
    picked = -1;
    // Before Build has run there is no pitch to draw on; Build then calls ShowAll itself.
    if (pitch) ShowAll();
}

// Also scrolls the list to the current formation. Taps go through Draw alone, which leaves the
// list where the player scrolled it.
void FormationWindow::ShowAll() {
    Draw();
    const auto chosen = std::ranges::find(choices, formation, &Choice::formation) - choices.begin();
    list->ShowRow(size_t(chosen), choices.size());
}

// --- the list ---

void FormationWindow::AddFormations(Rect& page) {
    constexpr float Height = 126, Gap = 14;
    Rect& head = Ui::Group(page, "Tete", Place{{0, 1}, {0, 1}, {0, 1}, {0, -50}, {ListWidth, HeadHeight}});
    GameUi::Ribbon(head, Texts::Get("Formation_Title", "FORMATION"), ListWidth);
    list =
        Ui::Scroll(page, "Liste des formations", Place{{0, 0}, {0, 1}, {0, 0}, {0, 0}, {ListWidth, -HeadHeight - 14}});
    FadingListEdge::Add(*list);
    std::vector<Formation> all(Formation::All().begin(), Formation::All().end());
    // The key is ten times the imbalance, plus one if attackers outnumber defenders: 2-2 gives 0,
    // 2-1 gives 10, 1-2 gives 11 and 3-1 gives 20. Equal keys keep the catalogue's order.
    std::ranges::stable_sort(all, {}, [](const Formation& shape) {  // balanced formations first
        return std::abs(shape.defenders - shape.attackers) * 10 + (shape.attackers > shape.defenders);
    });
    // There is no gap after the last row: five rows take 5 × 140 − 14 = 686.
    list->content->SetHeight(float(all.size()) * (Height + Gap) - Gap);
    choices.clear();
    for (size_t i = 0; i < all.size(); ++i) {
        const Place place{{0, 1}, {1, 1}, {0.5f, 1}, {0, -float(i) * (Height + Gap)}, {-12, Height}};
        AddFormation(Ui::Group(*list->content, "Disposition", place), all[i]);
    }
}

void FormationWindow::AddFormation(Component& place, const Formation& shape) {
    auto& button = GameUi::Button(place, "Disposition " + shape.Label(), {});
    FormationPitch::AddMiniature(button, shape, At(Anchor::Left, {108, 92}, {22, 4}));
    GameUi::Title(button, "Libelle",
                  {.text = LetteredLabel(shape), .size = 48, .place = Fill(154, 56, 20, 12), .align = Align::Left});
    GameUi::Text(button, "Detail",
                 {.text = Describe(shape), .size = 34, .place = Fill(154, 18, 12, 66), .align = Align::Left});
    // The shape is copied into the handler, because the sorted vector it comes from is gone when
    // AddFormations returns.
    button.Clicked.Add(this, [this, shape] { Choose(shape); });
    choices.push_back({shape, button.Get<Plate>()});
}

// --- the pitch ---

void FormationWindow::AddPitch(Rect& page) {
    Plate& strip = GameUi::Hollow(page, "Bandeau",
                                  Place{{0, 1}, {1, 1}, {0.5f, 1}, {ListWidth / 2 - 46, 0}, {-ListWidth - 150, 72}});
    hint = GameUi::Text(strip, "Consigne",
                        {.size = 36, .smallest = 28, .place = Fill(40, 0, 40, 0), .color = GameUi::Gold});
    auto& cross = GameUi::CloseButton(page, Place{{1, 1}, {1, 1}, {1, 0.5f}, {0, -36}, {110, 110}});
    cross.Clicked.Add(this, &Window::Close);

    pitch = FormationPitch::Add(page, Fill(ListWidth + 28, 0, 0, HeadHeight));
    Landmarks::Set("formation pitch", {pitch});
}

void FormationWindow::Draw() {
    const bool complete = SquadRules::IsComplete(squad);
    for (const Choice& choice : choices) {
        const bool chosen = choice.formation == formation;
        choice.plate->SetLook(GameUi::Look(chosen ? Tone::Chosen : Tone::Dark));
        // Without a complete squad the formations can be read but not chosen; Choose checks the
        // same condition.
        choice.plate->Get<Button>()->SetInteractable(complete);
        for (Label* text : choice.plate->Object().GetAllInChildren<Label>())
            if (text->Object().name == "Detail") text->SetColor(chosen ? GameUi::DarkText : GameUi::Muted);
    }
    // Must come before the "Completer" button is added below, since DrawSquad clears everything on
    // the pitch.
    DrawSquad();
    if (complete) {
        hint->SetText(
            picked < 0
                ? Texts::Get("Formation_Hint", "Touche deux joueurs de champ pour échanger leurs postes.")
                : Texts::Get("Formation_HintPicked", "Touche le joueur avec qui l'échanger, ou le même pour annuler."));
        return;
    }
    hint->SetText(Texts::Get("Formation_Incomplete", "Ton équipe est incomplète. {0} Compose-la dans la collection.",
                             {SquadRules::Missing(squad)}));
    auto& button = GameUi::Button(*pitch, "Completer",
                                  {.text = Texts::Get("Formation_Complete", "COMPLÉTER MON ÉQUIPE"),
                                   .size = 54,
                                   .tone = Tone::Gold,
                                   .place = At(Anchor::Centre, {760, 160})});
    button.Clicked.Add([] { Windows::Open("collection"); });
}

/// Rebuilds the players; each slides from its old position.
void FormationWindow::DrawSquad() {
    // Old positions are kept by card id, not by index, because a swap changes the indices. They
    // must be read before Clear removes the players.
    std::map<std::string, Vec2> before;
    for (const auto& [card, player] : players)
        if (player) before[card] = player->Where().anchorMin;
    GameUi::Clear(*pitch);
    players.clear();
    if (!SquadRules::IsComplete(squad)) return;
    for (int i = 0; i < int(squad.size()); ++i) AddPlayer(i);
    // Ends an earlier slide that may still be running, so that two animations don't move the same
    // players.
    sliding.Stop();
    sliding = Slide(std::move(before));
}

// Moves each card from its old spot to the one its place in the squad now gives it. After a swap
// of 1 and 3, the card that stood at spot 1 glides to spot 3. Both maps live in the coroutine, so
// they last as long as the animation that refers to them.
Routine FormationWindow::Slide(std::map<std::string, Vec2> from) {
    std::map<std::string, Vec2> to;
    for (int i = 0; i < int(squad.size()); ++i) to[squad[size_t(i)]] = FormationPitch::Spot(i, formation);
    co_await Animate(0.25f, [&](float k) {
        const float eased = SmoothStep(k);
        for (const auto& [card, player] : players) {
            const auto start = from.find(card);
            // A card with no old position, as on the first drawing, stands at its destination from
            // the start.
            const Vec2 at = start == from.end() ? to[card] : glm::mix(start->second, to[card], eased);
            if (player) player->SetAnchors(at, at);
        }
    });
}

void FormationWindow::AddPlayer(int index) {
    const PlayerCard& card = *CollectionCatalog::FindPlayer(squad[size_t(index)]);
    auto& player = FormationPitch::AddPlayer(*pitch, &card, index, formation, index == picked);
    player.Clicked.Add(this, [this, index] { Pick(index); });
    players[card.id] = player.Get<Rect>();
}

// --- changes ---

void FormationWindow::Pick(int index) {
    // Index 0 is the keeper, who can't be swapped. The hint is set after Draw, because Draw writes
    // its own.
    if (index == 0) {
        picked = -1;
        Draw();
        hint->SetText(
            Texts::Get("Formation_KeeperStays", "Le gardien reste dans sa cage : change-le depuis la collection."));
        return;
    }
    // The first tap picks a player and a second tap on the same one releases him. With 1 picked, a
    // tap on 3 goes on to swap squad[1] and squad[3].
    if (picked < 0 || picked == index) {
        picked = picked < 0 ? index : -1;
        return Draw();
    }
    std::swap(squad[size_t(picked)], squad[size_t(index)]);
    Save();
}

void FormationWindow::Choose(const Formation& wanted) {
    if (wanted == formation || !SquadRules::IsComplete(squad)) return;
    // The order of the squad stays as it is; the same indices simply get the new formation's
    // spots.
    formation = wanted;
    Save();
}

Task<> FormationWindow::Save() {
    picked = -1;
    // A counter rather than a flag, as a second change can be made before the first is answered.
    // With two on the way, the first answer leaves 1 and Load does nothing; the second leaves 0,
    // and Load takes over the service's state if it differs from the local one.
    ++saving;
    Draw();
    co_await The<CollectionService>().SetSquad(squad, formation.Label()).Ended();
    --saving;
    Load();
}

}  // namespace Vorlane
