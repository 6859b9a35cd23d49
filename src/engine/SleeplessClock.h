#pragma once

namespace Vorlane {

/// A clock for countdowns and ages, which go on while the phone sleeps. Time::RealNow stops during sleep; this clock
/// adds the missed time when the game gets the focus back. Changing the phone's date while playing doesn't affect it.
struct SleeplessClock {
    static double Now();  // real seconds since the start
};

}  // namespace Vorlane
