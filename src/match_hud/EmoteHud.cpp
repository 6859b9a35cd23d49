/*
 * Puts the emote button, its fold-out list and the two speech bubbles into one zone of the HUD and
 * keeps them in step with the match. A tap on an available cell closes the list and hands the id
 * to the runner; bubble and sound start later, in Deliver, when a message arrives. The list is
 * rebuilt from scratch when ownership changes. The flag open switches at once, while the panel's
 * animation follows it.
 */
#include "match_hud/EmoteHud.h"

#include <algorithm>

#include "base/Easing.h"
#include "base/Texts.h"
#include "engine/Input.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "match/EmoteOwnership.h"
#include "match_hud/EmoteBubble.h"
#include "match_hud/FindOrCreateDisplay.h"
#include "match_hud/PitchCover.h"
#include "match_hud/TouchBeganOnPitch.h"
#include "ui/EmotePacks.h"
#include "ui/GameUi.h"
#include "ui/SafeAreaFitter.h"
#include "ui/SoundManager.h"
#include "ui/Toast.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

using namespace Emotes;

namespace {

constexpr float ButtonSize = 136, Margin = 34;
constexpr int Columns = 2;
constexpr float CellSize = 138, Spacing = 12;
constexpr float ListHeight = 620;

}  // namespace

EmoteHud& EmoteHud::Ensure(MatchRunner& runner) {
    return FindOrCreateDisplay<EmoteHud>(runner, "Emotes");
}

void EmoteHud::OnStarted() {
    if (!catalog) catalog = EmotePacks::Catalog();
    Rect& zone = Ui::Group(MatchUi::Hud(), "Zone sure emotes");
    zone.AddSibling<SafeAreaFitter>();
    for (int slot : {0, 1}) bubbles[size_t(slot)] = EmoteBubble::Build(zone, slot, *runner);
    BuildPanel(zone);
    BuildButton(zone);
    // Fills the scroll view that BuildPanel made, so it has to come after it. The event below runs
    // the same method again on later changes.
    BuildList();
    EmoteOwnership::Changed.Add(this, &EmoteHud::BuildList);
    runner->Emotes().Delivered.Add(this, &EmoteHud::Deliver);
    Input::ListenToBack(this, MatchUi::HudOrder, [this] {
        const bool wasOpen = open;
        CloseList();
        return wasOpen;
    });
}

// ---- Building

void EmoteHud::BuildButton(Rect& zone) {
    Image& ground = Ui::Box(zone, "Bouton Emote",
                            {.place = At(Anchor::BottomLeft, {ButtonSize, ButtonSize}, {Margin, Margin}),
                             .color = GameUi::Line,
                             .sprite = Ui::Disc()});
    openButton = GameUi::MakeButton(ground);
    openButton->Clicked.Add(this, &EmoteHud::ToggleList);
    buttonCover = PitchCover::Over(ground, *runner);
    buttonGroup = ground.AddSibling<CanvasGroup>();
    Ui::Box(ground, "Piste", {.place = Fill(6), .color = Color::Hex(0x6B5A3A), .sprite = Ui::Disc()});
    // Seen between two discs: the track and this one are inset by 6, the face by 15, so a ring 9
    // wide stays visible and the radial fill runs round it.
    cooldown = Ui::Box(ground, "Recharge",
                       {.place = Fill(6), .color = MatchUi::Gold, .sprite = Ui::Disc(), .mode = ImageMode::FillRadial});
    Image& face = Ui::Box(ground, "Fond", {.place = Fill(15), .color = MatchUi::Hollow, .sprite = Ui::Disc()});
    Ui::Box(face, "Emote", {.place = Fill(8), .sprite = Resources::Load<Sprite>("Emotes/joie"), .keepAspect = true});
}

void EmoteHud::BuildPanel(Rect& zone) {
    // Two cells of 138, one gap of 12 and the scroll view's insets of 26 on both sides: 340. The
    // pivot, at 0.2 of that, falls at 34 + 68 = 102, right above the button's centre, so the panel
    // seems to grow out of the button.
    const float width = Columns * CellSize + (Columns - 1) * Spacing + 52;
    constexpr float Gap = 24, GrowsFrom = 0.2f;  // share of its width: above the button
    Plate& plate = GameUi::Panel(
        zone, "Liste des emotes",
        {{0, 0}, {0, 0}, {GrowsFrom, 0}, {Margin + GrowsFrom * width, Margin + ButtonSize + Gap}, {width, ListHeight}},
        {.radius = 40, .golden = true});
    plate.SetCatchesTouches(true);
    panel = plate.Object();
    list = Ui::Scroll(plate, "Défilement", Fill(26, 30, 26, 62));
    GameUi::Ribbon(plate, Texts::Get("Match_Emotes", "ÉMOTES"), width + 40);
    panel->SetActive(false);
}

