/*
 * Puts a button in the corner of the HUD and runs the menu and forfeit windows behind it. The
 * button, the Back key and a loss of focus lead to MatchMenu::Open(), which takes a hold on the
 * time scale if the match's lead pauses. The windows are opened and found by name, so the menu
 * keeps no pointers to them. A confirmed forfeit goes from ForfeitWindow to MatchMenu::Forfeit()
 * and on to the lead, while the MatchEnded event hides the button and closes the windows.
 */
#include "match_hud/MatchMenu.h"

#include "base/Text.h"
#include "base/Texts.h"
#include "engine/Input.h"
#include "engine/World.h"
#include "engine/ui/QuickTaps.h"
#include "match_hud/FindOrCreateDisplay.h"
#include "match_hud/MatchEndScreen.h"
#include "match_scene/LoadingCurtain.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"
#include "ui/GameUi.h"
#include "ui/SafeAreaFitter.h"
#include "ui/SettingControls.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

MatchMenu& MatchMenu::Ensure(MatchRunner& runner) {
    return FindOrCreateDisplay<MatchMenu>(runner, "Menu du match");
}

void MatchMenu::OnStarted() {
    constexpr int BelowTheHud = MatchUi::HudOrder - 10;  // open parts of the HUD close first
    BuildButton();
    runner->Simulation().MatchEnded.Add(this, &MatchMenu::HandleEnd);
    // Undoes what Forfeit() and HandleEnd() leave behind, so that the same menu serves the next
    // match.
    runner->MatchStarting.Add(this, [this] {
        quitting = false;
        button->Object().SetActive(true);
    });
    // Outside a running match this returns false and opens nothing. In one it returns true even if
    // Open() declines, for instance because the player is already quitting.
    Input::ListenToBack(this, BelowTheHud, [this] {
        if (!runner->State().IsRunning()) return false;
        Open();
        return true;
    });
}

void MatchMenu::BuildButton() {
    Rect& safe = Ui::Group(MatchUi::Hud(), "Zone sûre du menu");
    safe.AddSibling<SafeAreaFitter>();
    Button& made = GameUi::Button(safe, "Bouton Menu", {.place = At(Anchor::TopRight, {122, 122}, {-24, -18})});
    // The bars are 12 high and 24 apart, around a point 3 above the middle: their offsets are 27,
    // 3 and -21.
    for (int i = 0; i < 3; ++i)
        Ui::Box(made, "Barre " + std::to_string(i),
                {.place = At(Anchor::Centre, {62, 12}, {0, 24.0f * float(1 - i) + 3}), .radius = 6});
    made.Clicked.Add(this, &MatchMenu::Open);
    button = made.Get<Rect>();
}

bool MatchMenu::IsOpen() const {
    // The forfeit dialog counts too, so the pause holds for as long as either window is up.
    return Windows::Find(WindowName) || Windows::Find(ForfeitName);
}

void MatchMenu::Open() {
    // OnFrame() calls this in every frame without focus during a pausable match, so repeated calls
    // must have no effect.
    if (quitting || IsOpen() || LoadingCurtain::IsVisible()) return;
    // If the lead doesn't pause, the hold stays empty and the match runs on behind the window.
    if (Matches::Lead().Pauses()) pause = TimeScale::Hold(this, 0);
    Windows::Open(WindowName);
}

void MatchMenu::OnFrame() {
    // The match must not play the player's turns while they look at something else.
    if (!Input::Focused() && runner->State().IsRunning() && Matches::Lead().Pauses()) Open();
    // Looking for the windows here ends the pause however they were closed, so their buttons
    // needn't know about it.
    if (pause.Active() && !IsOpen()) pause.Release();
}

// Runs after any end of the match, forfeited or not, so a window may still be open here.
void MatchMenu::HandleEnd() {
    button->Object().SetActive(false);
    CloseWindows();
    pause.Release();
}

void MatchMenu::CloseWindows() {
    for (const char* name : {WindowName, ForfeitName})
        if (Window* open = Windows::Find(name)) open->Close();
}

