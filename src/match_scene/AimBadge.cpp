// The power of an aimed shot, beside the piece.

#include <algorithm>

#include "base/Format.h"
#include "match/Passes.h"
#include "match_hud/MatchUi.h"
#include "match_scene/AimVisual.h"
#include "match_scene/MatchTexts.h"

namespace Vorlane::Match::Runtime {

void AimVisual::BuildBadge() {
    Image& box = Ui::Box(MatchUi::Hud(), "Puissance du tir",
                         {.place = At(Anchor::Centre, {290, 96}), .color = MatchUi::Panel, .radius = 16});
    powerBadge = box.GetRect();
    powerText = Ui::Label(box, "Valeur", {.size = 25, .place = Fill(6), .bold = true, .tags = true});
    powerText->SetCatchesTouches(false);
    powerFill = Ui::Box(box, "Jauge", {.color = MatchUi::Primary});
    powerFill->GetRect().Set({.anchorMin = {0, 0}, .anchorMax = {1, 0}, .pivot = {0, 0}});
    powerFill->GetRect().SetOffsets({8, 3}, {-8, 8});
    Image& passLimit = Ui::Box(box, "Seuil passe tir", {.color = MatchUi::Muted});
    passLimit.GetRect().SetAnchors({0.5f, 0}, {0.5f, 0});
    passLimit.GetRect().SetOffsets({-1, 2}, {1, 10});
}

/// Above the piece, and always whole on the screen.
void AimVisual::PlaceBadge(Vec3 origin, const Camera& camera) {
    constexpr float Above = 100, MarginX = 153, MarginY = 56;
    const Rect& canvas = *powerBadge->ParentRect();
    const auto at = canvas.ToLocal(Vec2(camera.WorldToScreen(origin)));
    if (!at) return;
    const Area area = canvas.Local();
    const Vec2 inside{std::clamp(at->x, area.x + MarginX, std::max(area.x + MarginX, area.XMax() - MarginX)),
                      std::clamp(at->y + Above, area.y + MarginY, std::max(area.y + MarginY, area.YMax() - MarginY))};
    powerBadge->SetPosition(inside - area.Centre());
}

/// A shot just above half power is no pass any more, so it never reads 50 %.
static int PercentOf(float power) {
    const int percent = RoundHalfEven(double(Clamp01(power)) * 100);
    return percent == 50 && power > 0.5f ? 51 : percent;
}

void AimVisual::ShowPower(Vec3 origin, const Camera* camera, float power, bool cancelling, bool precise,
                          bool shotPower) {
    if (!camera) return;
    if (!powerBadge) BuildBadge();
    powerBadge->Object().SetActive(true);
    PlaceBadge(origin, *camera);
    const bool pass = PassReception::AllowsReception(power, shotPower);
    Write({cancelling ? -1 : PercentOf(power), precise, pass, shownSpread});
    const Color color = cancelling ? MatchUi::Muted : pass ? MatchUi::Primary : MatchUi::Gold;
    powerText->SetColor(color);
    powerFill->SetColor(color);
    powerFill->Object().SetLocalScale({cancelling ? 0 : Clamp01(power), 1, 1});
}

void AimVisual::Write(const BadgeText& text) {
    const bool same = text.percent == written.percent && text.precise == written.precise && text.pass == written.pass &&
                      Approximately(text.spread, written.spread);
    if (same) return;
    written = text;
    if (text.percent < 0) return powerText->SetText(MatchTexts::Get("Aim_Cancel", "ANNULER"));
    std::string line = text.pass ? MatchTexts::Get("Aim_Pass", "PASSE") : MatchTexts::Get("Aim_Shot", "TIR");
    line += Format(" · {0} %\n<size=21>", {text.percent});
    if (text.precise) line += MatchTexts::Get("Aim_PreciseReception", "RÉCEPTION · ");
    line += MatchTexts::Get("Aim_ControlMargin", "MARGE ±{0}°", {FormatNumber(text.spread, "0.0")}) + "</size>";
    powerText->SetText(line);
}

}  // namespace Vorlane::Match::Runtime
