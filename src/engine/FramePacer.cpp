#include "engine/FramePacer.h"

#include <algorithm>
#include <utility>

namespace Vorlane {

static constexpr double Share = 0.005;  // of one frame in the averages: a single slow one changes nothing

double FramePacer::WaitBefore(double now, double refreshRate, double picturesPerSecond) {
    constexpr double tolerance = 0.1;  // refreshes: counts a 59.94 Hz screen as fast enough for 60 frames
    const double wanted = refreshRate / picturesPerSecond;
    const int fewest = std::max(1, int(wanted + tolerance));
    if (fewest > 0.8 * wanted) tooFast = false;  // otherwise it is well above the wanted rate, as 90 instead of 60
    refresh = 1 / refreshRate;
    work += Share * (std::min((now - last) / refresh, 2.0) - work);
    if (tooFast && now > tryAgainAt && work < 0.9) tooFast = false, triedAt = now, pace = 1;
    refreshesEach = fewest + (tooFast ? 1 : 0);
    return std::max(due - now, 0.0);
}

/// A phone that can't draw 90 frames a second would show them for one or two refreshes in turn.
void FramePacer::WatchPace(double returned) {
    constexpr double latest = 1.08;
    const double lasted = (returned - last) / (refreshesEach * refresh);
    last = returned;
    pace += Share * (std::min(lasted, 2.0) - pace);
    if (pace > latest) SlowDown(returned);
}

/// It may only have been busy for a moment, so it tries the full rate again. Each time that this fails soon, it waits
/// longer, since every change of the rate can be seen.
void FramePacer::SlowDown(double now) {
    constexpr double soon = 20, shortest = 3, longest = 600;  // seconds
    pace = 1;
    if (std::exchange(tooFast, true)) return;
    pause = now - triedAt < soon ? std::min(4 * pause, longest) : shortest;
    tryAgainAt = now + pause;
}

void FramePacer::Shown(double asked, double returned) {
    WatchPace(returned);
    constexpr double blocked = 0.0005;
    if (returned - asked > blocked) {
        // The driver waited for a refresh, which has just begun. Aim the next swap at the middle between two refreshes,
        // so that waking up a little late does no harm.
        due = returned + (refreshesEach - 0.5) * refresh;
        return;
    }
    // The driver only queued the frame, so the screen's timing is unknown. With one refresh per frame, swap slightly
    // faster than the screen: once the queue is full, the driver blocks and sets the pace.
    const double step = refreshesEach > 1 ? refreshesEach * refresh : 0.9 * refresh;
    due = std::max(due + step, returned);
}

}  // namespace Vorlane
