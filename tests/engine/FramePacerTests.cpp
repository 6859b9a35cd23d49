#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <vector>

#include "engine/FramePacer.h"

namespace Vorlane {
namespace {

/// Shows at most one frame per refresh. With `ahead` 0, the driver blocks until the frame is on the screen; with 1, as
/// on phones, only while another frame is still queued.
struct SimulatedScreen {
    double refresh;
    int ahead;
    double now = 0.0031;
    int lastShown = 0;

    /// Returns for how many refreshes the previous frame was shown.
    int Show() {
        const int shown = std::max(int(std::ceil(now / refresh)), lastShown + 1);
        now = std::max(now, (shown - ahead) * refresh);
        return shown - std::exchange(lastShown, shown);
    }
};

TEST(FramePacer, ShowsEachFrameForTheSameNumberOfRefreshes) {
    struct Case {
        double refreshRate, wanted;
        int refreshesEach;
    };
    for (const Case& c : {Case{60, 60, 1}, Case{59.94, 60, 1}, Case{90, 60, 1}, Case{120, 60, 2}, Case{144, 60, 2},
                          Case{60, 30, 2}, Case{90, 30, 3}, Case{120, 30, 4}, Case{144, 30, 4}})
        for (const int ahead : {0, 1}) {
            SCOPED_TRACE(testing::Message() << c.wanted << " on " << c.refreshRate << " Hz, " << ahead << " ahead");
            SimulatedScreen screen{1 / c.refreshRate, ahead};
            FramePacer pacer;
            std::mt19937 chance(1);
            std::uniform_real_distribution<double> work(0.003, 0.006), oversleep(0, 0.0005);
            for (int picture = 0; picture < 300; ++picture) {
                screen.now += work(chance);
                const double wait = pacer.WaitBefore(screen.now, std::round(c.refreshRate), c.wanted);
                if (wait > 0) screen.now += wait + oversleep(chance);
                const double asked = screen.now;
                const int stood = screen.Show();
                pacer.Shown(asked, screen.now);
                if (picture > 5) ASSERT_EQ(stood, c.refreshesEach) << picture;
            }
        }
}

TEST(FramePacer, SlowsDownEvenlyOnAScreenThatIsTooFast) {
    for (const int ahead : {0, 1}) {
        SimulatedScreen screen{1 / 90.0, ahead};
        FramePacer pacer;
        std::mt19937 chance(1);
        std::uniform_real_distribution<double> work(0.0105, 0.0145);
        for (int picture = 0; picture < 900; ++picture) {
            screen.now += work(chance);
            screen.now += pacer.WaitBefore(screen.now, 90, 60);
            const double asked = screen.now;
            const int stood = screen.Show();
            pacer.Shown(asked, screen.now);
            if (picture > 300) ASSERT_EQ(stood, 2) << picture << ", " << ahead << " ahead";
        }
    }
}

/// Half a busy second mustn't halve a phone's rate for good. A phone whose graphics chip is too slow, which shows only
/// in late frames, mustn't change its rate all the time.
TEST(FramePacer, ReturnsToTheFullRateOnAPhoneThatCanKeepIt) {
    constexpr double Refresh = 1 / 90.0, BusyFrom = 10, BusyUntil = 10.6;
    constexpr int Seconds = 300;
    for (const bool slowChip : {false, true}) {
        SimulatedScreen screen{Refresh, 1};
        FramePacer pacer;
        std::mt19937 chance(1);
        std::uniform_real_distribution<double> work(0.003, 0.006), drawing(0.0115, 0.0145);
        std::vector<int> frames(Seconds + 1);
        while (screen.now < Seconds) {
            const double begun = screen.now;
            screen.now += begun > BusyFrom && begun < BusyUntil ? 0.02 : work(chance);
            screen.now += pacer.WaitBefore(screen.now, 90, 60);
            const double asked = screen.now;
            if (slowChip) screen.now = std::max(screen.now, begun + drawing(chance));
            screen.Show();
            pacer.Shown(asked, screen.now);
            ++frames[size_t(screen.now)];
        }
        const auto uneven = std::count_if(frames.begin() + 2, frames.end() - 1,
                                          [=](int n) { return std::abs(n - (slowChip ? 45 : 90)) > 1; });
        EXPECT_LE(uneven, slowChip ? 12 : 5) << slowChip;
    }
}

}  // namespace
}  // namespace Vorlane
