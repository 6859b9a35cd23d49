// Sends touches to the interface objects that listen for them.

#include <algorithm>

#include "engine/WorldState.h"
#include "engine/ui/UiState.h"

namespace Vorlane {
namespace {

constexpr float DragThreshold = 10;    // pixels at density 1; shorter movements still count as a tap
constexpr float Fingertip = 56;        // pixels at density 1: 9 mm
constexpr float StopsDragging = 0.3f;  // seconds without movement after which another finger may drag the same object

/// How far beside a small control a finger may land.
Vec2 FingerReach(Area box) {
    return glm::max(Vec2(0), Vec2(Fingertip * Screen::Density()) - box.Size()) / 2.0f;
}

template <class F>
void ForListeners(SceneObject* object, unsigned kind, F call) {
    Ref<SceneObject> target(object);  // a listener may destroy it, or change its components
    for (size_t i = 0; target && i < target->Components().size(); ++i) {
        Component* component = target->Components()[i];
        auto* listener = dynamic_cast<PointerListener*>(component);
        if (listener && component->ActiveAndEnabled() && (listener->ListensTo() & kind)) call(*listener);
    }
}

void Send(SceneObject* object, unsigned kind, void (PointerListener::*event)(const Pointer&), const Pointer& pointer) {
    ForListeners(object, kind, [&](PointerListener& listener) { (listener.*event)(pointer); });
}

/// Whether a touch hit a control. Listeners that cover more than half of the screen don't count.
bool IsControl(SceneObject* hit) {
    const SceneObject* control = ListenerAbove(hit, PointerListener::Press | PointerListener::Click);
    const Rect* rect = control ? control->Get<Rect>() : nullptr;
    if (!rect) return false;
    const auto corners = rect->Corners();
    const Vec2 size = glm::abs(corners[2] - corners[0]), screen = Screen::Size();
    return size.x * size.y <= screen.x * screen.y / 2;
}

/// A tap outside of the focused input field removes the focus, unless it hits another field. Not called for drags,
/// which may scroll the form.
void LeaveInputField(const Finger& finger, const SceneObject* tapped) {
    InputField* field = InputField::Current();
    const bool writesOn = tapped && tapped->GetInParents<InputField>();
    if (field && field == finger.field.Get() && !writesOn) field->Unfocus();
}

}  // namespace

Area WithFingerReach(Area box) {
    const Vec2 reach = FingerReach(box);
    return {box.x - reach.x, box.y - reach.y, box.width + 2 * reach.x, box.height + 2 * reach.y};
}

SceneObject* ListenerAbove(SceneObject* object, unsigned kind) {
    for (; object; object = object->Parent()) {
        bool listens = false;
        ForListeners(object, kind, [&](PointerListener&) { listens = true; });
        if (listens) return object;
    }
    return nullptr;
}

bool UiWorld::State::Catches(const UiItem& item, Vec2 pixel) const {
    if (!item.touchable || !item.graphic->CatchesTouches()) return false;
    auto inside = [&](const Rect& rect) -> std::optional<Vec2> {
        const auto local = ToLocal(rect.cached.toPixels, pixel);
        const Vec2 size = rect.cached.size, corner = -size * rect.place.pivot;
        if (local && Area{corner.x, corner.y, size.x, size.y}.Contains(*local)) return local;
        return std::nullopt;
    };
    const auto local = inside(*item.rect);
    if (!local) return false;
    for (int clip = item.clip; clip >= 0; clip = clips[size_t(clip)].outer)
        if (!inside(*clips[size_t(clip)].rect)) return false;
    return item.graphic->Hit(*local);
}

/// In pixels.
Area UiWorld::State::BoxOf(const Rect& rect) {
    const Rect::Cached& cached = rect.cached;
    const Vec2 corner = -cached.size * rect.place.pivot;
    return BoxAround(cached.toPixels, {corner.x, corner.y, cached.size.x, cached.size.y});
}

/// Distance in pixels between a touch and a small control that it narrowly missed. 1e9 if it doesn't count as a near
/// miss.
float UiWorld::State::MissedBy(const UiItem& item, Vec2 pixel) const {
    constexpr float never = 1e9f;
    const bool open = item.touchable && item.graphic->CatchesTouches();
    const auto* control = open ? item.object->Get<Selectable>() : nullptr;
    if (!control || !control->CanInteract()) return never;
    const Area box = BoxOf(*item.rect);
    const Vec2 reach = FingerReach(box);
    const Vec2 away = glm::max(Vec2(0), glm::abs(pixel - box.Centre()) - box.Size() / 2.0f);
    const bool hidden = item.clip >= 0 && !clips[size_t(item.clip)].bounds.Contains(pixel);
    return hidden || away.x > reach.x || away.y > reach.y ? never : Length(away);
}

/// The graphic that a touch hits. A small control that was narrowly missed counts as hit, the nearest first, unless
/// something covers it or another control was hit directly.
SceneObject* UiWorld::State::Topmost(Vec2 pixel) {
    SceneObject *hit = nullptr, *missed = nullptr;
    float nearest = 1e8f;
    ForEachFromTop([&](const UiItem& item) {
        if (Catches(item, pixel)) {
            hit = item.object;
            return false;
        }
        const float by = MissedBy(item, pixel);
        if (by < nearest) nearest = by, missed = item.object;
        return true;
    });
    return missed && !(hit && IsControl(hit)) ? missed : hit;
}

/// Whether another graphic covers the object at this pixel.
bool UiWorld::State::Covered(const SceneObject& object, Vec2 pixel) {
    bool covered = false;
    ForEachFromTop([&](const UiItem& item) {
        if (item.object->IsWithin(object)) return false;
        covered = Catches(item, pixel);
        return !covered;
    });
    return covered;
}

/// What the finger is over now. Buttons shrink while pressed, so the touched object counts with its original size.
SceneObject* UiWorld::State::ObjectUnder(const Finger& finger) {
    const Vec2 pixel = finger.pointer.position;
    const bool stays = finger.touched && finger.touched->Active() && finger.touchedArea.Contains(pixel);
    return stays && !Covered(*finger.touched, pixel) ? finger.touched.Get() : Topmost(pixel);
}

Finger& UiWorld::State::FingerOf(const Touch& touch) {
    if (touch.mouse) return mouse;
    for (Finger& finger : fingers)
        if (finger.pointer.id == touch.id) return finger;
    Finger& finger = fingers.emplace_back();
    finger.pointer.id = touch.id;
    return finger;
}

void UiWorld::State::HandleTouch(const Touch& touch) {
    // A copy, because listeners may cause further calls, which may grow the list.
    Finger finger = FingerOf(touch);
    finger.pointer.id = touch.id;
    finger.pointer.delta = touch.phase == TouchPhase::Began ? Vec2(0) : touch.position - finger.pointer.position;
    finger.pointer.position = touch.position;
    finger.at = touch.at;
    switch (touch.phase) {
        case TouchPhase::Began: Begin(finger); break;
        case TouchPhase::Moved:
        case TouchPhase::Still:
            if (finger.down && finger.pointer.delta != Vec2(0)) Move(finger);
            break;
        case TouchPhase::Ended:
            if (finger.down && finger.pointer.delta != Vec2(0)) Move(finger);
            [[fallthrough]];
        case TouchPhase::Cancelled:
            if (finger.down) End(finger, touch.IsTap());
            break;
    }
    if (touch.phase == TouchPhase::Began) RecordLanding(touch.position, finger.at);
    FingerOf(touch) = finger;
}

void UiWorld::State::Begin(Finger& finger) {
    Pointer& pointer = finger.pointer;
    pointer.pressedAt = pointer.position;
    pointer.dragging = false;
    finger.down = true;
    finger.movedAt = finger.at;
    finger.restsAt = pointer.position;
    finger.field = InputField::Current();
    SceneObject* top = Topmost(pointer.position);
    finger.touched = top;
    finger.touchedArea = top ? WithFingerReach(BoxOf(*RectOf(*top))) : Area{};
    finger.pressed = ListenerAbove(top, PointerListener::Press);
    finger.clicked = ListenerAbove(top, PointerListener::Click);
    finger.dragged = ListenerAbove(top, PointerListener::Drag);
    const bool otherDrags = IsDragged(finger.dragged, finger.at);
    auto* list = finger.dragged && !otherDrags ? finger.dragged->Get<ScrollView>() : nullptr;
    finger.mayPress = !otherDrags && WasMeant(top, pointer.position, finger.at);
    if (!finger.mayPress) {
        if (finger.dragged == finger.pressed) finger.dragged = nullptr;  // a slider; lists may still scroll
        finger.pressed = finger.clicked = nullptr;
    }
    if (list) list->StopMovement();
    Hover(finger, top);
    Send(finger.pressed, PointerListener::Press, &PointerListener::PointerDown, pointer);
}

/// Only one finger at a time drags an object. A second finger takes over when the first is lifted or rests: then it may
/// be a thumb that holds the phone.
bool UiWorld::State::IsDragged(const SceneObject* object, double at) const {
    const auto drags = [&](const Finger& f) {
        return f.down && f.pointer.dragging && f.dragged.Get() == object && at - f.movedAt < StopsDragging;
    };
    return object && (drags(mouse) || std::ranges::any_of(fingers, drags));
}

/// Ends the drags of fingers that rest on the object.
void UiWorld::State::TakeOver(SceneObject& dragged) {
    const auto release = [&](Finger& resting) {
        if (!resting.pointer.dragging || resting.dragged.Get() != &dragged) return;
        resting.pointer.dragging = false;
        const Pointer pointer = resting.pointer;  // a copy: listeners may cause calls that grow the list
        Send(resting.dragged, PointerListener::Drag, &PointerListener::DragEnd, pointer);
    };
    release(mouse);
    for (size_t i = 0; i < fingers.size(); ++i) release(fingers[i]);
}

void UiWorld::State::Move(Finger& finger) {
    Pointer& pointer = finger.pointer;
    if (Length(pointer.position - finger.restsAt) > DragThreshold / 2 * Screen::Density()) {
        finger.restsAt = pointer.position;
        finger.movedAt = finger.at;
    }
    if (!pointer.dragging && IsDragged(finger.dragged, finger.at)) {
        pointer.pressedAt = pointer.position;
        finger.clicked = nullptr;
    }
    const Vec2 way = pointer.position - pointer.pressedAt;
    const float threshold = DragThreshold * Screen::Density();
    if (finger.dragged && !pointer.dragging && Length(way) >= threshold) {
        TakeOver(*finger.dragged);
        pointer.dragging = true;
        finger.mayPress = false;
        finger.clicked = nullptr;
        if (finger.pressed != finger.dragged) {
            Send(finger.pressed, PointerListener::Press, &PointerListener::PointerUp, pointer);
            finger.pressed = nullptr;
        }
        Pointer begun = pointer;  // begins at the threshold, so that a fast drag loses no distance
        begun.position = pointer.pressedAt + way * (threshold / Length(way));
        Send(finger.dragged, PointerListener::Drag, &PointerListener::DragBegin, begun);
    }
    if (pointer.dragging) Send(finger.dragged, PointerListener::Drag, &PointerListener::DragMove, pointer);
    if (finger.hovered || finger.pressed) Hover(finger, ObjectUnder(finger));
}

void UiWorld::State::End(Finger& finger, bool taps) {
    Pointer& pointer = finger.pointer;
    finger.down = false;
    Send(finger.pressed, PointerListener::Press, &PointerListener::PointerUp, pointer);
    SceneObject* top = ObjectUnder(finger);
    if (taps && finger.mayPress) LeaveInputField(finger, top);
    if (taps && finger.clicked && ListenerAbove(top, PointerListener::Click) == finger.clicked) {
        RecordTap(*finger.clicked, finger.at);
        Send(finger.clicked, PointerListener::Click, &PointerListener::PointerClick, pointer);
    }
    if (pointer.dragging) Send(finger.dragged, PointerListener::Drag, &PointerListener::DragEnd, pointer);
    pointer.dragging = false;
    finger.pressed = finger.clicked = finger.dragged = nullptr;
    if (!finger.hovers) Hover(finger, nullptr);
}

void UiWorld::State::Hover(Finger& finger, SceneObject* over) {
    SceneObject* now = ListenerAbove(over, PointerListener::Hover);
    if (finger.hovered.Get() == now) return;
    const Ref<SceneObject> before = std::exchange(finger.hovered, now);
    Send(before, PointerListener::Hover, &PointerListener::PointerExit, finger.pointer);
    Send(finger.hovered, PointerListener::Hover, &PointerListener::PointerEnter, finger.pointer);
}

void UiWorld::State::HandleMouse() {
    if (!Input::HasMouse()) return;
    const Vec2 position = Input::MousePosition();
    if (!mouse.down && position != mouse.pointer.position) {
        mouse.pointer.delta = position - mouse.pointer.position;
        mouse.pointer.position = position;
        Hover(mouse, Topmost(position));
    }
    mouse.pointer.wheel = Input::Wheel();
    if (mouse.pointer.wheel != 0)
        Send(ListenerAbove(Topmost(position), PointerListener::Wheel), PointerListener::Wheel,
             &PointerListener::WheelMove, mouse.pointer);
}

void UiWorld::HandleInput() {
    const Touch*& handled = World::Current().Internals().input.handled;
    for (size_t i = 0; i < Input::Touches().size(); ++i) {
        handled = &Input::Touches()[i];
        state->HandleTouch(*handled);
    }
    handled = nullptr;
    std::erase_if(state->fingers, [](const Finger& finger) { return !finger.down; });
    state->HandleMouse();
    state->glidingLists.clear();
}

// --- queries ---

std::vector<Ref<Graphic>> UiHits::At(Vec2 pixel) {
    std::vector<Ref<Graphic>> hits;
    if (UiWorld::State* ui = CurrentUi())
        ui->ForEachFromTop([&](const UiItem& item) {
            if (ui->Catches(item, pixel)) hits.emplace_back(item.graphic);
            return true;
        });
    return hits;
}

bool UiHits::Any(Vec2 pixel) {
    UiWorld::State* ui = CurrentUi();
    return ui && ui->Topmost(pixel);
}

}  // namespace Vorlane
