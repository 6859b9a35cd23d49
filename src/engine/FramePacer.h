#pragma once

namespace Vorlane {

/// Says when to show each picture, so that all of them stay on the screen for the same number of its refreshes. On a
/// 144 Hz screen, 60 pictures a second would stand for 2, 2, 3, 2 and 3 refreshes, which looks like stuttering: they
/// become 72 that stand for 2 each. All times are in seconds.
class FramePacer {
public:
    /// How long to wait at `now` before showing the picture that has been drawn.
    double WaitBefore(double now, double refreshRate, double picturesPerSecond);
    /// Showing it was asked for at `asked`; the driver let go of us at `returned`.
    void Shown(double asked, double returned);

private:
    double refresh = 0;       // how long one takes
    int refreshesEach = 1;
    double due = 0;
};

}  // namespace Vorlane
