#pragma once

namespace Vorlane {

/// Times the frames so that each stays on screen for the same number of refreshes. On a 144 Hz screen, 60 frames a
/// second would last 2, 2, 3, 2 and 3 refreshes, which looks like stuttering: it shows 72 frames of 2 refreshes
/// instead. A 90 Hz screen shows 90 frames, or 45 while the phone is too slow for that. All times are in seconds.
class FramePacer {
public:
    /// How long to wait from `now` on before swapping buffers.
    double WaitBefore(double now, double refreshRate, double picturesPerSecond);
    /// Call after each buffer swap, with the times just before (`asked`) and after it (`returned`).
    void Shown(double asked, double returned);

private:
    void WatchPace(double returned);
    void SlowDown(double now);

    double refresh = 0;  // time between two refreshes
    int refreshesEach = 1;
    double due = 0;
    double last = 0;       // when the previous frame was swapped
    double pace = 1;       // how long frames last, on average: 1 is on time
    double work = 1;       // refreshes that it takes to prepare a frame, on average
    bool tooFast = false;  // one refresh fewer is more than the phone can do

    double pause = 0, tryAgainAt = 0;  // before the full rate is tried again
    double triedAt = -1e9;             // when it was last tried
};

}  // namespace Vorlane
