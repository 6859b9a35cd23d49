#include "world_map/AventureWorldView.h"

#include <algorithm>
#include <cmath>

#include "engine/Time.h"
#include "ui/MatchUi.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane {
namespace {

constexpr float TransitionSeconds = 0.7f, Closest = 0.42f, Farthest = 1.2f;

}  // namespace

void AventureWorldView::Build() {
    Ui::Box(*this, "Mer", {.place = Fill(-200), .color = Atlas::Sea, .catchesTouches = true});
    ground = Ui::Group(*this, "Monde", At(Anchor::Centre, Atlas::Size));
    Ui::Box(*ground, "Iles", {.sprite = MatchUi::Art("Adventure/world")});
}

void AventureWorldView::Pin(Rect& rect, Vec2 place, float reach, float below) {
    pinned.push_back({rect, place, reach, below});
    placed = false;
}

void AventureWorldView::ShowContinent(Atlas::Continent to) {
    continent = to;
    Focus(nullptr);
    ResetView();
}

void AventureWorldView::Focus(const Atlas::Region* on, float hidden) {
    region = on;
    wantedCovered = hidden;
}

void AventureWorldView::Hold() {
    if (!region) return;
    const Atlas::View base = Overview();
    // A panel had moved the view's centre to the left: use the centre of the whole screen.
    pan = view.centre + Vec2(covered / 2 / UnitsPerPixel(), 0) - base.centre;
    zoom = std::clamp(view.half / base.half, Closest, Farthest);
    view.centre = base.centre + pan;
    covered = 0;
    Focus(nullptr);
}

void AventureWorldView::Pan(Vec2 pixels) {
    if (region) return;
    const float drawn = Object().GetInParents<Canvas>()->Root().Scale() * UnitsPerPixel();
    const Vec2 base = Overview().centre, before = base + pan;
    const Vec2 after(std::clamp(before.x - pixels.x / drawn, 250.0f, Atlas::Size.x - 250),
                     std::clamp(before.y + pixels.y / drawn, 250.0f, Atlas::Size.y - 250));
    pan = after - base;
    view.centre += after - before;  // no easing while dragging
    Apply();
}

void AventureWorldView::Zoom(float factor) {
    if (!region && factor > 0) zoom = std::clamp(zoom * factor, Closest, Farthest);
}

float AventureWorldView::Shape() const {
    const Vec2 room = Get<Rect>()->Size();
    return room.x / std::max(room.y, 1.0f);
}

float AventureWorldView::Height() const {
    const float whole = Atlas::World(Shape()).half;
    return Clamp01((view.half / whole - 0.6f) / 0.4f);
}

Atlas::View AventureWorldView::Target() const {
    if (region) return Atlas::RegionView(*region);
    const Atlas::View base = Overview();
    return {base.centre + pan, base.half * zoom};
}

float AventureWorldView::UnitsPerPixel() const {
    return Get<Rect>()->Size().y / (2 * std::max(view.half, 1.0f));
}

void AventureWorldView::OnLateFrame() {
    const Atlas::View target = Target();
    const bool still = placed && Length(target.centre - view.centre) < 0.2f &&
                       std::abs(target.half - view.half) < 0.2f && std::abs(wantedCovered - covered) < 0.2f &&
                       Get<Rect>()->Size() == builtFor;
    if (still) return;
    const bool jump = !placed || UiExperiencePreferences::ReducedMotion();
    const float step = jump ? 1 : Clamp01(1 - std::exp(-5 * Time::RealDelta() / TransitionSeconds));
    view.centre = glm::mix(view.centre, target.centre, step);
    view.half = glm::mix(view.half, target.half, step);
    covered = glm::mix(covered, wantedCovered, step);
    placed = true;
    builtFor = Get<Rect>()->Size();
    Apply();
}

void AventureWorldView::Apply() {
    const float scale = UnitsPerPixel();
    const auto onScreen = [&](Vec2 place) {
        return Vec2(place.x - view.centre.x, view.centre.y - place.y) * scale - Vec2(covered / 2, 0);
    };
    ground->Object().SetLocalScale({scale, scale, 1});
    ground->SetPosition(onScreen(Atlas::Size / 2.0f));
    for (const Pinned& pin : pinned) {
        if (!pin.rect) continue;
        constexpr float Fingertip = 144;
        const float high = pin.reach * scale;
        pin.rect->Set(Place{Vec2(0.5f),
                            Vec2(0.5f),
                            {0.5f, 0},
                            onScreen(pin.place) - Vec2(0, pin.below),
                            {std::max(0.8f * high, Fingertip), std::max(high + pin.below, Fingertip)}});
    }
}

}  // namespace Vorlane
