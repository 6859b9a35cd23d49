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
    constexpr float share = 0.08f;
    const Vec2 margin = share * area.Size();
    return WithFingerReach(
        {area.x - margin.x, area.y - margin.y, area.width + 2 * margin.x, area.height + 2 * margin.y});
}

/// Hashes letters only: a button whose price or countdown changes is still the same button.
uint64_t HashText(std::string_view text) {
    uint64_t hash = 0;
    for (char c : text)
        if ((c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z')) hash = (hash ^ uint64_t(c)) * 0x100000001B3ull;
    return hash;
}

}  // namespace

/// Runs backwards, because children come after their parents in `items`.
void UiWorld::State::HashTexts() {
    textHashes.assign(items.size(), 0);
    for (size_t i = items.size(); i-- > 0;) {
        if (items[i].label) textHashes[i] += HashText(items[i].label->Text());
        if (items[i].parent >= 0) textHashes[size_t(items[i].parent)] += textHashes[i] * 31;
    }
}

TouchSnapshot::Target UiWorld::State::Describe(const UiItem& item) const {
    const Rect::Cached& cached = item.rect->cached;
    const Area box = BoxOf(*item.rect);
    TouchSnapshot::Target target{.object = item.object->Id(),
                                 .area = item.clip >= 0 ? Overlap(box, clips[size_t(item.clip)].bounds) : box,
                                 .enabled = cached.alpha > 0.5f && cached.interactable};
    if (item.control < 0) return target;
    const UiItem& control = items[size_t(item.control)];
    const size_t row = size_t(control.parent >= 0 ? control.parent : item.control);
    target.textHash = control.isField ? 0 : textHashes[size_t(item.control)];
    target.identity = item.path ^ textHashes[row];  // the row's texts tell equal buttons of a list apart
    target.enabled = target.enabled && control.selectable->Interactable();
    return target;
}

void UiWorld::State::TakeSnapshot() {
    const float now = Time::RealNow();
    HashTexts();
    currentTargets.clear();
    ForEachUpdated([&](const UiItem& item) {
        if (item.touchable && item.graphic->CatchesTouches()) currentTargets.push_back(Describe(item));
        return true;
    });

    // Outdated snapshots move to the end, where their memory is reused.
    size_t past = 0;
    while (past + 1 < snapshotCount && snapshots[past + 1].since <= now - TimeToSee) ++past;
    std::rotate(snapshots.begin(), snapshots.begin() + ptrdiff_t(past), snapshots.begin() + ptrdiff_t(snapshotCount));
    snapshotCount -= past;

    if (snapshotCount > 0 && snapshots[snapshotCount - 1].targets == currentTargets) return;
    if (snapshotCount == snapshots.size()) snapshots.emplace_back();
    TouchSnapshot& latest = snapshots[snapshotCount++];
    latest.since = now;
    std::swap(latest.targets, currentTargets);
}

const UiItem* UiWorld::State::FindItem(uint64_t objectId) const {
    const auto found = std::ranges::find(items, objectId, [](const UiItem& item) { return item.object->Id(); });
    return found == items.end() ? nullptr : &*found;
}

/// Whether the same touch would have hit the same control with the same text in that earlier frame. Without a `hit`:
/// whether it would have hit nothing.
bool UiWorld::State::WouldHitSame(const TouchSnapshot& snapshot, const UiItem* hit, Vec2 pixel) const {
    const TouchSnapshot::Target wanted = hit ? Describe(*hit) : TouchSnapshot::Target{};
    const auto hasHole = [&](const UiItem& item) {
        const auto local = ToLocal(item.rect->cached.toPixels, pixel);
        return item.graphic && local && BoxOf(*item.rect).Contains(pixel) && !item.graphic->Hit(*local);
    };
    for (const TouchSnapshot::Target& target : snapshot.targets) {  // the topmost first
        if (!WithMargin(target.area).Contains(pixel)) continue;
        const UiItem* now = FindItem(target.object);
        const bool same = now ? now == hit : target.identity != 0 && target.identity == wanted.identity;
        // The margin and the holes count only for the control that was hit, not for what covered it.
        if (!same && (!target.area.Contains(pixel) || (now && hasHole(*now)))) continue;
        return (same || (now && hit && now->control == hit->control)) && target.enabled &&
               target.textHash == wanted.textHash;
    }
    return !hit;
}

bool UiWorld::State::HadTimeToSee(const SceneObject* hit, Vec2 pixel) {
    Update();
    HashTexts();
    const float then = Time::RealNow() - TimeToSee;
    const UiItem* item = hit ? FindItem(hit->Id()) : nullptr;
    if (item && item->control >= 0 && WasTapped(items[size_t(item->control)], then)) return false;
    for (size_t i = 0; i < snapshotCount; ++i) {
        const bool wasOver = i + 1 < snapshotCount && snapshots[i + 1].since <= then;
        if (!wasOver && !WouldHitSame(snapshots[i], item, pixel)) return false;
    }
    return true;
}

bool UiWorld::State::WasTapped(const UiItem& control, float since) const {
    const uint64_t object = control.object->Id(), identity = Describe(control).identity;
    return std::ranges::any_of(
        taps, [&](const Tap& tap) { return tap.at > since && (tap.object == object || tap.identity == identity); });
}

void UiWorld::State::RecordTap(const SceneObject& control) {
    const float now = Time::RealNow();
    std::erase_if(taps, [&](const Tap& tap) { return tap.at <= now - TimeToSee; });
    const UiItem* item = FindItem(control.Id());
    if (item && item->selectable && !control.Get<QuickTaps>())
        taps.push_back({control.Id(), Describe(*item).identity, now});
}

bool QuickTaps::Ready(Vec2 pixel) {
    UiWorld::State* ui = CurrentUi();
    return !ui || ui->HadTimeToSee(ui->Topmost(pixel), pixel);
}

}  // namespace Vorlane
