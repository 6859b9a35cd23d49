/*
 * Measures nothing itself: twice a second it takes the latency from the OnlineDriver's network
 * statistics and shows it as bars and a number. OnFrame builds the badge once the match menu
 * exists, and Show then only changes text, colours and width.
 */
#include "online/LatencyBadge.h"

#include "engine/Time.h"
#include "engine/World.h"
#include "match_hud/MatchMenu.h"
#include "online/OnlineDriver.h"
#include "ui/GameUi.h"

namespace Vorlane {
namespace {

struct Grade {
    int bars;
    Color color;
};

// Upper limits are exclusive: 99 ms gives 4 bars, 100 gives 3, 200 gives 2 and 350 gives 1.
Grade GradeOf(int milliseconds) {
    if (milliseconds < 100) return {4, Color::White};
    if (milliseconds < 200) return {3, Color::Hex(0xFFD84A)};
    if (milliseconds < 350) return {2, Color::Hex(0xFF962E)};
    return {1, Color::Hex(0xF2453D)};
}

}  // namespace

void LatencyBadge::OnFrame() {
    constexpr float Interval = 0.5f;
    if (Time::RealNow() < nextUpdate) return;
    // Set before the search for the menu, so a missing menu is also looked for only twice a
    // second.
    nextUpdate = Time::RealNow() + Interval;
    if (!strip) {
        auto* menu = Scenes::FindFirst<Match::Runtime::MatchMenu>();
        if (!menu || !menu->MenuButton()) return;
        Build(*menu->MenuButton());
    }
    const NetworkStats& network = Get<OnlineDriver>()->Network();
    // -1 stands for a closed connection and hides the badge; 0 is a real value and is shown.
    const int latency = network.Closed() ? -1 : network.Latency(Time::RealNow());
    strip->Object().SetActive(latency >= 0);
    if (latency >= 0) Show(latency);
}

void LatencyBadge::Build(Rect& menuButton) {
    // Not beside the button: the opponent's emotes appear there.
    const Place below{{1, 0}, {1, 0}, {1, 1}, {0, -14}, {224, 70}};
    strip = GameUi::Hollow(menuButton, "Latence réseau", below).GetRect();
    for (int i = 0; i < 4; ++i) {
        // Heights run 13, 22, 31 and 40, from the shortest bar on the left.
        const float high = 13 + 9.0f * float(i);
        bars[size_t(i)] =
            Ui::Box(*strip, "Barre " + std::to_string(i),
                    {.place = At(Anchor::BottomLeft, {12, high}, {20 + 16.0f * float(i), 15}), .radius = 4});
    }
    text =
        GameUi::Text(*strip, "Texte", {.size = 34, .smallest = 28, .place = Fill(88, 4, 22, 4), .align = Align::Right});
}

void LatencyBadge::Show(int milliseconds) {
    constexpr int MostShown = 9999, Wide = 1000;
    const Grade grade = GradeOf(milliseconds);
    // 9999 is written as it is, 10000 and more as "9999+ ms".
    text->SetText((milliseconds > MostShown ? std::to_string(MostShown) + "+" : std::to_string(milliseconds)) + " ms");
    text->SetColor(grade.color);
    // Unlit bars keep the grade's colour at 30 percent: 250 ms lights two and fades two.
    for (int i = 0; i < 4; ++i) bars[size_t(i)]->SetColor(i < grade.bars ? grade.color : grade.color.WithAlpha(0.3f));

    // Four digits need more room; 224 is the width from Build.
    strip->SetWidth(milliseconds >= Wide ? 276 : 224);
}

}  // namespace Vorlane
