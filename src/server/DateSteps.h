#pragma once
#include <cstdint>

#include "server/Store.h"

namespace Vorlane {

/// Notices when the system's date makes a step, also between two runs of the server. Either the old date was wrong or
/// the new one is, so what can't be undone has to wait: with a date that is years ahead, all accounts look unused.
class DateSteps {
public:
    /// Call it often. `now` is the date in Unix seconds; `clock` is a steady one, in seconds.
    void Watch(Store& store, int64_t now, double clock);
    /// Whether the last step was that many seconds ago.
    bool IsSettled(int64_t now, int64_t seconds) const { return now >= lastStep + seconds; }

private:
    void Load(Store& store, int64_t now, double clock);
    void NoteStep(Store& store, int64_t now);

    int64_t lastStep = 0;  // the date after it
    int64_t watched = 0;   // the date at the last call; 0 before the first
    double watchedAt = 0;  // the same by the steady clock
    int64_t stored = 0;
};

}  // namespace Vorlane
