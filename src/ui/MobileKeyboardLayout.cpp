/*
 * Checks late in each frame whether a visible field has the focus and the soft keyboard is open.
 * If so, Follow finds the field's form, wraps it in a scroll view, fits that view above the
 * keyboard and scrolls the field into sight. In all other cases Restore puts the form back where
 * it was. The references to the form and its scroll view are set by Wrap and cleared by Restore,
 * so they tell whether a form is wrapped.
 */
#include "ui/MobileKeyboardLayout.h"

#include <algorithm>

#include "engine/Input.h"
#include "engine/World.h"
#include "ui/MobileScreen.h"

namespace Vorlane {
namespace {

bool IsForm(const SceneObject& object) {
    return object.name == "Carte" || object.name == "Card" || object.name == "Fenêtre" || object.name == "Window";
}

// One faded group above the field is enough to hide it, so the whole chain of parents is checked.
bool Visible(const SceneObject* object) {
    for (; object; object = object->Parent())
        if (const auto* group = object->Get<CanvasGroup>(); group && group->Alpha() < 0.01f) return false;
    return true;
}

}  // namespace

void MobileKeyboardLayout::Install() {
    if (Scenes::FindFirst<MobileKeyboardLayout>()) return;
    SceneObject& object = Scenes::NewObject("Formulaires et clavier mobile");
    object.KeepAcrossScenes();
    object.Add<MobileKeyboardLayout>();
}

void MobileKeyboardLayout::OnLateFrame() {
    InputField* field = InputField::Current();
    if (!field || !Visible(&field->Object())) return Restore();
    const float height = Input::SoftKeyboardHeight();
    // Restore runs in each frame without a keyboard; with nothing wrapped it only clears empty
    // references.
    if (height <= 1) return Restore();
    Follow(*field, height);
}

void MobileKeyboardLayout::Follow(InputField& field, float keyboardHeight) {
    Rect* wanted = FindForm(field);
    if (!wanted) return Restore();
    if (wanted != form) {
        Restore();
        Wrap(*wanted);
    }
    // Only a new field or a changed view asks for alignment, so that the player can scroll by hand
    // in between.
    if (focused != &field) align = true;
    focused = field;
    LayoutVisibleArea(keyboardHeight);
    if (align) AlignField();
    align = false;
}

Rect* MobileKeyboardLayout::FindForm(const InputField& field) const {
    // Moving between fields of the wrapped form keeps it wrapped.
    if (form && field.Object().IsWithin(form->Object())) return form;
    // The last resort, when no named form or layout group lies between the field and its canvas.
    Rect* outermost = field.Get<Rect>()->ParentRect();
    for (SceneObject* above = field.Object().Parent(); above && !above->Get<Canvas>(); above = above->Parent()) {
        Rect* rect = above->Get<Rect>();
        if (!rect) continue;
        if (IsForm(*above)) return rect;
        if (above->Get<LinearGroup>()) outermost = rect;
    }
    return outermost;
}

/// Moves the form into a scroll view whose content is as large as the form's old parent, so that its anchors stay
/// valid.
void MobileKeyboardLayout::Wrap(Rect& target) {
    Rect* parent = target.ParentRect();
    if (!parent) return;
    form = target;
    scroll = Ui::Scroll(*parent, "Clavier · zone visible");
    scroll->AddSibling<IgnoredByLayout>();
    scroll->inertia = false;
    scroll->sensitivity = 35;
    viewport = scroll->viewport;
    // Takes the form's place among its siblings. Restore reads the index back from here.
    viewport->Object().SetSiblingIndex(target.Object().SiblingIndex());
    content = scroll->content;
    content->Object().name = "Formulaire défilant";
    content->Set(At(Anchor::Centre, parent->Size()));
    target.Object().SetParent(&content->Object(), Keep::Local);
}

/// The scroll view fills the space between the keyboard and the parent's upper edge.
void MobileKeyboardLayout::LayoutVisibleArea(float keyboardHeight) {
    // Null when Wrap found no parent for the form.
    if (!viewport) return;
    const Rect& parent = *viewport->ParentRect();
    const Area safe = MobileScreen::SafeArea();
    const float margin = std::max(0.014f * Screen::Size().y, 10.0f);
    // On a screen 1000 pixels high the margin is 14, so a 500-pixel keyboard puts the bottom at
    // 514. It stays at least 80 pixels below the safe area's top, however high the keyboard is.
    const float bottom = std::min(margin + std::max(safe.y, keyboardHeight), safe.YMax() - 80);
    const auto low = parent.ToLocal({safe.x, bottom});
    auto high = parent.ToLocal({safe.XMax(), safe.YMax() - margin});
    if (!low || !high) return;
    high->y = std::min(high->y, parent.Local().YMax());
    const Vec2 size = *high - *low, change = size - viewport->Size();
    // A growing keyboard may cover the field again. Changes below about 0.3 units are ignored.
    if (glm::dot(change, change) > 0.1f) align = true;
    viewport->Set(At(Anchor::Centre, size, (*low + *high) * 0.5f - parent.Local().Centre()));
    content->SetSize(parent.Size());
}

/// Scrolls the field's centre to 30 % below the upper edge, as far as the form reaches.
void MobileKeyboardLayout::AlignField() {
    if (!focused || !viewport) return;
    const auto corners = focused->Get<Rect>()->Corners();
    const auto middle = viewport->ToLocal((corners[0] + corners[2]) * 0.5f);
    if (!middle) return;
    const Area view = viewport->Local();
    // The content is centred, so it can move by half of what doesn't fit, up or down.
    const float most = std::max(0.0f, content->Size().y - view.height) / 2;
    // In a view from -200 to 200 the target height is 200 - 120 = 80. A field at -150 needs a move
    // of 230; content 720 high allows only 160.
    const float wanted = content->Where().position.y + view.YMax() - 0.3f * view.height - middle->y;
    content->SetPosition({content->Where().position.x, std::clamp(wanted, -most, most)});
    scroll->StopMovement();
}

void MobileKeyboardLayout::Restore() {
    // The form must leave first, since it is inside the viewport that is destroyed next.
    if (form && viewport) {
        form->Object().SetParent(viewport->Object().Parent(), Keep::Local);
        form->Object().SetSiblingIndex(viewport->Object().SiblingIndex());
    }
    if (viewport) viewport->Object().Destroy();
    focused = nullptr;
    form = viewport = content = nullptr;
    scroll = nullptr;
}

}  // namespace Vorlane