void MatchMenu::Forfeit() {
    if (std::exchange(quitting, true)) return;
    // The dialog is still open at this point, so OnFrame() would keep the hold. With quitting set
    // first, Open() can't take a new one.
    pause.Release();
    Matches::Lead().Leave(*runner);  // the windows close when the match ends
}

// ---- The window

namespace {

constexpr float RowHeight = 126, RowPitch = 146;

// A cell of the two-column grid, measured from the page's upper edge. The columns take 49% of the
// width each with 2% between them, and 20 units separate the rows: row 4 starts 584 down and ends
// at 710.
Place Cell(int row, int column) {
    return {
        {column ? 0.51f : 0.0f, 1}, {column ? 1.0f : 0.49f, 1}, {0.5f, 1}, {0, -RowPitch * float(row)}, {0, RowHeight}};
}

}  // namespace

Window::Frame MatchMenuWindow::GetFrame() const {
    const bool paused = Matches::Lead().Pauses();
    return {.title = paused ? Texts::Get("Match_Paused", "PAUSE") : Texts::Get("Match_Menu", "MENU"),
            .size = {1640, 850},
            .middle = {0, -30}};
}

// Volumes take row 0, the six switches rows 1 to 3 and the buttons row 4. A seventh switch would
// land on the forfeit button.
void MatchMenuWindow::Build(Rect& page) {
    SettingControls::AddVolumes(page, Cell(0, 0), Cell(0, 1));
    AddSwitches(page);
    GameUi::Button(
        page, "Bouton Abandonner",
        {.text = Texts::Get("Match_QuitConfirm", "ABANDONNER"), .size = 50, .tone = Tone::Red, .place = Cell(4, 0)})
        .Clicked.Add(this, [] { Windows::Open(MatchMenu::ForfeitName); });
    GameUi::Button(
        page, "Bouton Reprendre",
        {.text = Texts::Get("Match_Resume", "REPRENDRE"), .size = 56, .tone = Tone::Gold, .place = Cell(4, 1)})
        .Clicked.Add(this, &Window::Close);
}

void MatchMenuWindow::OnDestroyed() {
    // Done once as the window goes, not after each flip.
    Preferences::Flush();
}

void MatchMenuWindow::AddSwitches(Rect& page) {
    using Options = UiExperiencePreferences;
    // The number of settings decides the next switch's cell, so a rebuilt page has to start from
    // none.
    settings.clear();
    const auto add = [&](const char* name, const std::string& caption, const char* key, bool (*isOn)()) {
        const int index = int(settings.size());
        // Fills row by row from row 1: index 0 goes to row 1 on the left, index 5 to row 3 on the
        // right.
        auto& control = SettingControls::AddSwitch(page, name, caption, Cell(1 + index / 2, index % 2));
        // The handler outlives this call of add, so it copies the key's pointer. All switches are
        // refreshed after a flip because one preference can change how others are shown.
        control.Flipped.Add(this, [this, key](bool on) {
            Options::Store(key, on);
            ShowSwitches();
        });
        settings.push_back({key, isOn, control});
    };
    add("Vibrations", Texts::Get("Settings_Haptics", "VIBRATIONS"), Options::HapticsKey, Options::Haptics);
    add("Secousses", Texts::Get("Settings_Shake", "SECOUSSES"), Options::CameraShakeKey, Options::CameraShake);
    add("Émotes adverses", Texts::Get("Settings_Emotes", "ÉMOTES ADVERSES"), Options::OpponentEmotesKey,
        Options::OpponentEmotes);
    add("Mode économique", Texts::Get("Settings_Energy", "MODE ÉCO · 30 FPS"), Options::EnergySavingKey,
        Options::EnergySaving);
    add("Mouvements réduits", Texts::Get("Settings_ReducedMotion", "MOUVEMENTS RÉDUITS"), Options::ReducedMotionKey,
        Options::ReducedMotion);
    add("Flashs écran", Texts::Get("Settings_ScreenFlashes", "FLASHS ÉCRAN"), Options::ScreenFlashesKey,
        Options::ScreenFlashes);
    ShowSwitches();
}

