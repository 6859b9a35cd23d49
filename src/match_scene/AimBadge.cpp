/*
 * Shows the power of the shot being aimed on a small plate near the piece. Show builds the plate
 * on first use, then places it, writes the text and picks the colour. The position follows from
 * the piece and the shot's line, both projected onto the canvas. The chosen spot, the last
 * position and the last words are kept between calls, so the badge stays calm while the player
 * aims.
 */
#include "match_scene/AimBadge.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "base/Texts.h"
#include "engine/Time.h"
#include "ui/GameUi.h"

namespace Vorlane::Match::Runtime {

static constexpr Vec2 Size{330, 84};

void AimBadge::Build() {
    Plate& panel = GameUi::Panel(
        MatchUi::Hud(), "Puissance du tir", At(Anchor::Centre, Size),
        {.top = MatchUi::Panel, .bottom = MatchUi::Hollow, .radius = 30, .depth = 5, .gloss = 0, .shadow = 0.25f});
    // The badge lies over the pitch, so neither plate nor text may take the touches meant for what
    // is below.
    panel.SetCatchesTouches(false);
    box = panel.GetRect();
    text = GameUi::Title(panel, "Valeur", {.size = 52, .place = Fill(12, 4, 12, 0)});
    text->SetCatchesTouches(false);
    // The new label is still empty, so Write must not take it for one that already shows the last
    // words.
    written = {};
}

void AimBadge::Hide() {
    // Makes the next Show start at the first spot and appear there without gliding.
    visible = false;
    if (box) box->Object().SetActive(false);
}

void AimBadge::Release() {
    if (box) box->Object().Destroy();
}

void AimBadge::Show(const Shot& shot, Vec3 piece, std::span<const Vec3> way, const Camera& camera) {
    if (!box) Build();
    box->Object().SetActive(true);
    // Comes before the flag is set, because Place and FindSpot read it to learn whether the badge
    // was already showing.
    Place(piece, way, camera);
    visible = true;
    Write(shot);
    text->SetColor(shot.cancelling ? MatchUi::Muted : shot.pass ? MatchUi::Primary : MatchUi::Gold);
}

// ---- Position

/// It glides to another spot rather than jumps.
void AimBadge::Place(Vec3 piece, std::span<const Vec3> way, const Camera& camera) {
    constexpr float GlideRate = 18;  // a second
    const Rect& canvas = *box->ParentRect();
    const auto onCanvas = [&](Vec3 at) { return canvas.ToLocal(Vec2(camera.WorldToScreen(at))); };
    const auto centre = onCanvas(piece);
    // A piece that can't be projected leaves the badge where it was.
    if (!centre) return;
    seenWay = {*centre, *centre};  // a line, so that the piece counts even without a way
    for (const Vec3 corner : way)
        if (const auto seen = onCanvas(corner)) seenWay.push_back(*seen);
    const Area area = canvas.Local();
    const Vec2 wanted = FindSpot(*centre, area) - area.Centre();
    // The same glide at any frame rate: at 60 frames a second each covers about 26 % of the rest,
    // two of them 45 %, as does a single one at 30.
    place = visible ? Lerp(place, wanted, 1 - std::exp(-GlideRate * Time::RealDelta())) : wanted;
    box->SetPosition(place);
}

/// Above the piece, or beside it where it would otherwise cover the piece or the shot's line; always fully on the
/// screen. Keeps its spot as long as possible.
Vec2 AimBadge::FindSpot(Vec2 piece, const Area& canvas) {
    constexpr Vec2 Spots[]{{0, 100},  {-215, 100},  {215, 100},  {-330, 100},  {330, 100},
                           {0, -100}, {-215, -100}, {215, -100}, {-330, -100}, {330, -100}};
    constexpr Vec2 Margin = Size / 2.0f + 8.0f;
    constexpr float Scoreboard = 150;  // height at the top, with the clocks
    const Vec2 low = Vec2(canvas.x, canvas.y) + Margin;
    // On a very small canvas the upper limit could fall below the lower one, which the clamp
    // doesn't allow.
    const Vec2 high = glm::max(low, Vec2(canvas.XMax(), canvas.YMax() - Scoreboard) - Margin);
    const auto placeOf = [&](Vec2 offset) { return glm::clamp(piece + offset, low, high); };
    if (!visible) spot = 0;
    // Spots are tested after clamping. With the upper limit at y = 340 and a piece at 300, the
    // badge above is pushed down onto the piece, so a spot beside it is tried. If none is free,
    // the current one stays.
    if (HidesWay(placeOf(Spots[spot]))) {
        const auto* free = std::ranges::find_if(Spots, [&](Vec2 offset) { return !HidesWay(placeOf(offset)); });
        if (free != std::end(Spots)) spot = size_t(free - Spots);
    }
    return placeOf(Spots[spot]);
}

// Narrows the part of the line, from 0 at its start to 1 at its end, that lies inside the box on
// both axes. For x from 0 to 10, a level line from -10 to 30 is inside from 0.25 to 0.5.
static bool Crosses(const Area& box, Vec2 from, Vec2 to) {
    const Vec2 low{box.x, box.y}, high{box.XMax(), box.YMax()}, way = to - from;
    float enters = 0, leaves = 1;
    for (int axis : {0, 1}) {
        // Avoids dividing by zero, and lets a line without length work as a test for a single
        // point.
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
    // 201 by 78 with the room added, so the offsets of 100 up and 215 sideways just clear the
    // piece.
    const Vec2 half = Size / 2.0f + 36.0f;  // as much room as a piece needs
    const Area around{badge.x - half.x, badge.y - half.y, 2 * half.x, 2 * half.y};
    for (size_t i = 1; i < seenWay.size(); ++i)
        if (Crosses(around, seenWay[i - 1], seenWay[i])) return true;
    return false;
}

// ---- Text

/// A shot just above half power is no pass any more, so it never reads 50 %.
static int PercentOf(float power) {
    const int percent = RoundHalfEven(double(Clamp01(power)) * 100);
    return percent == 50 && power > 0.5f ? 51 : percent;
}

void AimBadge::Write(const Shot& shot) {
    // While cancelling, the percentage is fixed at -1, so changes in power don't rewrite the text.
    const Words words{shot.cancelling ? -1 : PercentOf(shot.power), shot.pass};
    if (words == written) return;
    written = words;
    if (shot.cancelling) return text->SetText(Texts::Get("Aim_Cancel", "ANNULER"));
    const std::string kind = shot.pass ? Texts::Get("Aim_Pass", "PASSE") : Texts::Get("Aim_Shot", "TIR");
    text->SetText(kind + Format(" · {0} %", {words.percent}));
}

}  // namespace Vorlane::Match::Runtime
