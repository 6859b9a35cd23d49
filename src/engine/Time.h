#pragma once
#include "engine/Ref.h"

namespace Vorlane {

/// The clock of the current world. Rules and physics use scaled time, interfaces use real time.
class Time {
public:
    static constexpr float FixedStep = 0.02f;

    static float Delta();  // seconds since the last frame, scaled
    /// Scaled seconds since the start. Keep moments as double: a game may run for days, and as a float they would then
    /// be too coarse for a smooth animation.
    static double Now();
    static float RealDelta();  // the same two in real time
    static double RealNow();
    static float SinceFixedStep();  // scaled seconds by which this frame is ahead of the physics
    static float Scale();
    static bool Paused();  // held at 0, other than by a hit stop
};

/// Slows or stops the game for as long as a Holder exists. The lowest scale of all holders applies.
///
///     hold = TimeScale::Hold(this, 0);              // the menu is open: the game stops
///     hold.Release();                               // also when `hold` or `this` is destroyed
class TimeScale {
public:
    class Holder {
    public:
        Holder() = default;
        Holder(Holder&&) noexcept;
        Holder& operator=(Holder&&) noexcept;
        ~Holder();
        void Release();
        bool Active() const;

    private:
        friend class TimeScale;
        uint64_t id = 0;
    };
    [[nodiscard]] static Holder Hold(const Tracked* owner, float scale);
    /// Stops the game for a moment after a hard hit. This is no pause: Time::Paused() stays false.
    [[nodiscard]] static Holder HitStop(const Tracked* owner);

private:
    static Holder Add(const Tracked* owner, float scale, bool pauses);
};

}  // namespace Vorlane
