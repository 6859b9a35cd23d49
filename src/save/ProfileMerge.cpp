/*
 * Merges two changed copies of a profile field by field against the state they both started from.
 * Merge hands a field's three values to a rule: plain choices go to Choice, totals end in Count,
 * and history, tutorial and squad have rules of their own. An unknown baseline travels down as a
 * null pointer, and the rules then compare the two sides alone. The inputs stay untouched, and the
 * result is built in a new profile.
 */
#include "save/ProfileMerge.h"

#include <algorithm>
#include <limits>

namespace Vorlane {
namespace {

/// Takes the value that was changed; if both were, this phone's, unless it is empty.
template <class T>
T Choice(const T* baseline, const T& local, const T& remote) {
    // An unchanged side gives way even if the other side emptied the value: with baseline 3, local
    // 3 and remote 0 the result is 0.
    if (baseline && local == *baseline) return remote;
    if (baseline && remote == *baseline) return local;
    // Reached when both sides differ from the baseline or there is none. Without a baseline, local
    // 0 and remote 7 give 7, while local 5 and remote 7 give 5.
    return local == T{} ? remote : local;
}

/// Adds both sides' gains to the baseline. Without one, takes the larger total, which may miss some gains.
int Count(const int* baseline, int local, int remote) {
    if (!baseline) return std::max(local, remote);
    // The sum is formed in 64 bits because two large totals could overflow an int before the
    // baseline is taken off. Baseline 10, local 13 and remote 12 give 15; baseline 10, local 3 and
    // remote 4 would give -3 and become 0.
    return int(std::clamp<int64_t>(int64_t(local) + remote - *baseline, 0, std::numeric_limits<int>::max()));
}

StatRencontreData Statistics(const StatRencontreData* baseline, const StatRencontreData& local,
                             const StatRencontreData& remote) {
    if (!baseline)  // one side as a whole, so that wins, draws and losses still add up
        return local.NbrPlayerGames >= remote.NbrPlayerGames ? local : remote;
    StatRencontreData merged;
    // The counters are merged independently through member pointers. A counter that is missing
    // from this list is not merged.
    for (auto field : {&StatRencontreData::NbrWin, &StatRencontreData::NbrDraw, &StatRencontreData::NbrLose,
                       &StatRencontreData::NbrPlayerGames, &StatRencontreData::NbrGoalsScored,
                       &StatRencontreData::NbrGoalsMissed, &StatRencontreData::NbrPoint})
        merged.*field = Count(&(baseline->*field), local.*field, remote.*field);
    return merged;
}

using History = std::vector<MatchData>;

/// The matches of `list` that are newer than those of `known`. Old matches are dropped at the front, so the overlap is
/// the longest beginning of `list` with which `known` ends.
History PlayedSince(const History& known, const History& list) {
    // If the whole list already occurs inside `known`, nothing is new. Without this test, known A
    // B C and list A B would find no overlap below and A B would be added a second time.
    if (std::ranges::search(known, list).begin() != known.end()) return {};
    // Tries the longest overlap first, so that no shared match is taken for a new one. Known A B C
    // and list B C D fail at three, agree at two (B C) and leave D. With no overlap at all, the
    // whole list counts as new.
    for (size_t shared = std::min(known.size(), list.size()); shared > 0; --shared)
        if (std::equal(known.end() - std::ptrdiff_t(shared), known.end(), list.begin()))
            return History(list.begin() + std::ptrdiff_t(shared), list.end());
    return list;
}

// Starts from the remote history and passes this phone's new matches to AddToHistory, which needs
// a whole profile to work on. Baseline A B, local A B C and remote A B D add C to A B D. Without a
// baseline, the remote list serves as the known one.
History Matches(const History* baseline, const History& local, const History& remote) {
    ProfileData merged;
    merged.Historiquerencontres = remote;
    for (const MatchData& match : PlayedSince(baseline ? *baseline : remote, local)) merged.AddToHistory(match);
    return merged.Historiquerencontres;
}

TutorialProgress Tutorial(const TutorialProgress* baseline, const TutorialProgress& local,
                          const TutorialProgress& remote) {
    // If one side stands still, the other is taken as a whole. The maxima below would otherwise
    // undo a tutorial that was set back to an earlier step.
    if (baseline && (local == *baseline || remote == *baseline)) return Choice(baseline, local, remote);
    // The lessons pass through SeenFor with their own side's version and step before they are
    // united, because the merged version and step no longer tell how either side stored them.
    TutorialProgress merged{.version = std::max({2, local.version, remote.version}),
                            .step = std::max(local.step, remote.step),
                            .lessonsSeen = TutorialProgress::SeenFor(local.version, local.step, local.lessonsSeen) |
                                           TutorialProgress::SeenFor(remote.version, remote.step, remote.lessonsSeen),
                            .completed = local.completed || remote.completed,
                            .skipped = local.skipped || remote.skipped};
    merged.completed |= merged.HasSeenAll();  // each phone may have seen a part
    return merged;
}

// Unites the players of both sides, remote order first, and lists a player once. Players found
// only in the baseline are left out.
SquadProgressData Squad(const SquadProgressData* baseline, const SquadProgressData& local,
                        const SquadProgressData& remote) {
    SquadProgressData merged;
    const auto add = [&](int player) {
        if (std::ranges::find(merged.entries, player, &SquadProgressData::Entry::playerId) != merged.entries.end())
            return;
        // Kept in a local variable because Count takes an address. Baseline 100, local 130 and
        // remote 150 give 180; a null pointer makes Count take the larger value instead.
        const int known = baseline ? baseline->GetXp(player) : 0;
        merged.entries.push_back(
            {player, Count(baseline ? &known : nullptr, local.GetXp(player), remote.GetXp(player))});
    };
    for (const auto& entry : remote.entries) add(entry.playerId);
    for (const auto& entry : local.entries) add(entry.playerId);
    return merged;
}

}  // namespace

ProfileData Merge(const ProfileData* baseline, const ProfileData& local, const ProfileData& remote) {
    const auto with = [&](auto rule, auto field) {
        return rule(baseline ? &(baseline->*field) : nullptr, local.*field, remote.*field);
    };
    // Choice is a template and cannot be passed to `with` by its bare name; this wrapper lets the
    // types be deduced for the field at hand.
    const auto choice = [](const auto* baseline, const auto& local, const auto& remote) {
        return Choice(baseline, local, remote);
    };
    // A member of ProfileData that gets no line below is lost in the merge, so a new one needs a
    // rule here.
    ProfileData merged;
    merged.stats = with(Statistics, &ProfileData::stats);
    merged.ChooseTeam(with(choice, &ProfileData::idEquipe));
    merged.nickname = with(choice, &ProfileData::nickname);
    merged.spriteName = with(choice, &ProfileData::spriteName);
    merged.avatarPath = with(choice, &ProfileData::avatarPath);
    merged.rencontresActuel = with(choice, &ProfileData::rencontresActuel);
    merged.Historiquerencontres = with(Matches, &ProfileData::Historiquerencontres);
    merged.tutorialAssigned = with(choice, &ProfileData::tutorialAssigned);
    merged.tutorial = with(Tutorial, &ProfileData::tutorial);
    merged.squad = with(Squad, &ProfileData::squad);
    merged.LangueGames = with(choice, &ProfileData::LangueGames);
    // Needs no baseline: once true on either side, it stays true.
    merged.finishedLocalMatch = local.finishedLocalMatch || remote.finishedLocalMatch;
    return merged;
}

}  // namespace Vorlane
