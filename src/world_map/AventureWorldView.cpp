/*
 * Acts as the camera over the map. `view` holds the centre and half height shown, in map units;
 * OnLateFrame eases it towards Target(), and Apply places the ground and the markers from it. The
 * target is the focused region or else the overview, changed by `pan` and `zoom`. Zoom and Focus
 * only change the target, while Pan moves the view as well. Map places count y downwards and the
 * screen upwards, hence the opposite signs.
 */
#include "world_map/AventureWorldView.h"

#include <algorithm>
#include <cmath>

#include "engine/Time.h"
#include "ui/MatchUi.h"
#include "ui/MotionAndSound.h"

namespace Vorlane {
namespace {

// The limits multiply the overview's half height, so a smaller number is closer.
constexpr float TransitionSeconds = 0.7f, Closest = 0.42f, Farthest = 1.2f;

}  // namespace

void AventureWorldView::Build() {
    Ui::Box(*this, "Mer", {.place = Fill(-200), .color = WorldMap::Sea, .catchesTouches = true});
    ground = Ui::Group(*this, "Monde", At(Anchor::Centre, WorldMap::Size));
    Ui::Box(*ground, "Iles", {.sprite = MatchUi::Art("Adventure/world")});
}

void AventureWorldView::AttachMarker(Rect& rect, Vec2 place, float landmarkHeight, float labelHeight) {
    markers.push_back({rect, place, landmarkHeight, labelHeight});
    // Makes the next late frame apply the view even if it has arrived; otherwise the new marker
    // would stay unplaced. A movement under way jumps to its end.
    viewSet = false;
}

void AventureWorldView::ShowContinent(WorldMap::Continent to) {
    continent = to;
    Focus(nullptr);
    ResetView();
}

void AventureWorldView::Focus(const WorldMap::Region* on, float hidden) {
    region = on;
    targetCovered = hidden;
}

// Turns the view of a region into an equal pan and zoom of the overview, so leaving the region
// doesn't move the map, unless the zoom hits a limit.
void AventureWorldView::KeepView() {
    if (IsOverview()) return;
    const WorldMap::View base = Overview();
    // A panel had moved the view's centre to the left: use the centre of the whole screen.
    pan = view.centre + Vec2(covered / 2 / UnitsPerPixel(), 0) - base.centre;
    zoom = std::clamp(view.halfHeight / base.halfHeight, Closest, Farthest);
    view.centre = base.centre + pan;
    covered = 0;
    Focus(nullptr);
}

void AventureWorldView::Pan(Vec2 pixels) {
    if (!IsOverview()) return;
    // Screen pixels for one map unit: at 2, a drag of 300 pixels moves the map by 150 units.
    const float drawn = Object().GetInParents<Canvas>()->Root().Scale() * UnitsPerPixel();
    const Vec2 base = Overview().centre, before = base + pan;
    const Vec2 after(std::clamp(before.x - pixels.x / drawn, 250.0f, WorldMap::Size.x - 250),
                     std::clamp(before.y + pixels.y / drawn, 250.0f, WorldMap::Size.y - 250));
    pan = after - base;
    // Uses the limited distance, so the view stops together with `pan` at 250 units from the map's
    // edge.
    view.centre += after - before;  // no easing while dragging
    Apply();
}

void AventureWorldView::Zoom(float factor) {
    if (IsOverview() && factor > 0) zoom = std::clamp(zoom * factor, Closest, Farthest);
}

float AventureWorldView::Shape() const {
    const Vec2 room = Get<Rect>()->Size();
    return room.x / std::max(room.y, 1.0f);
}

float AventureWorldView::ZoomedOut() const {
    const float whole = WorldMap::WholeView(Shape()).halfHeight;
    // 1 at the whole map's half height or beyond, 0 at 60% of it or closer; 80% gives 0.5.
    return Clamp01((view.halfHeight / whole - 0.6f) / 0.4f);
}

WorldMap::View AventureWorldView::Target() const {
    if (region) return WorldMap::RegionView(*region);
    const WorldMap::View base = Overview();
    return {base.centre + pan, base.halfHeight * zoom};
}

float AventureWorldView::UnitsPerPixel() const {
    // The result is pixels per map unit: a height of 1000 and a half height of 250 give 2.
    return Get<Rect>()->Size().y / (2 * std::max(view.halfHeight, 1.0f));
}

void AventureWorldView::OnLateFrame() {
    const WorldMap::View target = Target();
    const bool arrived = viewSet && Length(target.centre - view.centre) < 0.2f &&
                         std::abs(target.halfHeight - view.halfHeight) < 0.2f &&
                         std::abs(targetCovered - covered) < 0.2f && Get<Rect>()->Size() == builtFor;
    if (arrived) return;
    const bool jump = !viewSet || ReducedMotion();
    // Depends on elapsed time, not on the frame rate: about 11% of the rest in 1/60 second, and
    // under 1% is left after 0.7 seconds.
    const float step = jump ? 1 : Clamp01(1 - std::exp(-5 * Time::RealDelta() / TransitionSeconds));
    view.centre = glm::mix(view.centre, target.centre, step);
    view.halfHeight = glm::mix(view.halfHeight, target.halfHeight, step);
    covered = glm::mix(covered, targetCovered, step);
    viewSet = true;
    builtFor = Get<Rect>()->Size();
    Apply();
}

void AventureWorldView::Apply() {
    const float scale = UnitsPerPixel();
    const auto onScreen = [&](Vec2 place) {
        return Vec2(place.x - view.centre.x, view.centre.y - place.y) * scale - Vec2(covered / 2, 0);
    };
    ground->Object().SetLocalScale({scale, scale, 1});
    ground->SetPosition(onScreen(WorldMap::Size / 2.0f));
    for (const Marker& marker : markers) {
        if (!marker.rect) continue;
        constexpr float Fingertip = 144;
        const float high = marker.landmarkHeight * scale;
        // The rectangle starts `labelHeight` below the place, so the label lies under it and the
        // landmark above. Zoomed far out, it stays at least 144 wide and high, enough to tap.
        marker.rect->Set(Place{Vec2(0.5f),
                               Vec2(0.5f),
                               {0.5f, 0},
                               onScreen(marker.place) - Vec2(0, marker.labelHeight),
                               {std::max(0.8f * high, Fingertip), std::max(high + marker.labelHeight, Fingertip)}});
    }
}

}  // namespace Vorlane
