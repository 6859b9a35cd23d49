/*
 * Shows two privacy settings: a switch for game statistics and a button that opens the ad
 * service's privacy options. The switch hands its state to GameAnalytics, and the text above it is
 * then written from what GameAnalytics reports. The ad button keeps no state of its own:
 * UpdateAdChoices derives it from RewardedAdsService when the window is built, when the service
 * reports a change and after the options have been shown.
 */
#include "social/DataChoicesWindow.h"

#include "base/Texts.h"
#include "engine/World.h"
#include "telemetry/GameAnalytics.h"
#include "telemetry/RewardedAdsService.h"
#include "ui/GameUi.h"
#include "ui/SettingControls.h"

namespace Vorlane {

Window::Frame DataChoicesWindow::GetFrame() const {
    return {.title = Texts::Get("Privacy_Settings", "CONFIDENTIALITÉ"), .size = {1500, 740}};
}

void DataChoicesWindow::Build(Rect& page) {
    Ui::Box(
        page, "Bouclier",
        {.place = At(Anchor::TopLeft, {352, 402}, {10, -14}), .sprite = GameUi::Art("privacy"), .keepAspect = true});
    AddStatistics(Ui::Group(page, "Statistiques", Fill(398, 200, 30, 30)));
    adChoices = GameUi::Button(
        page, "Choix publicitaires",
        {.text = Texts::Get("Privacy_AdChoices", "CHOIX PUBLICITAIRES"), .size = 66, .place = FromBottom(0, 150, 12)});
    adChoices->Clicked.Add(this, &DataChoicesWindow::OpenAdChoices);
    The<RewardedAdsService>().Changed.Add(this, &DataChoicesWindow::UpdateAdChoices);
    UpdateAdChoices();
}

/// A text with the current state, and the switch below it.
void DataChoicesWindow::AddStatistics(Rect& area) {
    statistics = GameUi::Text(area, "Description",
                              {.size = 48, .place = Fill(0, 136, 0, 0), .align = Align::Left, .wrap = true});
    Switch& analytics = SettingControls::AddSwitch(
        area, "Statistiques automatiques", Texts::Get("Privacy_AnalyticsAutomaticLabel", "COLLECTE AUTOMATIQUE"),
        At(Anchor::BottomLeft, {800, 112}, {0, 4}));
    // Set before the handler is attached, so that showing the stored choice doesn't count as a new
    // one.
    analytics.Set(GameAnalytics::Allowed());
    analytics.Flipped.Add(this, [this](bool on) {
        The<GameAnalytics>().Allow(on);
        DescribeStatistics();
    });
    DescribeStatistics();
}

void DataChoicesWindow::DescribeStatistics() {
    statistics->SetText(
        GameAnalytics::Allowed()
            ? Texts::Get("Privacy_AnalyticsAutomatic",
                         "Les statistiques de jeu sont collectées automatiquement pour améliorer Vorlane.")
            : Texts::Get("Privacy_AnalyticsOff", "Aucune statistique ne quitte ce téléphone."));
}

void DataChoicesWindow::UpdateAdChoices() {
    const auto& ads = The<RewardedAdsService>();
    // The button works only while the service requires privacy options and isn't busy. Otherwise
    // it stays visible, but dark.
    const bool possible = ads.PrivacyOptionsRequired() && !ads.Busy();
    adChoices->SetInteractable(possible);
    adChoices->Get<Plate>()->SetLook(GameUi::Look(possible ? Tone::Teal : Tone::Dark));
}

Task<> DataChoicesWindow::OpenAdChoices() {
    // Disabled at once, so that a second tap can't ask for the options again while they are open.
    // UpdateAdChoices then decides whether it can be pressed again.
    adChoices->SetInteractable(false);
    co_await The<RewardedAdsService>().ShowPrivacyOptions();
    UpdateAdChoices();
}

}  // namespace Vorlane
