#include <cmath>

#include "engine/Time.h"
#include "engine/ui/UiState.h"

namespace Vorlane {
namespace {

constexpr float SpringTime = 0.1f;  // seconds for an elastic end to pull back
constexpr float Slowest = 1;        // units per second; slower movement stops

/// How far the content follows a drag beyond an elastic end: less and less, and never more than the view's size.
float Rubber(float beyond, float view) {
    return view > 0 ? (1 - 1 / (std::abs(beyond) * 0.55f / view + 1)) * view * (beyond < 0 ? -1.0f : 1.0f) : 0;
}

}  // namespace

Area ScrollView::ContentInView() const {
    const Vec2 size = content->Size() * Vec2(content->Object().LocalScale());
    const Mat4 step = StepToParent(*content, viewport->Size(), viewport->Where().pivot);
    const Vec2 corner = Vec2(step[3]) - size * content->Where().pivot;
    return {corner.x, corner.y, size.x, size.y};
}

Vec2 ScrollView::Overshoot() const {
    const Area view = viewport->Local();
    Area inside = ContentInView();
    // Content shorter than the view rests where its pivot puts it.
    const Vec2 spare = glm::max(view.Size() - inside.Size(), Vec2(0)), pivot = content->Where().pivot;
    inside = {inside.x - spare.x * pivot.x, inside.y - spare.y * pivot.y, inside.width + spare.x,
              inside.height + spare.y};
    auto back = [](float low, float high) { return low < -0.001f ? low : high > 0.001f ? high : 0; };
    return {horizontal ? back(view.x - inside.x, view.XMax() - inside.XMax()) : 0,
            vertical ? back(view.y - inside.y, view.YMax() - inside.YMax()) : 0};
}

void ScrollView::MoveTo(Vec2 position) {
    const Vec2 now = content->Where().position;
    content->SetPosition({horizontal ? position.x : now.x, vertical ? position.y : now.y});
}

Vec2 ScrollView::Position() const {
    if (!viewport || !content) return {0, 1};
    const Area view = viewport->Local(), inside = ContentInView();
    const Vec2 hidden = inside.Size() - view.Size();
    return {hidden.x > 0.001f ? (view.x - inside.x) / hidden.x : 0,
            hidden.y > 0.001f ? (view.y - inside.y) / hidden.y : 1};
}

void ScrollView::SetPosition(Vec2 share) {
    if (!viewport || !content) return;
    Layout::UpdateAll();  // the content may just have been filled
    const Area view = viewport->Local(), inside = ContentInView();
    const Vec2 hidden = glm::max(inside.Size() - view.Size(), Vec2(0));
    MoveTo(content->Where().position + Vec2(view.x, view.y) - hidden * share - Vec2(inside.x, inside.y));
    MoveTo(content->Where().position + Overshoot());
    velocity = Vec2(0);
}

void ScrollView::ShowRow(size_t row, size_t count) {
    SetPosition({0, count > 1 ? 1 - float(row) / float(count - 1) : 1});
}

void ScrollView::StopMovement() {
    velocity = Vec2(0);
}

void ScrollView::DragBegin(const Pointer& pointer) {
    const auto local = viewport && content ? viewport->ToLocal(pointer.position) : std::nullopt;
    if (!local) return;
    dragging = true;
    velocity = Vec2(0);
    grabbed = *local;
    contentAtGrab = lastPlace = content->Where().position;
}

void ScrollView::DragMove(const Pointer& pointer) {
    const auto local = dragging && viewport && content ? viewport->ToLocal(pointer.position) : std::nullopt;
    if (!local) return;
    MoveTo(contentAtGrab + *local - grabbed);
    const Vec2 back = Overshoot(), view = viewport->Size();
    const Vec2 left = elastic ? Vec2(Rubber(back.x, view.x), Rubber(back.y, view.y)) : Vec2(0);
    MoveTo(content->Where().position + back - left);
}

void ScrollView::DragEnd(const Pointer&) {
    dragging = false;
}

void ScrollView::WheelMove(const Pointer& pointer) {
    if (!viewport || !content) return;
    const Vec2 step = vertical ? Vec2(0, -pointer.wheel) : Vec2(-pointer.wheel, 0);
    MoveTo(content->Where().position + step * sensitivity);
    if (!elastic) MoveTo(content->Where().position + Overshoot());
}

void ScrollView::Glide(float seconds) {
    Vec2 place = content->Where().position;
    const Vec2 back = Overshoot();
    for (int axis : {0, 1}) {
        if (elastic && back[axis] != 0) {
            place[axis] = SmoothDamp(place[axis], place[axis] + back[axis], velocity[axis], SpringTime, seconds);
        } else {
            velocity[axis] *= inertia ? std::pow(deceleration, seconds) : 0;
            if (std::abs(velocity[axis]) < Slowest) velocity[axis] = 0;
            place[axis] += velocity[axis] * seconds;
        }
    }
    MoveTo(place);
    if (elastic) return;
    const Vec2 beyond = Overshoot();
    if (beyond == Vec2(0)) return;
    MoveTo(content->Where().position + beyond);
    velocity *= Vec2(beyond.x == 0, beyond.y == 0);
}

void ScrollView::OnLateFrame() {
    const float seconds = Time::RealDelta();
    if (!viewport || !content || seconds <= 0) return;
    if (dragging) {
        const Vec2 place = content->Where().position;
        velocity = Lerp(velocity, (place - lastPlace) / seconds, seconds * 10);
        lastPlace = place;
    } else if (velocity != Vec2(0) || Overshoot() != Vec2(0)) {
        Glide(seconds);
    }
    const Vec2 position = Position();
    if (position == lastPosition) return;
    lastPosition = position;
    Scrolled(position);
}

}  // namespace Vorlane
