/*
 * Moves a content rectangle along one axis of its viewport by drag, wheel or glide, without
 * leaving gaps at the ends. Movements go through MoveTo(), which places the content, measures it
 * with Overshoot() and corrects it. During a drag OnLateFrame() measures the velocity; after
 * DragEnd() it uses that velocity to glide until friction or an end stops it.
 */
#include <cmath>

#include "engine/Time.h"
#include "engine/ui/UiState.h"

namespace Vorlane {
namespace {

constexpr float Slowest = 50;           // units per second; slower movement isn't visible, and stops
constexpr float Deceleration = 0.135f;  // the share of the velocity that is left after a second

}  // namespace

// In the viewport's local units. Takes in the content's own scale, but not its rotation.
Area ScrollView::ContentInView() const {
    const Vec2 size = content->Size() * Vec2(content->Object().LocalScale());
    const Mat4 step = StepToParent(*content, viewport->Size(), viewport->Where().pivot);
    const Vec2 corner = Vec2(step[3]) - size * content->Where().pivot;
    return {corner.x, corner.y, size.x, size.y};
}

// Returns the correction to add to the position, or 0. In a view from -100 to 100, content 500
// high that starts at -450 ends at 50: low is 350, high is 350 - 300 = 50, and moving up by 50
// closes the gap.
float ScrollView::Overshoot() const {
    const int axis = vertical ? 1 : 0;
    const Area view = viewport->Local(), inside = ContentInView();
    const float hidden = inside.Size()[axis] - view.Size()[axis];
    float low = vertical ? view.y - inside.y : view.x - inside.x;  // below 0: a gap before the content
    if (hidden < 0) low -= hidden * content->Where().pivot[axis];  // short content rests where its pivot puts it
    const float high = low - std::max(hidden, 0.0f);               // above 0: a gap behind it
    return low < -0.001f ? low : high > 0.001f ? high : 0;
}

bool ScrollView::MoveTo(Vec2 position) {
    const int axis = vertical ? 1 : 0;
    Vec2 place = content->Where().position;
    place[axis] = position[axis];
    content->SetPosition(place);
    // Overshoot() measures the content where it stands, so the wanted position has to be written
    // first.
    const float back = Overshoot();
    place[axis] += back;
    content->SetPosition(place);
    return back == 0;
}

void ScrollView::SetPosition(Vec2 share) {
    if (!viewport || !content) return;
    Layout::UpdateAll();  // the content may just have been filled
    const Area view = viewport->Local(), inside = ContentInView();
    const Vec2 hidden = glm::max(inside.Size() - view.Size(), Vec2(0));
    // Share 0 shows the lower or left end, share 1 the upper or right one. MoveTo() uses only the
    // scrolling axis.
    MoveTo(content->Where().position + Vec2(view.x, view.y) - hidden * share - Vec2(inside.x, inside.y));
    velocity = Vec2(0);
}

void ScrollView::ShowRow(size_t row, size_t count) {
    // Row 0 is at the top, which is share 1. Of five rows, row 1 gives 0.75.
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
    // Counts from the grab, not from the last move, so corrections at an end don't add up and the
    // content meets the finger again on the way back.
    if (local) MoveTo(contentAtGrab + *local - grabbed);
}

void ScrollView::DragEnd(const Pointer&) {
    // Has to come before `dragging` is cleared, or it would glide instead of measuring.
    if (dragging) OnLateFrame();  // measures this frame too: a slow one may hold the whole flick
    dragging = false;
}

void ScrollView::WheelMove(const Pointer& pointer) {
    if (viewport && content) MoveTo(content->Where().position - Vec2(pointer.wheel * sensitivity));
}

void ScrollView::OnLateFrame() {
    const float seconds = Time::RealDelta();
    if (!viewport || !content || seconds <= 0) return;
    const Vec2 place = content->Where().position;
    if (dragging) {
        // Smooths the velocity: a frame of 1/60 s counts for a sixth, one of 0.1 s or longer
        // replaces the old value.
        velocity = Lerp(velocity, (place - lastPlace) / seconds, std::min(1.0f, seconds * 10));
        lastPlace = place;
        return;
    }
    // The power makes the slowdown independent of the frame rate: half a second leaves about 0.37,
    // in however many frames.
    velocity *= inertia ? std::pow(Deceleration, seconds) : 0;
    if (Length(velocity) < Slowest) velocity = Vec2(0);
    if (!MoveTo(place + velocity * seconds)) velocity = Vec2(0);
    if (velocity != Vec2(0))
        if (UiWorld::State* ui = CurrentUi()) ui->glidingLists.push_back(Id());
}

}  // namespace Vorlane
