#include "social/DataChoicesWindow.h"

#include "base/Texts.h"
#include "engine/World.h"
#include "telemetry/GameAnalytics.h"
#include "telemetry/RewardedAdsService.h"
#include "ui/GameUi.h"

namespace Vorlane {

Window::Frame DataChoicesWindow::Framed() const {
    return {.title = Texts::Get("Privacy_Settings", "CONFIDENTIALITÉ"), .size = {1500, 740}};
}

void DataChoicesWindow::Build(Rect& page) {
    Ui::Box(
        page, "Bouclier",
        {.place = At(Anchor::TopLeft, {352, 402}, {10, -14}), .sprite = GameUi::Art("privacy"), .keepAspect = true});
    statistics = Ui::Group(page, "Statistiques", Fill(398, 200, 30, 30));
    videos = GameUi::Button(
        page, "Choix publicitaires",
        {.text = Texts::Get("Privacy_AdChoices", "CHOIX PUBLICITAIRES"), .size = 66, .place = FromBottom(0, 150, 12)});
    videos->Clicked.Add(this, &DataChoicesWindow::ChooseVideos);
    The<RewardedAdsService>().Changed.Add(this, &DataChoicesWindow::ShowVideos);
    ShowStatistics();
    ShowVideos();
}

/// What is true now, and below it the switch.
void DataChoicesWindow::ShowStatistics() {
    GameUi::Clear(*statistics);
    const bool sent = GameAnalytics::Allowed();
    GameUi::Text(*statistics, "Description",
                 {.text = sent ? Texts::Get("Privacy_AnalyticsAutomatic",
                                            "Les statistiques de jeu sont collectées automatiquement pour améliorer "
                                            "Vorlane.")
                               : Texts::Get("Privacy_AnalyticsOff", "Aucune statistique ne quitte ce téléphone."),
                  .size = 48,
                  .place = Fill(0, 136, 0, 0),
                  .align = Align::Left,
                  .wrap = true});
    Plate& strip = GameUi::Hollow(*statistics, "Statistiques automatiques", At(Anchor::BottomLeft, {680, 104}, {0, 8}));
    if (sent) GameUi::Tick(strip, {60, 0}, {0, 0.5f});
    GameUi::Text(strip, "Texte",
                 {.text = Texts::Get("Privacy_AnalyticsAutomaticLabel", "COLLECTE AUTOMATIQUE"),
                  .size = 42,
                  .place = Fill(sent ? 112 : 50, 4, 36, 4),
                  .color = sent ? GameUi::Gold : GameUi::Muted,
                  .align = sent ? Align::Left : Align::Centre});
    GameUi::MakeButton(strip).Clicked.Add(this, [this, sent] {
        The<GameAnalytics>().Allow(!sent);
        ShowStatistics();
    });
}

void DataChoicesWindow::ShowVideos() {
    const auto& ads = The<RewardedAdsService>();
    const bool possible = ads.PrivacyOptionsRequired() && !ads.Busy();
    videos->SetInteractable(possible);
    videos->Get<Plate>()->SetLook(GameUi::Look(possible ? Tone::Teal : Tone::Dark));
}

Task<> DataChoicesWindow::ChooseVideos() {
    videos->SetInteractable(false);
    co_await The<RewardedAdsService>().ShowPrivacyOptions();
    ShowVideos();
}

}  // namespace Vorlane
