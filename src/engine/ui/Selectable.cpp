/*
 * Turns pointer events into tints and into the actions of buttons, toggles and sliders. Events set
 * `pressed` and `hovered`; OnFrame() derives the wanted tint from them and fades the target
 * towards it. Toggle and Slider change their value in Set(), which updates the display before it
 * calls Changed, so listeners find both up to date.
 */
#include <algorithm>

#include "engine/Time.h"
#include "engine/ui/UiState.h"

namespace Vorlane {
namespace {

constexpr Color HighlightedTint{0.96f, 0.96f, 0.96f}, PressedTint{0.78f, 0.78f, 0.78f};
constexpr float FadeSeconds = 0.1f;

}  // namespace

void Selectable::OnEnabled() {
    UiTreeChanged();
    ShowTint(WantedTint(), true);
}

void Selectable::OnDisabled() {
    // Cleared so that the control doesn't look pressed or hovered when it is enabled again.
    pressed = hovered = false;
    UiTreeChanged();
    ShowTint(Color::White, true);
}

bool Selectable::CanInteract() const {
    if (!interactable) return false;
    // Starts at the object itself, so its own group counts too. A disabled group blocks nothing.
    for (const SceneObject* above = &Object(); above; above = above->Parent())
        if (const auto* group = above->Get<CanvasGroup>(); group && group->Enabled() && !group->Interactable())
            return false;
    return true;
}

void Selectable::SetInteractable(bool on) {
    interactable = on;
    if (!on) pressed = false;
    // A target that wasn't seen changes at once, so no fade is left to run when it appears.
    if (ActiveAndEnabled() && target && !UiWorld::State::WasSeen(*target)) ShowTint(WantedTint(), true);
}

void Selectable::PointerDown(const Pointer&) {
    pressed = CanInteract();
}
void Selectable::PointerUp(const Pointer&) {
    pressed = false;
}
void Selectable::PointerEnter(const Pointer&) {
    hovered = true;
}
void Selectable::PointerExit(const Pointer&) {
    pressed = hovered = false;
}

Color Selectable::WantedTint() const {
    if (transition == Transition::None) return Color::White;
    // Reads the groups' state from the last Update(): walking up the tree for every button in every frame would be
    // slow.
    if (!interactable || !UiWorld::State::GroupsAllow(Object())) return disabledTint;
    // Pressed wins over hovered, and the highlight needs a mouse.
    return pressed ? PressedTint : hovered && Input::HasMouse() ? HighlightedTint : Color::White;
}

void Selectable::OnFrame() {
    // Compares with the goal of the fade, not with the colour shown, or a running fade would start
    // again in each frame.
    if (const Color wanted = WantedTint(); wanted != tintTo)
        ShowTint(wanted, target && !UiWorld::State::WasSeen(*target));
    if (fading >= 1) return;
    fading = std::min(1.0f, fading + Time::RealDelta() / FadeSeconds);
    if (target) target->SetTint(Lerp(tintFrom, tintTo, fading));
}

void Selectable::ShowTint(Color to, bool atOnce) {
    // Starts from the colour shown at this moment, so a fade that is interrupted halfway doesn't
    // jump.
    tintFrom = Lerp(tintFrom, tintTo, fading);
    tintTo = to;
    fading = atOnce ? 1 : 0;
    if (atOnce && target) target->SetTint(tintTo);
}

void Button::Click() {
    if (!ActiveAndEnabled() || !CanInteract()) return;
    AlwaysClicked();
    Clicked();
}
void Button::PointerClick(const Pointer&) {
    Click();
}

void Toggle::OnStarted() {
    ShowMark();
}

void Toggle::ShowMark() {
    if (mark) mark->SetEnabled(on);
}

void Toggle::Set(bool to, bool notify) {
    if (on == to) return;
    on = to;
    ShowMark();
    // `on` is already set here, and the siblings are set to false, which skips this block, so the
    // calls don't go round in circles. The siblings report their change before this toggle does.
    // Group 0 means no group.
    if (on && group > 0 && Object().Parent())
        for (SceneObject* sibling : Object().Parent()->Children())
            if (auto* other = sibling->Get<Toggle>(); other && other != this && other->group == group)
                other->Set(false, notify);
    if (notify) Changed(on);
}

void Toggle::PointerClick(const Pointer&) {
    // A click can't switch off the chosen toggle of a group, but Set(false) can.
    if (CanInteract() && !(on && group > 0)) Set(!on);
}

void Slider::OnStarted() {
    Show();
}

void Slider::Set(float to, bool notify) {
    // std::clamp requires that minimum is not above maximum.
    to = std::clamp(to, minimum, maximum);
    const bool changed = value != to;
    value = to;
    Show();
    if (changed && notify) Changed(value);
}

void Slider::Show() {
    // With a range of 0 to 10, value 4 gives 0.4: the fill spans 0 to 0.4 of its parent and the
    // handle's anchors both go to 0.4. Their vertical anchors stay.
    const float share = InverseLerp(minimum, maximum, value);
    if (fill) fill->SetAnchors({0, fill->Where().anchorMin.y}, {share, fill->Where().anchorMax.y});
    if (handle) handle->SetAnchors({share, handle->Where().anchorMin.y}, {share, handle->Where().anchorMax.y});
}

void Slider::Follow(const Pointer& pointer) {
    if (!CanInteract()) return;
    const Rect* moving = handle ? handle.Get() : fill.Get();
    // The anchors set by Show() are shares of this parent, so the pointer has to be measured in it
    // too.
    const Rect* track = moving ? moving->ParentRect() : RectOf(Object());
    const auto local = track ? track->ToLocal(pointer.position) : std::nullopt;
    const Area area = track ? track->Local() : Area{};
    // On a track 200 wide with its pivot in the middle, x = -50 lies 50 from the left edge, which
    // is a share of 0.25.
    if (local && area.width > 0) Set(minimum + (maximum - minimum) * Clamp01((local->x - area.x) / area.width));
}

void Slider::PointerDown(const Pointer& pointer) {
    Selectable::PointerDown(pointer);
    // Follows at once, so pressing the track moves the value without a drag.
    Follow(pointer);
}
void Slider::DragMove(const Pointer& pointer) {
    Follow(pointer);
}

}  // namespace Vorlane
