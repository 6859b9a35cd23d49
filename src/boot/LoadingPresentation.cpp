/*
 * Builds the loading screen once in OnCreated, then only reacts. Its owner pushes the progress,
 * the step text and the retry state in, and hears of a tap on the button through Retried. OnFrame
 * moves the dots, the emblem and the tips without help from the owner. It runs on real time, and
 * startedAt serves both the animation and the tip timer, so a change to it affects both.
 */
#include "boot/LoadingPresentation.h"

#include <cmath>

#include "base/Random.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "engine/Input.h"
#include "engine/Time.h"
#include "ui/GameUi.h"
#include "ui/LocText.h"
#include "ui/SafeAreaFitter.h"
#include "ui/StadiumGround.h"

namespace Vorlane {
namespace {

constexpr float TipSeconds = 7;
// The position of a tip decides its text key, as SetTip builds it from the index. A tip inserted
// in the middle would shift the keys of those after it.
constexpr std::array<const char*, 5> Tips{"Un tir dosé peut ouvrir une meilleure occasion qu’un tir puissant.",
                                          "Observe les positions adverses avant d’activer un pouvoir ciblé.",
                                          "Garde un défenseur entre le ballon et ton but.",
                                          "Les rebonds permettent de contourner un défenseur.",
                                          "Adapte ta formation au style de ton équipe."};

}  // namespace

LoadingPresentation& LoadingPresentation::Install() {
    return Ui::Root("Chargement Zezadod", 10).AddSibling<LoadingPresentation>();
}

void LoadingPresentation::OnCreated() {
    StadiumGround::Add(*this, 0.2f);
    page = Ui::Group(*this, "Zone sûre");
    page->AddSibling<SafeAreaFitter>();
    BuildTitles();
    BuildProgress();
    startedAt = Time::RealNow();
    tipIndex = Random(Random::SystemSeed()).Range(0, int(Tips.size()));
    // Needs the label from BuildProgress and the index drawn above, so it comes last.
    SetTip();
}

void LoadingPresentation::BuildTitles() {
    emblem =
        Ui::Box(*page, "Emblème",
                {.place = Around({0.5f, 0.76f}, {330, 330}), .sprite = MatchUi::Art("game_mark"), .keepAspect = true});
    GameUi::Title(
        *page, "VORLANE",
        {.text = "VORLANE", .size = 124, .place = Around({0.5f, 0.525f}, {1400, 140}), .color = GameUi::Gold});
    GameUi::Title(*page, "FOOTBALL", {.text = "FOOTBALL", .size = 70, .place = Around({0.5f, 0.425f}, {1400, 90})});
}

void LoadingPresentation::BuildProgress() {
    Plate& track = GameUi::Hollow(*page, "Progression", Around({0.5f, 0.335f}, {1000, 30}));
    // The fill hangs on the track's left edge, 4 units in and 8 units lower in height than the
    // track. It starts with no width; SetProgress changes nothing but the width.
    progress = Ui::Box(track, "Étapes terminées",
                       {.place = {{0, 0}, {0, 1}, {0, 0.5f}, {4, 0}, {0, -8}}, .color = GameUi::Gold, .radius = 11})
                   .GetRect();
    feedback =
        GameUi::Text(*page, "Étape", {.size = 38, .place = Around({0.5f, 0.288f}, {1500, 56}), .color = GameUi::Ivory});
    // The offsets are -34, 0 and 34, which centres the row. With more dots, `i - 1` would no
    // longer do that.
    for (int i = 0; i < int(dots.size()); ++i)
        dots[size_t(i)] = Ui::Box(*page, "Attente",
                                  {.place = Around({0.5f, 0.21f}, {14, 14}, {float(i - 1) * 34, 0}),
                                   .color = GameUi::Gold,
                                   .sprite = Ui::Disc()});
    tip = GameUi::Text(
        *page, "Conseil",
        {.size = 38, .place = Share(0.14f, 0.06f, 0.86f, 0.165f), .color = GameUi::Ivory, .wrap = true, .bold = false});
    // Overlaps the area of the tip, so the two must not be visible together. ShowRetry sees to
    // that.
    retry = GameUi::Button(*page, "Nouvel essai",
                           {.text = ToUpper(Texts::Get("LOADING_RETRY_BUTTON", "Réessayer")),
                            .size = 52,
                            .tone = Tone::Gold,
                            .place = Around({0.5f, 0.13f}, {560, 136})});
    // Only passes the tap on. The button stays until the owner calls ShowRetry(false).
    retry->Clicked.Add(this, [this] { Retried(); });
    GameUi::Text(*page, "Version",
                 {.text = Texts::Get("Game_Version", "Version {0}", {Device::Version()}),
                  .size = 32,
                  .place = At(Anchor::BottomRight, {460, 44}, {-36, 14}),
                  .color = GameUi::Muted,
                  .align = Align::Right,
                  .bold = false});
    ShowRetry(false);
}

void LoadingPresentation::SetProgress(float share) {
    const float trackWidth = progress->ParentRect()->Size().x - 8;
    // On a track 1000 wide, a share of 0.5 gives 496. A share of 0.02 would give about 20 and is
    // raised to 22, twice the corner radius, so that the round ends fit. Smaller shares show no
    // bar, and shares above 1 stop at the full width.
    progress->SetWidth(share < 0.02f ? 0 : std::max(22.0f, trackWidth * Clamp01(share)));
}

void LoadingPresentation::ShowRetry(bool on) {
    retry->Object().SetActive(on);
    tip->Object().SetActive(!on);
    for (auto& dot : dots) dot->Object().SetActive(!on);
}

/// The server's save may change the language while the tip is shown.
void LoadingPresentation::SetTip() {
    // Keys count from 1 and the array from 0: index 0 is LOADING_TIP_1.
    LocText::Bind(*tip, "LOADING_TIP_" + std::to_string(tipIndex + 1), Tips[size_t(tipIndex)]);
}

void LoadingPresentation::OnFrame() {
    const float t = float(Time::RealNow() - startedAt);
    // Alpha swings between 0.25 and 1. Each dot lags 0.8 radians behind the one before it, so the
    // light travels from left to right.
    for (int i = 0; i < int(dots.size()); ++i)
        dots[size_t(i)]->SetAlpha(0.25f + 0.75f * (0.5f + 0.5f * std::sin(5 * t - 0.8f * float(i))));
    const float scale = 1 + 0.008f * std::sin(1.8f * t);
    emblem->Object().SetLocalScale(Vec3(scale));
    if (t < TipSeconds) return;
    startedAt = Time::RealNow();
    // Wraps around: after index 4 comes 0.
    tipIndex = (tipIndex + 1) % int(Tips.size());
    SetTip();
}

}  // namespace Vorlane
