/*
 * Moves the current world's clock forward once per frame and slows it by the holds in the world's
 * state. A Holder contains only the number of its entry there, and finds or erases the entry by
 * that number.
 */
#include "engine/Time.h"

#include <algorithm>

#include "base/Calendar.h"
#include "engine/SleeplessClock.h"
#include "engine/WorldState.h"

namespace Vorlane {

namespace {

constexpr float LongestFrame = 1 / 3.0f;  // seconds: after a stall the game doesn't catch up

const TaskRunner::Clock& Clock() {
    return World::Current().Internals().tasks.clock;
}

// Counts from 1, since 0 marks an empty Holder. All worlds share it, so a Holder from an earlier
// world can't match a hold in a later one.
uint64_t lastHold = 0;

}  // namespace

void World::State::Advance(float seconds) {
    auto& clock = tasks.clock;
    ++clock.frame;
    // At scale 1, a stall of 2 seconds adds 2 to real time but only 1/3 to game time.
    clock.realDelta = std::max(seconds, 0.0f);
    clock.delta = std::min(clock.realDelta, LongestFrame) * Scale();
    clock.realNow += clock.realDelta;
    clock.now += clock.delta;
    std::erase_if(holds, [](const TimeHold& h) { return !h.Applies(); });
}

// Starts at 1, so holds can only slow the game: 0.5 and 0.2 give 0.2, and 1.5 changes nothing.
float World::State::Scale() const {
    float scale = 1;
    for (const TimeHold& hold : holds)
        if (hold.Applies()) scale = std::min(scale, hold.scale);
    return scale;
}

// Adds the time away that the real clock missed. If the calendar advanced by 600 and the clock by
// 10, `slept` grows by 590. A calendar that was set back adds nothing.
void World::State::CountSleep() {
    const double now = tasks.clock.realNow, date = Calendar::Now();
    if (input.focused && focusLostDate > 0) slept += std::max(0.0, date - focusLostDate - (now - focusLostAt));
    focusLostAt = now;
    focusLostDate = input.focused ? 0 : date;
}

double SleeplessClock::Now() {
    return Clock().realNow + World::Current().Internals().slept;
}

float Time::Delta() {
    return Clock().delta;
}
double Time::Now() {
    return Clock().now;
}
float Time::RealDelta() {
    return Clock().realDelta;
}
double Time::RealNow() {
    return Clock().realNow;
}
float Time::SinceFixedStep() {
    return std::max(0.0f, float(World::Current().Internals().unsteppedTime));
}
float Time::Scale() {
    return World::Current().Internals().Scale();
}

bool Time::Paused() {
    return std::ranges::any_of(World::Current().Internals().holds,
                               [](const TimeHold& h) { return h.pauses && h.Applies(); });
}

TimeScale::Holder TimeScale::Hold(const Tracked* owner, float scale) {
    return Add(owner, scale, scale <= 0);
}
TimeScale::Holder TimeScale::HitStop(const Tracked* owner) {
    return Add(owner, 0, false);
}
TimeScale::Holder TimeScale::Add(const Tracked* owner, float scale, bool pauses) {
    Holder holder;
    holder.id = ++lastHold;
    // `owner != nullptr` is stored to tell a hold without an owner from one whose owner is gone.
    World::Current().Internals().holds.push_back(
        {holder.id, Ref<const Tracked>(owner), owner != nullptr, scale, pauses});
    return holder;
}

TimeScale::Holder::Holder(Holder&& other) noexcept : id(std::exchange(other.id, 0)) {}

TimeScale::Holder& TimeScale::Holder::operator=(Holder&& other) noexcept {
    // Moving a Holder onto itself would otherwise release its hold.
    if (this != &other) {
        Release();
        id = std::exchange(other.id, 0);
    }
    return *this;
}

TimeScale::Holder::~Holder() {
    Release();
}

void TimeScale::Holder::Release() {
    if (!id || !World::Exists()) return;
    std::erase_if(World::Current().Internals().holds, [&](const TimeHold& h) { return h.id == id; });
    id = 0;
}

bool TimeScale::Holder::Active() const {
    if (!id || !World::Exists()) return false;
    for (const TimeHold& hold : World::Current().Internals().holds)
        if (hold.id == id) return hold.Applies();
    return false;
}

}  // namespace Vorlane
