#include "match_scene/AimBadge.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "base/Texts.h"
#include "engine/Time.h"
#include "ui/MatchUi.h"

namespace Vorlane::Match::Runtime {

static constexpr Vec2 Size{290, 96};

void AimBadge::Build() {
    Image& panel = Ui::Box(MatchUi::Hud(), "Puissance du tir",
                           {.place = At(Anchor::Centre, Size), .color = MatchUi::Panel, .radius = 16});
    box = panel.GetRect();
    text = Ui::Label(panel, "Valeur", {.size = 32, .place = Fill(6), .bold = true, .tags = true});
    text->SetCatchesTouches(false);
    gauge = Ui::Box(panel, "Jauge", {.color = MatchUi::Primary});
    gauge->GetRect().Set({.anchorMin = {0, 0}, .anchorMax = {1, 0}, .pivot = {0, 0}});
    gauge->GetRect().SetOffsets({8, 3}, {-8, 8});
    Image& passLimit = Ui::Box(panel, "Seuil passe tir", {.color = MatchUi::Muted});
    passLimit.GetRect().SetAnchors({0.5f, 0}, {0.5f, 0});
    passLimit.GetRect().SetOffsets({-1, 2}, {1, 10});
    written = {};
}

void AimBadge::Hide() {
    visible = false;
    if (box) box->Object().SetActive(false);
}

void AimBadge::Release() {
    if (box) box->Object().Destroy();
}

void AimBadge::Show(const Shot& shot, Vec3 piece, std::span<const Vec3> way, const Camera& camera) {
    if (!box) Build();
    box->Object().SetActive(true);
    Place(piece, way, camera);
    visible = true;
    Write(shot);
    const Color color = shot.cancelling ? MatchUi::Muted : shot.pass ? MatchUi::Primary : MatchUi::Gold;
    text->SetColor(color);
    gauge->SetColor(color);
    gauge->Object().SetLocalScale({shot.cancelling ? 0 : Clamp01(shot.power), 1, 1});
}

// ---- Where it stands

/// It glides to another spot rather than jumps.
void AimBadge::Place(Vec3 piece, std::span<const Vec3> way, const Camera& camera) {
    constexpr float Haste = 18;
    const Rect& canvas = *box->ParentRect();
    const auto onCanvas = [&](Vec3 at) { return canvas.ToLocal(Vec2(camera.WorldToScreen(at))); };
    const auto centre = onCanvas(piece);
    if (!centre) return;
    seenWay = {*centre, *centre};
    for (const Vec3 corner : way)
        if (const auto seen = onCanvas(corner)) seenWay.push_back(*seen);
    const Area area = canvas.Local();
    const Vec2 wanted = FindSpot(*centre, area) - area.Centre();
    place = visible ? Lerp(place, wanted, 1 - std::exp(-Haste * Time::RealDelta())) : wanted;
    box->SetPosition(place);
}

/// Above the piece, or aside when it would hide the piece or the way; always whole on the screen. It stays where it is
/// as long as it can.
Vec2 AimBadge::FindSpot(Vec2 piece, const Area& canvas) {
    constexpr Vec2 Spots[]{{0, 100},  {-190, 100},  {190, 100},  {-300, 100},  {300, 100},
                           {0, -100}, {-190, -100}, {190, -100}, {-300, -100}, {300, -100}};
    constexpr Vec2 Margin{153, 56};
    constexpr float Scoreboard = 150;  // with the clocks, at the top
    const Vec2 low = Vec2(canvas.x, canvas.y) + Margin;
    const Vec2 high = glm::max(low, Vec2(canvas.XMax(), canvas.YMax() - Scoreboard) - Margin);
    const auto placeOf = [&](Vec2 offset) { return glm::clamp(piece + offset, low, high); };
    if (!visible) spot = 0;
    if (HidesWay(placeOf(Spots[spot]))) {
        const auto* free = std::ranges::find_if(Spots, [&](Vec2 offset) { return !HidesWay(placeOf(offset)); });
        if (free != std::end(Spots)) spot = size_t(free - Spots);
    }
    return placeOf(Spots[spot]);
}

static bool Crosses(const Area& box, Vec2 from, Vec2 to) {
    const Vec2 low{box.x, box.y}, high{box.XMax(), box.YMax()}, way = to - from;
    float enters = 0, leaves = 1;
    for (int axis : {0, 1}) {
        if (way[axis] == 0) {
            if (from[axis] < low[axis] || from[axis] > high[axis]) return false;
            continue;
        }
        const float a = (low[axis] - from[axis]) / way[axis], b = (high[axis] - from[axis]) / way[axis];
        enters = std::max(enters, std::min(a, b));
        leaves = std::min(leaves, std::max(a, b));
    }
    return enters <= leaves;
}

bool AimBadge::HidesWay(Vec2 badge) const {
    const Vec2 half = Size / 2.0f + 36.0f;  // as much room as a piece needs
    const Area around{badge.x - half.x, badge.y - half.y, 2 * half.x, 2 * half.y};
    for (size_t i = 1; i < seenWay.size(); ++i)
        if (Crosses(around, seenWay[i - 1], seenWay[i])) return true;
    return false;
}

// ---- What it says

/// A shot just above half power is no pass any more, so it never reads 50 %.
static int PercentOf(float power) {
    const int percent = RoundHalfEven(double(Clamp01(power)) * 100);
    return percent == 50 && power > 0.5f ? 51 : percent;
}

void AimBadge::Write(const Shot& shot) {
    const Words words{shot.cancelling ? -1 : PercentOf(shot.power), shot.precise, shot.pass, shot.spread};
    if (words == written) return;
    written = words;
    if (shot.cancelling) return text->SetText(Texts::Get("Aim_Cancel", "ANNULER"));
    std::string line = shot.pass ? Texts::Get("Aim_Pass", "PASSE") : Texts::Get("Aim_Shot", "TIR");
    line += Format(" · {0} %\n<size=21>", {words.percent});
    if (shot.precise) line += Texts::Get("Aim_PreciseReception", "RÉCEPTION · ");
    line += Texts::Get("Aim_ControlMargin", "MARGE ±{0}°", {FormatNumber(shot.spread, "0.0")}) + "</size>";
    text->SetText(line);
}

}  // namespace Vorlane::Match::Runtime
