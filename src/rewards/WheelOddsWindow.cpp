/*
 * Lists each sector's prize and chance in two columns, with a line below that explains them. Build
 * keeps the page in rows and draws at once; after OnStarted, each change in the wheel service
 * draws everything again. Render needs rows, so Build has to come first. No prize is stored here:
 * SectorPrize::Of is asked again on each drawing.
 */
#include "rewards/WheelOddsWindow.h"

#include "base/Texts.h"
#include "player/LuckyWheelService.h"
#include "rewards/SectorPrize.h"
#include "ui/GameUi.h"

namespace Vorlane {

Window::Frame WheelOddsWindow::GetFrame() const {
    return {.title = Texts::Get("Gacha_Odds", "CHANCES DE TIRAGE"), .size = {1340, 860}, .veilCloses = true};
}

void WheelOddsWindow::OnStarted() {
    The<LuckyWheelService>().Changed.Add(this, &WheelOddsWindow::Render);
}

void WheelOddsWindow::Build(Rect& page) {
    rows = page;
    Render();
}

void WheelOddsWindow::Render() {
    GameUi::Clear(*rows);
    for (int i = 0; i < LuckyWheelService::Sectors; ++i) AddRow(i);
    // Sector 0 answers for the whole list, because SectorPrize::Of uses the service's prizes for
    // all sectors or for none.
    const std::string rule =
        SectorPrize::Of(0).chance
            ? Texts::Get("Wheel_WeightedOdds", "La taille des secteurs ne représente pas les chances de gain.")
            : Texts::Get("Gacha_RatesLoading", "Les chances seront disponibles après la synchronisation.");
    GameUi::Text(*rows, "Règle des chances",
                 {.text = rule,
                  .size = 36,
                  .place = Place{{0, 0}, {1, 0}, {0.5f, 0}, {0, 0}, {0, 92}},
                  .color = GameUi::Muted,
                  .wrap = true});
}

void WheelOddsWindow::AddRow(int segment) {
    // The step is 14 more than the height, which leaves the gap between rows.
    constexpr float high = 132, step = 146;
    // Even sectors go left and odd ones right, two to a row. Sector 5, for example, starts at 0.51
    // of the width and, as 5 / 2 is 2, lies 292 below the top.
    const float left = segment % 2 ? 0.51f : 0;
    Plate& row =
        GameUi::Hollow(*rows, "Chance du lot " + std::to_string(segment),
                       Place{{left, 1}, {left + 0.49f, 1}, {0.5f, 1}, {0, -step * float(segment / 2)}, {0, high}});
    const SectorPrize prize = SectorPrize::Of(segment);
    prize.ShowPicture(Ui::Group(row, "Illustration du lot", At(Anchor::Left, {88, 88}, {30, 0})));
    const bool grand = segment == LuckyWheelService::Sectors - 1;
    GameUi::Text(row, "Lot",
                 {.text = prize.name,
                  .size = 38,
                  .smallest = 30,
                  .place = Fill(130, 0, 146, 0),
                  .color = grand ? GameUi::Gold : Color::White,
                  .align = Align::Left});
    // The test is for presence, not for value: a chance of 0 shows as "0 %", and only an unknown
    // one as a dash.
    GameUi::Title(row, "Chance",
                  {.text = prize.chance ? std::to_string(*prize.chance) + " %" : "—",
                   .size = 50,
                   .place = At(Anchor::Right, {130, 70}, {-30, 0}),
                   .color = GameUi::Selection,
                   .align = Align::Right});
}

}  // namespace Vorlane