/// Emotes that can be sent come first, then locked ones. Owned emotes of packs that aren't selected are left out.
void EmoteHud::BuildList() {
    GameUi::Clear(*list->content);
    std::vector<EmoteEntry> available, locked;
    for (const EmoteEntry& entry : catalog->AllEmotes()) {
        const EmotePack* pack = entry.pack.get();
        if (!EmoteOwnership::CanUse(pack))
            locked.push_back(entry);
        else if (EmoteOwnership::IsSelected(pack))
            available.push_back(entry);
    }
    if (!showLockedEmotes) locked.clear();
    int index = 0;
    for (const EmoteEntry& entry : available) AddCell(entry, true, index++);
    for (const EmoteEntry& entry : locked) AddCell(entry, false, index++);
    // Rounds up to whole rows in integers before the conversion: 5 cells give (5 + 1) / 2 = 3
    // rows, a height of 450.
    list->content->SetHeight(float((index + Columns - 1) / Columns) * (CellSize + Spacing));
}

void EmoteHud::AddCell(const EmoteEntry& entry, bool available, int index) {
    // Cells run left to right, then down, where y is negative: index 3 is column 1 of row 1, at
    // (150, -150).
    const Vec2 step = Vec2(index % Columns, -(index / Columns)) * (CellSize + Spacing);
    PlateLook look{.radius = 28, .depth = 7, .gloss = 0.2f, .shadow = 0};
    if (!available) look.top = MatchUi::Hollow, look.bottom = MatchUi::Hollow, look.gloss = 0;
    Plate& cell = GameUi::Panel(*list->content, "Emote " + entry.emote->id,
                                At(Anchor::TopLeft, {CellSize, CellSize}, step), look);
    Button& button = GameUi::MakeButton(cell);
    Ui::Box(cell, "Image",
            {.place = Fill(12, 16, 12, 10),
             .color = available ? Color::White : lockedTint,
             .sprite = EmotePacks::WithPicture(entry.emote)->Icon(),
             .keepAspect = true});
    // Both handlers copy what they need, because entry refers to a vector that is local to
    // BuildList and gone when the tap comes.
    if (available)
        button.Clicked.Add(this, [this, id = entry.emote->id] { Send(id); });
    else
        button.Clicked.Add(this, [this, pack = entry.pack] {
            Toast::Show(Texts::Get("Collection_Locked", "Pas encore débloqué"));
            LockedEmoteSelected(*pack);
        });
}

// ---- Opening and closing the list

void EmoteHud::ToggleList() {
    if (open) return CloseList();
    open = true;
    // Both animations write the panel's scale, and Fold ends by hiding it: left running, it would
    // hide a list that has just been reopened.
    moving.Stop();
    moving = Unfold();
}

void EmoteHud::CloseList() {
    // Does nothing if already closed. OnFrame relies on this: once the match has finished it calls
    // here every frame and would otherwise keep restarting Fold.
    if (!std::exchange(open, false)) return;
    moving.Stop();
    moving = Fold();
}

Routine EmoteHud::Unfold() {
    panel->SetActive(true);
    list->SetPosition({0, 1});
    co_await Animate(0.18f, [this](float k) { panel->SetLocalScale(EaseOut(k)); });
}

Routine EmoteHud::Fold() {
    co_await Animate(0.12f, [this](float k) { panel->SetLocalScale(1 - k); });
    panel->SetActive(false);
}

// ---- Every frame

void EmoteHud::OnFrame() {
    UpdateButton();
    if ((open && TouchBeganOnPitch()) || runner->State().phase == MatchPhase::Finished) CloseList();
}

void EmoteHud::UpdateButton() {
    const int side = runner->EmoteSenderSlot();
    const double now = Time::RealNow();
    float left;
    const bool may = runner->State().phase != MatchPhase::Finished && runner->Emotes().CanSend(side, now, left);
    if (openButton->Interactable() != may) openButton->SetInteractable(may);
    cooldown->SetFillAmount(runner->Emotes().CooldownProgress(side, now));
    constexpr float TakesTouches = 0.52f;  // at half or less, a group ignores them
    // Keeps the button tappable however far the cover fades it: an opacity of 0.2 is raised to
    // 0.52, one of 0.8 stays.
    buttonGroup->SetAlpha(std::max(TakesTouches, buttonCover->Opacity()));
}

// ---- Emotes

void EmoteHud::Send(const std::string& emoteId) {
    CloseList();
    runner->SendEmote(emoteId);
}

void EmoteHud::Deliver(const EmoteMessage& message) {
    // Drops the other side's emotes, sound included, when the player has turned them off; those of
    // the local sender still show.
    if (!UiExperiencePreferences::OpponentEmotes() && message.slot != runner->EmoteSenderSlot()) return;
    const EmoteEntry* entry = catalog->Find(message.emoteId);
    // An id that the catalog doesn't hold is ignored, and the slot is checked before it indexes
    // the bubbles.
    if (!entry || !MatchState::IsValidSlot(message.slot)) return;
    const auto emote = EmotePacks::WithPicture(entry->emote);
    bubbles[size_t(message.slot)]->Show(emote);
    if (emote->sound)
        SoundManager::Here().PlaySFX(emote->sound);
    else
        SoundManager::Here().PlaySFX("emote", 1, 0.7f);
}

}  // namespace Vorlane::Match::Runtime
