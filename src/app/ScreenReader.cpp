/*
 * Reduces every interface rectangle to the part a player can see, then answers questions about
 * texts and touch targets from that. VisibleObjects builds the list in canvas order; Texts reads
 * it from the lowest canvas up, and Find searches it from the top down. FindTouchPoint then tries
 * pixels of a found target against the touch hits. Tree is independent of this: it walks the
 * object hierarchy and also lists what is faded out or clipped. Nothing is kept between calls, so
 * each answer describes the present moment.
 */
#include "app/ScreenReader.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/Input.h"
#include "engine/World.h"
#include "engine/WorldState.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"

namespace Vorlane::ScreenReader {

namespace {

// The upright box around the four corners, because a rotated rectangle has no upright edges of its
// own. The limits start inverted, so the first corner replaces both.
Area Around(const Rect& rect) {
    Vec2 low(1e9f), high(-1e9f);
    for (Vec2 corner : rect.Corners()) low = glm::min(low, corner), high = glm::max(high, corner);
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

template <class Mask>
bool Clips(const SceneObject& object) {
    const auto* mask = object.Get<Mask>();
    return mask && mask->ActiveAndEnabled();
}

/// The visible part of a rectangle on the screen; none when it is faded out, clipped away or on a hidden canvas.
std::optional<Area> Visible(const Rect& rect) {
    const Vec2 screen = Screen::Size();
    Area area = Overlap(Around(rect), {0, 0, screen.x, screen.y});
    // Alphas multiply along the way up: two nested groups at 0.5 leave 0.25.
    float alpha = 1;
    bool clipped = true;  // a canvas with its own order ignores the masks above it
    const Canvas* root = nullptr;
    // Starts at the object itself, so its own group, mask and canvas count too.
    for (const SceneObject* o = &rect.Object(); o; o = o->Parent()) {
        if (auto* group = o->Get<CanvasGroup>()) alpha *= group->Alpha();
        if (auto* frame = o->Get<Rect>(); frame && clipped && (Clips<RectMask>(*o) || Clips<ShapeMask>(*o)))
            area = Overlap(area, Around(*frame));
        auto* canvas = o->Get<Canvas>();
        if (!canvas) continue;
        // A disabled canvas hides everything below it, even when the canvases further up are
        // enabled.
        if (!canvas->ActiveAndEnabled()) return {};
        // Cleared only after this object's own mask was applied: a mask beside the canvas still
        // clips, the ones above no longer do.
        if (canvas->ownOrder) clipped = false;
        root = canvas;
    }
    constexpr float Readable = 0.01f;
    if (!root || !rect.ActiveAndEnabled() || alpha < Readable || area.width <= 0 || area.height <= 0) return {};
    return area;
}

// Drops everything from < to >, so "<b>Goal</b>" reads "Goal", but only for labels whose style has
// tags. A > outside of a tag stays.
std::string ShownText(const Label& label) {
    if (!label.Style().tags) return label.Text();
    std::string plain;
    bool inTag = false;
    for (char c : label.Text()) {
        if (c == '<') inTag = true;
        if (!inTag) plain += c;
        if (c == '>') inTag = false;
    }
    return plain;
}

struct VisibleObject {
    const SceneObject* object;
    Area area;
    std::string text;
    int order;
};

/// All visible objects of the interface, topmost last.
std::vector<VisibleObject> VisibleObjects() {
    std::vector<VisibleObject> all;
    for (Rect* rect : Scenes::FindAll<Rect>()) {
        const auto area = Visible(*rect);
        if (!area) continue;
        auto* label = rect->Object().Get<Label>();
        const bool reads = label && label->ActiveAndEnabled() && label->Alpha() > 0;
        auto* canvas = rect->Object().GetInParents<Canvas>();
        // The canvas needs no check for null: Visible has already found one on the object or above
        // it.
        all.push_back({&rect->Object(), *area, reads ? ShownText(*label) : "", canvas->Order()});
    }
    // Stable, so that objects on canvases of equal order stay in the order of FindAll.
    std::stable_sort(all.begin(), all.end(),
                     [](const VisibleObject& a, const VisibleObject& b) { return a.order < b.order; });
    return all;
}

// The slashes make whole path parts match: "Play" fits "Menu/Play" but not "Menu/Replay".
bool IsCalled(const SceneObject& object, std::string_view name) {
    const std::string path = "/" + object.Path();
    return path.ends_with("/" + std::string(name));
}

/// The button or field that a text or picture belongs to; null when it stands alone.
const SceneObject* ControlOf(const SceneObject& object) {
    const auto* control = object.GetInParents<Selectable>();
    return control ? &control->Object() : nullptr;
}

/// Whether a touch there goes to that control. Texts and pictures outside of controls take no touches: for them, it is
/// enough that nothing else covers them.
bool Reaches(Vec2 pixel, const SceneObject& object) {
    const auto hits = UiHits::At(pixel);
    if (hits.empty()) return true;
    const SceneObject& hit = hits.front()->Object();
    // Compares the controls and not the objects, since the hit may be the picture of a button
    // while the target is its text.
    if (const SceneObject* control = ControlOf(object)) return ControlOf(hit) == control;
    // Either may contain the other: the hit can be a part of the target, or a panel that the
    // target lies on.
    return hit.IsWithin(object) || object.IsWithin(hit);
}

// Parents come before their children. An inactive object ends its whole branch.
void Describe(const SceneObject& object, std::string& out) {
    if (!object.Active() || object.Destroyed()) return;
    out += object.Path();
    if (auto* rect = object.Get<Rect>()) {
        const Area a = Around(*rect);
        out += fmt::format("  [{:.0f} {:.0f} {:.0f}x{:.0f}]", a.x, a.y, a.width, a.height);
    } else {
        const Vec3 p = object.Position();
        out += fmt::format("  ({:.3f} {:.3f} {:.3f})", p.x, p.y, p.z);
    }
    if (auto* label = object.Get<Label>()) out += fmt::format("  \"{}\"", ShownText(*label));
    out += '\n';
    for (const SceneObject* child : object.Children()) Describe(*child, out);
}

}  // namespace

std::vector<std::string> Texts() {
    std::vector<std::string> texts;
    for (VisibleObject& object : VisibleObjects())
        if (!object.text.empty()) texts.push_back(std::move(object.text));
    return texts;
}

// The text must lie within a single label; a phrase spread over two labels isn't found.
bool Shows(std::string_view text) {
    const auto texts = Texts();
    return std::any_of(texts.begin(), texts.end(), [&](auto& shown) { return shown.find(text) != shown.npos; });
}

std::string DescribeTexts() {
    std::string shown;
    for (const std::string& text : Texts()) shown += (shown.empty() ? "\"" : ", \"") + text + "\"";
    return shown.empty() ? "no text is on the screen" : "on the screen: " + shown;
}

// Three passes over the same list, from strict to loose: with the name "Play", a button that reads
// exactly that wins over "Play again", even if the latter lies on top.
std::optional<Target> Find(std::string_view name) {
    const auto all = VisibleObjects();
    auto topmost = [&](auto fits) -> std::optional<Target> {
        const auto found = std::find_if(all.rbegin(), all.rend(), fits);
        if (found == all.rend()) return {};
        const SceneObject* control = ControlOf(*found->object);
        const auto whole = std::ranges::find(all, control, &VisibleObject::object);
        // When the object belongs to no control, or the control itself isn't visible, the object
        // found is the target.
        return whole == all.end() ? Target{found->object, found->area} : Target{control, whole->area};
    };
    if (auto called = topmost([&](const VisibleObject& s) { return IsCalled(*s.object, name); })) return called;
    if (auto exact = topmost([&](const VisibleObject& s) { return s.text == name; })) return exact;
    return topmost([&](const VisibleObject& s) { return !name.empty() && s.text.find(name) != std::string::npos; });
}

// Pixels count from the bottom, so the keyboard raises the lower edge: of a target from 100 to
// 300, a keyboard of 250 leaves 250 to 300.
std::optional<Vec2> FindTouchPoint(const Target& target, Random& random) {
    constexpr int Tries = 200;
    const float keyboard = Input::SoftKeyboardHeight(), bottom = std::max(target.area.y, keyboard);
    if (bottom >= target.area.YMax()) return {};
    for (int i = 0; i < Tries; ++i) {
        // The braces fix the order of the two draws, x before y, so that a seed gives the same
        // taps with any compiler.
        const Vec2 pixel{random.Range(target.area.x, target.area.XMax()), random.Range(bottom, target.area.YMax())};
        if (Reaches(pixel, *target.object)) return pixel;
    }
    return {};
}

std::string Tree() {
    std::string out;
    for (const SceneObject* root : Scenes::Active().Roots()) Describe(*root, out);
    for (const SceneObject* root : World::Current().Internals().kept->Roots()) Describe(*root, out);
    return out;
}

}  // namespace Vorlane::ScreenReader
