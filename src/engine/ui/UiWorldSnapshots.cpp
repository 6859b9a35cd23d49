// Remembers what was on the screen in the last moments, to ignore touches on controls that have just appeared or
// changed.

#include <algorithm>

#include "engine/Time.h"
#include "engine/WorldState.h"
#include "engine/ui/QuickTaps.h"
#include "engine/ui/UiState.h"

namespace Vorlane {
namespace {

// In seconds.
constexpr float TimeToSee = 0.35f;  // longer than the time between two quick taps
constexpr float Rest = 0.65f;       // longer than between the taps of somebody who hurries an animation
constexpr float Answer = 1;         // a button that is back so soon after its press has only waited for the server
constexpr float Series = 1;         // taps at one place that follow each other so soon belong together
constexpr float LongSeen = 1.35f;   // whoever aims at a button and still taps it then means it
constexpr float Notice = 2.1f;      // the same for somebody who was tapping there before it appeared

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
    target.control = control.object->Id();
    const size_t row = size_t(control.parent >= 0 ? control.parent : item.control);
    target.textHash = control.isField ? 0 : textHashes[size_t(item.control)];
    target.identity = item.path ^ textHashes[row];  // the row's texts tell equal buttons of a list apart
    target.enabled = target.enabled && control.selectable->Interactable();
    return target;
}

void UiWorld::State::TakeSnapshot() {
    const double now = Time::RealNow();
    HashTexts();
    currentTargets.clear();
    ForEachUpdated([&](const UiItem& item) {
        if (item.touchable && item.graphic->CatchesTouches()) currentTargets.push_back(Describe(item));
        return true;
    });
    ListStanding(now);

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

/// Whether what the touch hits was there before, so that the player has seen it.
bool UiWorld::State::HadTimeToSee(const UiItem* item, Vec2 pixel, double at) const {
    const double then = at - TimeToSee;
    if (item && item->control >= 0 && WasTapped(items[size_t(item->control)], then)) return false;
    for (size_t i = 0; i < snapshotCount; ++i) {
        const bool wasOver = i + 1 < snapshotCount && snapshots[i + 1].since <= then;
        if (!wasOver && !WouldHitSame(snapshots[i], item, pixel)) return false;
    }
    return true;
}

bool UiWorld::State::WasMeant(const SceneObject* hit, Vec2 pixel, double at) {
    Update();
    HashTexts();
    const UiItem* item = hit ? FindItem(hit->Id()) : nullptr;
    const ScrollView* list = hit ? hit->GetInParents<ScrollView>() : nullptr;
    const bool gliding = list && std::ranges::count(glidingLists, list->Id());  // the touch only stops it
    if (gliding || !HadTimeToSee(item, pixel, at)) return false;
    const UiItem* control = item && item->control >= 0 ? &items[size_t(item->control)] : nullptr;
    if (!control || !control->deliberate) return true;
    const StandingControl* found = FindStanding(Describe(*control));
    return found && IsOpen(*found, pixel, at);
}

// --- controls for deliberate taps ---

bool UiWorld::State::FingersRested(double since, double at) const {
    return at - std::max({since, lastLanding, World::Current().Internals().input.backPressedAt}) >= Rest;
}

/// Whether the last touch may have been meant for the same place: two taps of one thumb often differ by half as much.
bool UiWorld::State::WasTappedLast(Vec2 pixel) const {
    constexpr float Scatter = 80;  // pixels at density 1: 13 mm
    return Length(pixel - landedAt) < Scatter * Screen::Density();
}

/// Whether the player has seen the control and means it, when a touch lands at that pixel.
bool UiWorld::State::IsOpen(const StandingControl& control, Vec2 pixel, double at) const {
    constexpr float SlowDoubleTap = 1;
    const bool aimedAnew = WithFingerReach(control.target.area).Contains(pixel) && !WasTappedLast(pixel);
    const bool mayBeDoubleTap =
        control.tapsBefore > 0 && !control.pressedBefore && !aimedAnew && at - control.since < SlowDoubleTap;
    return control.open || at - control.since >= (control.tapsBefore > 1 ? Notice : LongSeen) ||
           (!mayBeDoubleTap && FingersRested(control.restsSince, at));
}

/// Whether a control still stands in the same place and does the same.
static bool StillStands(const StandingControl& known, const TouchSnapshot::Target& target) {
    const bool same = known.target.object == target.object || known.target.identity == target.identity;
    return same && known.target.textHash == target.textHash && target.area.Contains(known.target.area.Centre());
}

StandingControl* UiWorld::State::FindStanding(const TouchSnapshot::Target& target) {
    const auto found =
        std::ranges::find_if(standing, [&](const StandingControl& known) { return StillStands(known, target); });
    return found == standing.end() ? nullptr : &*found;
}

/// Whether a touch of its middle would hit something else.
bool UiWorld::State::IsCovered(const TouchSnapshot::Target& control) const {
    const Vec2 middle = control.area.Centre();
    for (const TouchSnapshot::Target& target : currentTargets) {  // the topmost first
        if (target.control == control.object) return false;
        const UiItem* above = target.area.Contains(middle) ? FindItem(target.object) : nullptr;
        if (above && Catches(*above, middle)) return true;
    }
    return true;
}

/// How often the player has just tapped the place where the control appears.
int UiWorld::State::CountTapsBefore(const TouchSnapshot::Target& control, double now) const {
    const bool there = now - lastLanding < Series && WithFingerReach(control.area).Contains(landedAt);
    return there ? landingsThere : 0;
}

bool UiWorld::State::WasLastPressed(const TouchSnapshot::Target& control) const {
    return lastTap.identity == control.identity && lastTap.at >= lastLanding;
}

/// A control that moved, changed its text, or was covered or disabled stands there anew.
void UiWorld::State::ListStanding(double now) {
    standingNow.clear();
    for (const UiItem& item : items) {
        if (!item.deliberate || !item.selectable) continue;
        const TouchSnapshot::Target target = Describe(item);
        if (!target.enabled || IsCovered(target)) continue;
        const StandingControl* known = FindStanding(target);
        const bool isBack = now - lastPressed.since < Answer && StillStands(lastPressed, target);
        standingNow.push_back(known ? *known
                                    : StandingControl{.target = target,
                                                      .since = now,
                                                      .restsSince = isBack ? lastPressed.since : now,
                                                      .tapsBefore = CountTapsBefore(target, now),
                                                      .pressedBefore = WasLastPressed(target)});
        standingNow.back().target.object = target.object;
    }
    std::swap(standing, standingNow);
}

/// The next touch ends a rest. Lifting a finger doesn't: it may have held the phone.
void UiWorld::State::RecordLanding(Vec2 pixel, double at) {
    for (StandingControl& control : standing) control.open = IsOpen(control, pixel, at);
    const bool again = at - lastLanding < Series && WasTappedLast(pixel);
    landingsThere = again ? landingsThere + 1 : 1;
    landedAt = pixel;
    lastLanding = at;
}

bool DeliberateTaps::FingersRestedSince(double realSeconds) {
    UiWorld::State* ui = CurrentUi();
    return !ui || ui->FingersRested(realSeconds, Time::RealNow());
}

void DeliberateTaps::OnEnabled() {
    UiTreeChanged();
}
void DeliberateTaps::OnDisabled() {
    UiTreeChanged();
}

// --- taps ---

bool UiWorld::State::WasTapped(const UiItem& control, double since) const {
    const uint64_t object = control.object->Id(), identity = Describe(control).identity;
    return std::ranges::any_of(
        taps, [&](const Tap& tap) { return tap.at > since && (tap.object == object || tap.identity == identity); });
}

void UiWorld::State::RecordTap(const SceneObject& control, double at) {
    std::erase_if(taps, [&](const Tap& tap) { return tap.at <= at - TimeToSee; });
    const auto pressed = std::ranges::find(standing, control.Id(), [](auto& known) { return known.target.object; });
    if (pressed != standing.end()) {
        lastPressed = {.target = pressed->target, .since = at};
        standing.erase(pressed);
    }
    const UiItem* item = FindItem(control.Id());
    if (!item || !item->selectable) return;
    lastTap = {control.Id(), Describe(*item).identity, at};
    if (!control.Get<QuickTaps>()) taps.push_back(lastTap);
}

bool QuickTaps::Ready(Vec2 pixel) {
    UiWorld::State* ui = CurrentUi();
    return !ui || ui->WasMeant(ui->Topmost(pixel), pixel, Time::RealNow());
}

std::vector<DeliberateTaps::Control> DeliberateTaps::Shown() {
    std::vector<Control> shown;
    UiWorld::State* ui = CurrentUi();
    if (ui) ui->Update();  // some may just have been destroyed
    for (const StandingControl& control : ui ? ui->standing : std::vector<StandingControl>())
        if (const UiItem* item = ui->FindItem(control.target.object))
            shown.push_back({item->object, ui->Describe(*item).area, control.since});
    return shown;
}

bool QuickTaps::Ready(const Component& control) {
    const auto corners = control.Get<Rect>()->Corners();
    return Ready((corners[0] + corners[2]) / 2.0f);
}

}  // namespace Vorlane
