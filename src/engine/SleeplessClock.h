#pragma once

namespace Vorlane {

/// For whatever ends at a certain hour: a countdown, the age of a message. Time::SinceStart rests while the phone
/// sleeps. This clock makes up for that when the game has the focus again. A date that somebody changes while playing
/// doesn't move it.
struct SleeplessClock {
    static double Now();  // real seconds since the start
};

}  // namespace Vorlane
