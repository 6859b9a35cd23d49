/*
 * Counts down to an end time taken from SleeplessClock rather than adding up frames. Start resets
 * the state and runs a first frame at once; later frames write the label when the rounded-up
 * second changes, then stop and raise Ended at zero.
 */
#include "ui/Countdown.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "engine/SleeplessClock.h"

namespace Vorlane {

void Countdown::Start(double seconds, Words newWords) {
    end = SleeplessClock::Now() + std::max(0.0, seconds);
    words = std::move(newWords);
    shown = -1;
    running = true;
    // With zero seconds this raises Ended before Start returns, so handlers must be added first.
    OnFrame();
}

void Countdown::OnFrame() {
    if (!running) return;
    const int left = int(std::ceil(std::max(0.0, end - SleeplessClock::Now())));
    if (left != shown) {
        shown = left;
        const std::string time = Clock(left);
        Get<Label>()->SetText(words ? words(time) : time);
    }
    if (left > 0) return;
    // Cleared before Ended, so that a handler can call Start again without its new run being
    // stopped here.
    running = false;
    Ended();
}

std::string Countdown::Clock(double seconds) {
    // Exactly 86400 seconds still gives "24:00:00"; one second more gives "1:00:00:01".
    const int64_t all = int64_t(std::max(0.0, seconds)), days = all > 86400 ? all / 86400 : 0;
    const std::string clock = fmt::format("{:02}:{:02}:{:02}", all / 3600 - 24 * days, all / 60 % 60, all % 60);
    return days > 0 ? fmt::format("{}:{}", days, clock) : clock;
}

}  // namespace Vorlane
