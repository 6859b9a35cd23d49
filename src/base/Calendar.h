#pragma once
#include <chrono>

namespace Vorlane {

/// The current date, for what changes from day to day. Scripts replace the clock, so that every run is the same.
struct Calendar {
    using Clock = double (*)();

    static double Now() { return clock(); }  // Unix seconds
    static void Use(Clock other) { clock = other; }

private:
    static double System() {
        return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
    }
    static inline Clock clock = &System;
};

}  // namespace Vorlane