/// Reduced motion turns off shakes and flashes, and greys out their switches. The player's choices are kept and apply
/// again afterwards.
void MatchMenuWindow::ShowSwitches() {
    using Options = UiExperiencePreferences;
    for (const Setting& setting : settings) {
        // Compares pointers, not text: a switch must be added with the constant from Options
        // itself, not with an equal string.
        const bool isMotion = setting.key == Options::CameraShakeKey || setting.key == Options::ScreenFlashesKey;
        setting.control->Set(setting.isOn());
        setting.control->SetInteractable(!isMotion || !Options::ReducedMotion());
    }
    // The flipped switch may have been the energy saving one, which bears on the frame rate. The
    // first call from AddSwitches() refreshes it as well.
    if (auto* runner = Scenes::FindFirst<MatchRunner>()) runner->RefreshFrameRatePreference();
}

// ---- Forfeit

/// The name of the player who would lose, if two people play on one phone; otherwise empty.
static std::string PlayerGivingUp() {
    const auto* runner = Scenes::FindFirst<MatchRunner>();
    if (!runner || runner->Context().opponentKind != OpponentKind::LocalHotSeat) return {};
    return runner->Context().GetDisplayLabel(MatchLead::ForfeitingSlot(*runner));
}

Window::Frame ForfeitWindow::GetFrame() const {
    const std::string player = PlayerGivingUp();
    return {.title = player.empty() ? Texts::Get("Match_QuitTitle", "ABANDONNER LE MATCH ?")
                                    : Texts::Get("Match_QuitTitleShared", "{0} ABANDONNE ?", {ToUpper(player)}),
            .size = {1480, 620},
            .layer = Layers::Dialog};
}

void ForfeitWindow::Build(Rect& page) {
    // Without a menu nobody could carry out the forfeit, so the page stays empty.
    auto* menu = Scenes::FindFirst<MatchMenu>();
    if (!menu) return;
    // The lead's own warning comes first, then the one that names the player on a shared phone,
    // then the general text for a local match.
    std::string warning = Matches::Lead().LeaveWarning();
    if (const std::string player = PlayerGivingUp(); warning.empty() && !player.empty())
        warning =
            Texts::Get("Match_QuitShared",
                       "{0} perd par forfait : 0–3, sauf si l’adversaire mène déjà d’au moins trois buts.", {player});
    GameUi::Text(
        page, "Avertissement",
        {.text = !warning.empty() ? warning
                                  : Texts::Get("Match_QuitLocal",
                                               "Tu perds par forfait : 0–3, sauf si l’adversaire mène déjà d’au moins "
                                               "trois buts. Un match local ne compte pas au classement."),
         .size = 46,
         .smallest = 34,
         .place = Fill(30, 180, 30, 30),
         .wrap = true});
    // Two halves along the lower edge, 136 high; the text above ends 180 from that edge and so
    // leaves 44 between.
    Place left{{0, 0}, {0.49f, 0}, {0.5f, 0}, {0, 0}, {0, 136}}, right{{0.51f, 0}, {1, 0}, {0.5f, 0}, {0, 0}, {0, 136}};
    // Confirm stands on the side away from the touch that opened the dialog. After a touch on the
    // left it is on the right, and a hasty second tap meets the back button instead.
    Button& confirm = GameUi::Button(page, "Bouton Confirmer",
                                     {.text = Texts::Get("Match_QuitConfirm", "ABANDONNER"),
                                      .size = 50,
                                      .tone = Tone::Red,
                                      .place = fromRight ? left : right});
    confirm.AddSibling<DeliberateTaps>();
    confirm.Clicked.Add(menu, [menu, &confirm] {
        // The button changes before Forfeit() is called, because HandleEnd() closes this window
        // when the match ends. Until then it shows that the forfeit is under way.
        confirm.SetInteractable(false);
        GameUi::Caption(confirm).SetText(Texts::Get("Match_Quitting", "ABANDON…"));
        menu->Forfeit();
    });
    GameUi::Button(page, "Bouton Retour",
                   {.text = Texts::Get("Match_QuitBack", "RETOUR"),
                    .size = 56,
                    .tone = Tone::Gold,
                    .place = fromRight ? right : left})
        .Clicked.Add(this, &Window::Close);
}

}  // namespace Vorlane::Match::Runtime
