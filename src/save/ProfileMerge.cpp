#include "save/ProfileMerge.h"

#include <algorithm>
#include <limits>

namespace Vorlane {
namespace {

/// Whoever changed it has the say; this phone, when both did, unless it knows nothing.
template <class T>
T Choice(const T* baseline, const T& local, const T& remote) {
    if (baseline && local == *baseline) return remote;
    if (baseline && remote == *baseline) return local;
    return local == T{} ? remote : local;
}

/// Both sides' gains on top of the baseline. Without one the gains are unknown: the larger total has them all, or most.
int Count(const int* baseline, int local, int remote) {
    if (!baseline) return std::max(local, remote);
    return int(std::clamp<int64_t>(int64_t(local) + remote - *baseline, 0, std::numeric_limits<int>::max()));
}

StatRencontreData Statistics(const StatRencontreData* baseline, const StatRencontreData& local,
                             const StatRencontreData& remote) {
    if (!baseline)  // whole, so that won, drawn and lost still make up all matches
        return local.NbrPlayerGames >= remote.NbrPlayerGames ? local : remote;
    StatRencontreData merged;
    for (auto field : {&StatRencontreData::NbrWin, &StatRencontreData::NbrDraw, &StatRencontreData::NbrLose,
                       &StatRencontreData::NbrPlayerGames, &StatRencontreData::NbrGoalsScored,
                       &StatRencontreData::NbrGoalsMissed, &StatRencontreData::NbrPoint})
        merged.*field = Count(&(baseline->*field), local.*field, remote.*field);
    return merged;
}

using History = std::vector<MatchData>;

/// The matches of `list` that came after those of `known`. Old ones drop out at the front, so the longest beginning of
/// `list` that `known` ends with is what both have.
History PlayedSince(const History& known, const History& list) {
    if (std::ranges::search(known, list).begin() != known.end()) return {};
    for (size_t shared = std::min(known.size(), list.size()); shared > 0; --shared)
        if (std::equal(known.end() - std::ptrdiff_t(shared), known.end(), list.begin()))
            return History(list.begin() + std::ptrdiff_t(shared), list.end());
    return list;
}

History Matches(const History* baseline, const History& local, const History& remote) {
    ProfileData merged;
    merged.Historiquerencontres = remote;
    for (const MatchData& match : PlayedSince(baseline ? *baseline : remote, local)) merged.AddToHistory(match);
    return merged.Historiquerencontres;
}

TutorialProgress Tutorial(const TutorialProgress* baseline, const TutorialProgress& local,
                          const TutorialProgress& remote) {
    if (baseline && (local == *baseline || remote == *baseline)) return Choice(baseline, local, remote);
    TutorialProgress merged{.version = std::max({2, local.version, remote.version}),
                            .step = std::max(local.step, remote.step),
                            .lessonsSeen = TutorialProgress::SeenFor(local.version, local.step, local.lessonsSeen) |
                                           TutorialProgress::SeenFor(remote.version, remote.step, remote.lessonsSeen),
                            .completed = local.completed || remote.completed,
                            .skipped = local.skipped || remote.skipped};
    merged.completed |= merged.HasSeenAll();  // a half on each phone
    return merged;
}

SquadProgressData Squad(const SquadProgressData* baseline, const SquadProgressData& local,
                        const SquadProgressData& remote) {
    SquadProgressData merged;
    const auto add = [&](int player) {
        if (std::ranges::find(merged.entries, player, &SquadProgressData::Entry::playerId) != merged.entries.end())
            return;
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
    const auto choice = [](const auto* baseline, const auto& local, const auto& remote) {
        return Choice(baseline, local, remote);
    };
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
    return merged;
}

}  // namespace Vorlane
