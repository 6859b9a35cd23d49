/*
 * Holds the rules by which a profile changes: match totals, lessons seen, squad experience, match
 * history and the marks of cloud saves. History and marks are capped by dropping the oldest
 * entries. Because marks get dropped, CloudProfile also counts its saves, and Follows compares
 * those counts when a mark is no longer there.
 */
#include "save/Profile.h"

#include <algorithm>
#include <limits>

namespace Vorlane {
namespace {

constexpr int LessonsOfVersionOne = 19;

template <class T>
void KeepNewest(std::vector<T>& list, size_t most) {
    // With 11 entries and a limit of 10, only the first is erased, so lists must have their newest
    // entry last.
    if (list.size() > most) list.erase(list.begin(), list.end() - std::ptrdiff_t(most));
}

}  // namespace

void StatRencontreData::Count(Match::MatchResult result, int scored, int missed, int points) {
    using enum Match::MatchResult;
    ++(result == Win ? NbrWin : result == Draw ? NbrDraw : NbrLose);
    ++NbrPlayerGames;
    NbrGoalsScored += scored;
    NbrGoalsMissed += missed;
    NbrPoint += points;
}

int TutorialProgress::SeenFor(int version, int step, int lessonsSeen) {
    if (version > 1) return lessonsSeen;
    // Version 1 went through the lessons in order, so a step means that all before it were seen:
    // step 3 gives binary 111, lessons 0 to 2. The clamp keeps the shift valid for damaged values.
    return lessonsSeen | ((1 << std::clamp(step, 0, LessonsOfVersionOne)) - 1);
}

bool TutorialProgress::HasSeen(int lesson) const {
    if (Finished()) return true;
    return lesson >= 0 && lesson < MostLessons && (SeenFor(version, step, lessonsSeen) >> lesson & 1);
}

bool TutorialProgress::HasSeenAll() const {
    // Looks only at the bits of the 20 existing lessons. Unlike HasSeen, it doesn't count a
    // skipped guide as seen.
    constexpr int all = (1 << Lessons) - 1;
    return (SeenFor(version, step, lessonsSeen) & all) == all;
}

void TutorialProgress::MarkSeen(int lesson) {
    if (lesson < 0 || lesson >= MostLessons) return;
    // Must run before the version changes: SeenFor would then ignore the step, and the lessons of
    // a version 1 record would be lost.
    lessonsSeen = SeenFor(version, step, lessonsSeen) | 1 << lesson;
    version = 2;
    step = std::max(step, lesson);
}

int SquadProgressData::GetXp(int playerId) const {
    for (const Entry& entry : entries)
        if (entry.playerId == playerId) return entry.xp;
    return 0;
}

int SquadProgressData::AddXp(int playerId, int amount) {
    if (amount < 1) return GetXp(playerId);
    auto entry = std::ranges::find(entries, playerId, &Entry::playerId);
    if (entry == entries.end()) entry = entries.insert(entry, {playerId, 0});
    // Added in 64 bits and capped, so a huge total stays at the maximum instead of overflowing.
    entry->xp = int(std::min(int64_t(entry->xp) + amount, int64_t(std::numeric_limits<int>::max())));
    return entry->xp;
}

void ProfileData::AddToHistory(const MatchData& match) {
    Historiquerencontres.push_back(match);
    KeepNewest(Historiquerencontres, HistoryCapacity);
}

bool CloudProfile::Holds(const std::string& mark) const {
    return std::ranges::find(saves, mark) != saves.end();
}

void CloudProfile::Mark(std::string mark) {
    if (Holds(mark)) return;
    // Counted before the mark is added, otherwise a record without a stored count would count it
    // twice: 5 marks and a count of 0 give 6.
    saveCount = Count() + 1;
    saves.push_back(std::move(mark));
    KeepNewest(saves, MostMarks);
}

/// Older versions of the game only stored the marks.
int CloudProfile::Count() const {
    return std::max(saveCount, int(saves.size()));
}

bool CloudProfile::Follows(const CloudProfile& older) const {
    // After 64 further saves the older profile's last mark has been pushed out, so the distance
    // decides: from a count of 10, 74 is enough, while 73 without the mark means that saves were
    // lost.
    return older.saves.empty() || Holds(older.saves.back()) || Count() - older.Count() >= int(MostMarks);
}

}  // namespace Vorlane
