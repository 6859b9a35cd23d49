#include "server/DateSteps.h"

#include <fmt/chrono.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>

#include "base/Log.h"

namespace Vorlane {
namespace {

constexpr int64_t Hour = 60 * 60, Day = 24 * Hour;
constexpr int64_t LongestPause = 2 * Day;  // between two runs of the server; a longer one may be a wrong date
constexpr const char *WatchedKey = "date", *StepKey = "date_step";

std::optional<int64_t> Find(Store& store, const char* key) {
    return store.Value<int64_t>("SELECT value FROM settings WHERE key = ?", key);
}
void Put(Store& store, const char* key, int64_t date) {
    store.Run("INSERT OR REPLACE INTO settings VALUES (?, ?)", key, date);
}

std::string Describe(int64_t date) {
    return fmt::format("{:%F %R}", std::chrono::sys_seconds(std::chrono::seconds(date)));
}

}  // namespace

void DateSteps::Watch(Store& store, int64_t now, double clock) {
    if (!watched) Load(store, now, clock);
    const int64_t expected = watched + int64_t(clock - watchedAt);
    if (std::abs(now - expected) > Hour) NoteStep(store, now);
    if (std::abs(now - stored) > Hour) Put(store, WatchedKey, stored = now);
    watched = now;
    watchedAt = clock;
}

void DateSteps::Load(Store& store, int64_t now, double clock) {
    lastStep = Find(store, StepKey).value_or(0);
    watched = stored = Find(store, WatchedKey).value_or(0);
    // Earlier versions stored no date, but that of each player's last visit.
    if (!watched) watched = store.Value<int64_t>("SELECT seen FROM accounts ORDER BY seen DESC LIMIT 1").value_or(0);
    if (!watched) {  // the first start: its date may be wrong, too
        watched = now;
        Put(store, StepKey, lastStep = now);
    }
    watchedAt = clock - double(std::clamp<int64_t>(now - watched, 0, LongestPause));
}

void DateSteps::NoteStep(Store& store, int64_t now) {
    LogWarning(
        fmt::format("[DateSteps] the date went from {} to {}. If it is wrong now, correct it: old accounts and "
                    "other old data are deleted from {} on",
                    Describe(watched), Describe(now), Describe(now + Day)));
    // If the date was behind until now, accounts that are new look as if nobody had used them for as long. Whole days,
    // so that those that were used on one day only remain known.
    if (now > watched && watched < lastStep + 7 * Day)
        store.Run(
            "UPDATE accounts SET seen = seen + ?1, created = created + ?1 WHERE seen BETWEEN ?2 AND ?3 "
            "AND created >= ?2",
            (now - watched) / Day * Day, lastStep, watched + Hour);  // the stored date may be an hour old
    Put(store, StepKey, now);
    lastStep = now;
}

}  // namespace Vorlane
