// Remembers what was on the screen in the last moments, to ignore touches on controls that have just appeared or
// changed.

#include <algorithm>

#include "engine/Time.h"
#include "engine/ui/QuickTaps.h"
#include "engine/ui/UiState.h"

namespace Vorlane {
namespace {

constexpr float TimeToSee = 0.35f;  // seconds; longer than the time between two quick taps

/// Allows for small movements: buttons pulse, and windows open with an animation.
Area WithMargin(Area area) {
    // The margin is added on each side: an area 200 wide grows by 16 at the left and right, to
    // 232, before WithReach extends it.
    constexpr float share = 0.08f;
    const Vec2 margin = share * area.Size();
    return WithReach({area.x - margin.x, area.y - margin.y, area.width + 2 * margin.x, area.height + 2 * margin.y});
}

/// Hashes letters only: a button whose price or countdown changes is still the same button.
uint64_t HashWords(std::string_view text) {
    // "Buy 100" and "Buy 99" give the same hash, and a text without letters gives 0.
    uint64_t hash = 0;
    for (char c : text)
        if ((c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z')) hash = (hash ^ uint64_t(c)) * 0x100000001B3ull;
    return hash;
}

}  // namespace

/// Runs backwards, because children come after their parents in `items`.
void UiWorld::State::ReadWords() {
    // Each entry ends up with the item's own text plus that of all its descendants. The factor 31
    // at each step up makes the same text count differently at another depth.
    words.assign(items.size(), 0);
    for (size_t i = items.size(); i-- > 0;) {
        if (items[i].label) words[i] += HashWords(items[i].label->Text());
        if (items[i].parent >= 0) words[size_t(items[i].parent)] += words[i] * 31;
    }
}

// Reads `words`, so ReadWords must have run for the current `items`.
Sight::Thing UiWorld::State::Describe(const UiItem& item) const {
    const Rect::Seen& seen = item.rect->seen;
    const Area box = BoxOf(*item.rect);
    Sight::Thing thing{.object = item.object->Id(),
                       .area = item.clip >= 0 ? Overlap(box, clips[size_t(item.clip)].bounds) : box,
                       .ready = seen.alpha > 0.5f && seen.interactable};
    if (item.control < 0) return thing;
    const UiItem& control = items[size_t(item.control)];
    // The parent's texts go into `look`, so that equal buttons in different rows of a list can be
    // told apart.
    const size_t row = size_t(control.parent >= 0 ? control.parent : item.control);
    // Typing into a field must not make it count as a changed control.
    thing.words = control.isField ? 0 : words[size_t(item.control)];
    thing.look = item.path ^ words[row];
    thing.ready = thing.ready && control.selectable->Interactable();
    return thing;
}

void UiWorld::State::Remember() {
    const float now = Time::RealNow();
    ReadWords();
    seenNow.clear();
    WalkDown([&](const UiItem& item, const CanvasPicture&) {
        if (item.touchable && item.graphic->CatchesTouches()) seenNow.push_back(Describe(item));
        return true;
    });

    // The newest sight that began before the window stays, because it was still showing when the
    // window opened. At 10.0 the window opens at 9.65: of sights since 9.0, 9.5 and 9.8, only the
    // first goes.
    size_t past = 0;
    while (past + 1 < sightCount && sights[past + 1].since <= now - TimeToSee) ++past;
    // Dropped sights move behind `sightCount`, where later frames reuse their memory.
    std::rotate(sights.begin(), sights.begin() + ptrdiff_t(past), sights.begin() + ptrdiff_t(sightCount));
    sightCount -= past;

    // An unchanged picture keeps its first `since`, so a sight lasts until the next one begins.
    if (sightCount > 0 && sights[sightCount - 1].things == seenNow) return;
    if (sightCount == sights.size()) sights.emplace_back();
    Sight& latest = sights[sightCount++];
    latest.since = now;
    std::swap(latest.things, seenNow);
}

const UiItem* UiWorld::State::FindItem(const SceneObject* object) const {
    const auto found = std::ranges::find(items, object, &UiItem::object);
    return found == items.end() ? nullptr : &*found;
}

/// Whether the same touch would have hit the same control with the same text in that earlier frame. Without a `hit`:
/// whether it would have hit nothing.
bool UiWorld::State::ShowedThere(const Sight& sight, const UiItem* hit, Vec2 pixel) const {
    const Sight::Thing wanted = hit ? Describe(*hit) : Sight::Thing{};
    const auto hasHole = [&](const UiItem& item) {
        const auto local = ToLocal(item.rect->seen.toPixels, pixel);
        return item.graphic && local && BoxOf(*item.rect).Contains(pixel) && !item.graphic->Hit(*local);
    };
    // The first thing that counts at this pixel decides the result; those after it are not looked
    // at.
    for (const Sight::Thing& thing : sight.things) {
        if (!WithMargin(thing.area).Contains(pixel)) continue;
        const auto found = std::ranges::find(items, thing.object, [](const UiItem& item) { return item.object->Id(); });
        const UiItem* now = found == items.end() ? nullptr : &*found;
        // An object that no longer exists can still match by `look`, as when a list has rebuilt
        // its buttons. A `look` of 0 never matches.
        const bool same = now ? now == hit : thing.look != 0 && thing.look == wanted.look;
        // The margin helps only the thing that was hit. Others count only within their exact area,
        // and not where their graphic has a hole.
        if (!same && (!thing.area.Contains(pixel) || (now && hasHole(*now)))) continue;
        // Another graphic of the same control also counts, such as a button's label instead of its
        // background.
        return (same || (now && hit && now->control == hit->control)) && thing.ready && thing.words == wanted.words;
    }
    return !hit;
}

// Every sight that showed during the last TimeToSee seconds must agree with the current hit; a
// single different one refuses the touch.
bool UiWorld::State::HadTimeToSee(const SceneObject* hit, Vec2 pixel) {
    Look();
    ReadWords();
    const float then = Time::RealNow() - TimeToSee;
    const UiItem* item = FindItem(hit);
    if (item && item->control >= 0 && WasTapped(items[size_t(item->control)], then)) return false;
    for (size_t i = 0; i < sightCount; ++i) {
        // A sight ends when the next begins. With `then` at 9.65, one from 9.5 followed by one
        // from 9.8 is still checked.
        const bool wasOver = i + 1 < sightCount && sights[i + 1].since <= then;
        if (!wasOver && !ShowedThere(sights[i], item, pixel)) return false;
    }
    return true;
}

bool UiWorld::State::WasTapped(const UiItem& control, float since) const {
    // The id finds a control whose texts have changed since the tap, the look one that was created
    // anew.
    const uint64_t object = control.object->Id(), look = Describe(control).look;
    return std::ranges::any_of(
        taps, [&](const Tap& tap) { return tap.at > since && (tap.object == object || tap.look == look); });
}

void UiWorld::State::NoteTap(const SceneObject& control) {
    const float now = Time::RealNow();
    std::erase_if(taps, [&](const Tap& tap) { return tap.at <= now - TimeToSee; });
    const UiItem* item = FindItem(&control);
    // Controls with QuickTaps are not listed, so a tap on them doesn't block the next one.
    if (item && item->selectable && !control.Get<QuickTaps>())
        taps.push_back({control.Id(), Describe(*item).look, now});
}

bool QuickTaps::Ready(Vec2 pixel) {
    UiWorld::State* ui = CurrentUi();
    return !ui || ui->HadTimeToSee(ui->Topmost(pixel), pixel);
}

}  // namespace Vorlane
