/*
 * Lays out the settings in four rows: volumes beside the comfort switches, then the languages,
 * then buttons to other windows. The switches mirror the stored preferences, so a flip is stored
 * first and then read back through ShowComfort. The last row depends on whether the account is
 * secured and is built again when that changes. Preferences are flushed when the window is
 * destroyed.
 */
#include "social/SettingsWindow.h"

#include "base/Texts.h"
#include "engine/Preferences.h"
#include "engine/World.h"
#include "player/AvatarService.h"
#include "player/DataManager.h"
#include "player/LocalizationManager.h"
#include "social/AccountWindow.h"
#include "ui/GameUi.h"
#include "ui/LegalLinks.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane {
namespace {

// The pitch includes the gap: 162 - 132 leaves 30 between two rows.
constexpr float RowHeight = 132, RowPitch = 162;

/// One of four rows of the same height, from `left` to `right` as shares of the width.
Place Row(int row, float left, float right) {
    // Rows hang from the top edge. Row 2 starts 2 * 162 = 324 below it, and row 3 ends at 486 +
    // 132 = 618.
    return {{left, 1}, {right, 1}, {0.5f, 1}, {0, -RowPitch * float(row)}, {0, RowHeight}};
}

}  // namespace

Window::Frame SettingsWindow::GetFrame() const {
    return {.title = Texts::Get("Settings_Title", "PARAMÈTRES"),
            .size = {1812, 844},
            .middle = {0, -86},
            .layer = Layers::UnderHeader};
}

void SettingsWindow::Build(Rect& page) {
    SettingControls::AddVolumes(page, Row(0, 0, 0.483f), Row(1, 0, 0.483f));
    AddComfort(page);
    AddLanguages(page);
    // The group must exist before ShowActions, which empties and refills it.
    actions = Ui::Group(page, "Actions", Row(3, 0, 1));
    ShowActions();
    The<AvatarService>().Changed.Add(this, &SettingsWindow::HandleAccountChanged);
    LegalLinks::AddFooter(page);
}

void SettingsWindow::OnDestroyed() {
    Preferences::Flush();
}

void SettingsWindow::AddComfort(Rect& page) {
    reducedMotion = SettingControls::AddSwitch(
        page, "Mouvements réduits", Texts::Get("Settings_ReducedMotion", "MOUVEMENTS RÉDUITS"), Row(0, 0.517f, 1));
    flashes = SettingControls::AddSwitch(page, "Flashs écran", Texts::Get("Settings_ScreenFlashes", "FLASHS ÉCRAN"),
                                         Row(1, 0.517f, 1));
    // Each key is copied into its handler, as the list of pairs is gone once the loop ends.
    for (const auto& [option, key] : {std::pair{reducedMotion, UiExperiencePreferences::ReducedMotionKey},
                                      {flashes, UiExperiencePreferences::ScreenFlashesKey}})
        option->Flipped.Add(this, [this, key = key](bool on) {
            UiExperiencePreferences::Store(key, on);
            // Updates both switches, because reduced motion decides whether the flashes can be
            // switched at all.
            ShowComfort();
        });
    ShowComfort();
}

void SettingsWindow::ShowComfort() {
    reducedMotion->Set(UiExperiencePreferences::ReducedMotion());
    flashes->Set(UiExperiencePreferences::ScreenFlashes());
    flashes->SetInteractable(!UiExperiencePreferences::ReducedMotion());
}

void SettingsWindow::AddLanguages(Rect& page) {
    // Each width includes the gap after it, and the gap added to the sum makes up for the one
    // after the last button. Four languages would give 0.88 / 4 = 0.22 each, and the last button
    // would end at 0.132 + 0.88 - 0.012 = 1.
    constexpr float first = 0.132f, gap = 0.012f, width = (1 - first + gap) / float(std::size(Texts::Languages));
    GameUi::Text(page, "Langue",
                 {.text = Texts::Get("Settings_Language", "Langue"),
                  .size = 42,
                  .place = Row(2, 0, first - gap),
                  .align = Align::Left});
    for (int i = 0; i < std::ssize(Texts::Languages); ++i) {
        const float left = first + width * float(i);
        const std::string name(Texts::Languages[i].own);
        const Tone tone = Texts::Languages[i].code == Texts::Language() ? Tone::Chosen : Tone::Dark;
        Button& button = GameUi::Button(page, name, {.tone = tone, .place = Row(2, left, left + width - gap)});
        GameUi::Text(
            button, "Texte",
            {.text = name, .size = 44, .place = Fill(20, 14, 20, 4), .color = GameUi::TextOn(GameUi::Look(tone).top)});
        button.Clicked.Add(this, [i] {
            // Relies on LangueGames counting from 1 in the order of Texts::Languages: the first
            // button, i = 0, sets value 1.
            The<LocalizationManager>().SetLanguage(LangueGames(i + 1));  // rebuilds all open windows, also this one
            The<DataManager>().SaveGame();
        });
    }
}

/// Rebuilds the buttons only when they change, so that none is replaced while it is pressed.
void SettingsWindow::HandleAccountChanged() {
    if (shownSecured != The<AvatarService>().IsSecured()) ShowActions();
}

void SettingsWindow::ShowActions() {
    GameUi::Clear(*actions);
    struct Action {
        const char *name, *window;
        std::string text;
        Tone tone;
        float share;  // of the width, relative to the others
    };
    // Set before the table, whose last tone depends on it.
    shownSecured = The<AvatarService>().IsSecured();
    const Action offered[] = {
        {"Revoir le tutoriel", "tutorial", Texts::Get("Tutorial_Replay", "REVOIR LE TUTORIEL"), Tone::Teal, 0.29f},
        {"Choix des données", "data_choices", Texts::Get("Privacy_Settings", "CONFIDENTIALITÉ"), Tone::Teal, 0.29f},
        {"Sécuriser", "account", AccountWindow::Title(), shownSecured ? Tone::Teal : Tone::Gold, 0.42f}};
    // Dividing by the sum lets the shares add up to any total. Here the buttons span 0 to 0.276,
    // 0.29 to 0.566 and 0.58 to 1. The test against 0.99 recognizes the last one despite rounding,
    // and it gets no gap.
    float sum = 0, left = 0;
    for (const Action& action : offered) sum += action.share;
    for (const Action& action : offered) {
        const float right = left + action.share / sum;
        GameUi::Button(*actions, action.name,
                       {.text = action.text,
                        .size = 46,
                        .tone = action.tone,
                        .place = Share(left, 0, right - (right < 0.99f ? 0.014f : 0), 1)})
            .Clicked.Add(this, [window = action.window] { Windows::Open(window); });
        left = right;
    }
}

}  // namespace Vorlane
