#include "engine/FramePacer.h"

#include <algorithm>

namespace Vorlane {

double FramePacer::WaitBefore(double now, double refreshRate, double picturesPerSecond) {
    constexpr double tolerance = 0.1;  // refreshes: a 59.94 Hz screen has enough of them for 60 pictures
    refresh = 1 / refreshRate;
    refreshesEach = std::max(1, int(refreshRate / picturesPerSecond + tolerance));
    return std::max(due - now, 0.0);
}

void FramePacer::Shown(double asked, double returned) {
    constexpr double blocked = 0.0005;
    if (returned - asked > blocked) {
        // The driver waited for a refresh, which has just begun. The next picture is asked for in the middle between two
        // refreshes, where a sleep that ends a little late does no harm.
        due = returned + (refreshesEach - 0.5) * refresh;
        return;
    }
    // A driver that only queues pictures tells nothing of the screen's beat. With one refresh each, be slightly faster
    // than the screen: the queue fills up, and then sets the pace.
    const double step = refreshesEach > 1 ? refreshesEach * refresh : 0.9 * refresh;
    due = std::max(due + step, returned);
}

}  // namespace Vorlane
