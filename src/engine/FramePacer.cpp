#include "engine/FramePacer.h"

#include <algorithm>

namespace Vorlane {

double FramePacer::WaitBefore(double now, double refreshRate, double picturesPerSecond) {
    constexpr double tolerance = 0.1;  // refreshes: counts a 59.94 Hz screen as fast enough for 60 frames
    refresh = 1 / refreshRate;
    refreshesEach = std::max(1, int(refreshRate / picturesPerSecond + tolerance));
    return std::max(due - now, 0.0);
}

void FramePacer::Shown(double asked, double returned) {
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
