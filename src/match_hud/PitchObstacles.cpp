/*
 * Scores how much of the pitch and the other controls a control would hide, and searches for a
 * place with a lower score. The constructor of PitchObstacles takes a snapshot in pixels,
 * CoveredBy() adds up weights against it, and MoveToClearPlace() tries positions with whatever
 * scoring function it is given. The snapshot doesn't follow later movements.
 */
#include "match_hud/PitchObstacles.h"

#include <algorithm>

#include "engine/Input.h"
#include "engine/Renderers.h"
#include "engine/World.h"
#include "match_scene/BallView.h"
#include "match_scene/PionView.h"

namespace Vorlane::Match::Runtime {

static Area PixelsOf(const Rect& rect) {
    const auto corners = rect.Corners();
    const Vec2 size = corners[2] - corners[0];
    return {corners[0].x, corners[0].y, size.x, size.y};
}

static bool Intersect(const Area& a, const Area& b) {
    // Strict comparisons: areas that merely share an edge don't intersect.
    return a.x < b.XMax() && b.x < a.XMax() && a.y < b.YMax() && b.y < a.YMax();
}

/// The buttons of a window that is fading out don't count.
static bool Counts(const Button& button) {
    const auto* canvas = button.Object().GetInParents<Canvas>();
    return button.CanInteract() && canvas && canvas->receivesTouches;
}

PitchObstacles::PitchObstacles(const SceneObject& control, int slot) {
    const Camera* camera = Camera::Main();
    const auto add = [&](const Component& thing, int weight) {
        // Without a main camera no piece or ball is recorded, and only controls count.
        if (camera) pieces.push_back({Vec2(camera->WorldToScreen(thing.Object().Position())), weight});
    };
    if (const auto* ball = Scenes::FindFirst<BallView>()) add(*ball, BallOrControl);
    for (const PionView* pion : Scenes::FindAll<PionView>()) add(*pion, pion->ownerSlot == slot ? OwnPiece : 1);
    for (const Button* button : Scenes::FindAll<Button>())
        if (Counts(*button) && !button->Object().IsWithin(control))
            if (const auto* rect = button->Get<Rect>()) controls.push_back(PixelsOf(*rect));
}

int PitchObstacles::CoveredBy(const Rect& control) const {
    const Area covered = PixelsOf(control);
    const float piece = 0.04f * Screen::Size().y;  // radius in pixels
    // Growing the box by a piece's radius lets a test of the centre stand in for one of the whole
    // piece. On a screen 1080 high the margin is about 43 pixels.
    const Area around{covered.x - piece, covered.y - piece, covered.Size().x + 2 * piece, covered.Size().y + 2 * piece};
    int sum = 0;
    for (const Piece& thing : pieces)
        if (around.Contains(thing.position)) sum += thing.weight;
    for (const Area& other : controls)
        if (Intersect(covered, other)) sum += BallOrControl;
    return sum;
}

void MoveToClearPlace(Rect& strip, float highest, const std::function<int()>& covered) {
    constexpr float Margin = 24;
    constexpr Vec2 Step{50, 20};
    const Vec2 start = strip.Where().position;
    const float width = strip.ParentRect()->Size().x, size = strip.Size().x;
    // Free space on either side of the strip.
    const float left = strip.Where().anchorMin.x * width + start.x - strip.Where().pivot.x * size - Margin;
    // A centred strip 300 wide in a parent of 1000 can move 326 to either side, keeping the margin
    // of 24.
    const float right = width - size - 2 * Margin - left;
    Vec2 best = start;
    int least = covered();
    const auto consider = [&](Vec2 place) {
        // The strip really moves for each trial, because covered() takes no position and has to
        // measure it where it stands.
        strip.SetPosition(place);
        // A tie keeps the earlier place, which is lower or closer to the start.
        if (const int sum = covered(); sum < least) least = sum, best = place;
    };
    // Rows are 20 apart and the last is cut to the limit: from 0 with a limit of 50 they are 0,
    // 20, 40 and 50.
    for (float y = start.y; least > 0; y = std::min(y + Step.y, highest)) {
        for (float aside = 0; least > 0 && aside <= std::max(left, right); aside += Step.x) {
            if (aside <= left) consider({start.x - aside, y});
            if (least > 0 && aside <= right) consider({start.x + aside, y});
        }
        if (y >= highest) break;
    }
    // The last place tried need not be the best one.
    strip.SetPosition(best);
}

}  // namespace Vorlane::Match::Runtime
