/*
 * Decides whether two tickets may be matched, from two tallies: recent quits by account, and found
 * and spoilt matches by group. Both players must pass both. The group names that GroupOf builds
 * are the keys for AddFound and AddSpoilt, so reports and checks have to build them the same way.
 */
#include "server/Spoilers.h"

#include <algorithm>

namespace Vorlane {
namespace {

constexpr int64_t Hour = 60 * 60;

Attempts::Limits QuitsBy(const std::string& account) {
    return {{account, {3, Hour}}};
}

}  // namespace

// Judges the first ticket; the opponent only decides the suffix. That is why MayMeet asks for both
// orders.
std::string Spoilers::GroupOf(const Ticket& player, const Ticket& opponent) {
    std::string group = player.address + (player.reliable ? " regular" : " new");
    if (player.address == opponent.address) group += " among themselves";
    return group;
}

bool Spoilers::MayMeet(const Ticket& one, const Ticket& other, int64_t now) {
    ForgetOld(now);
    return !IsBad(GroupOf(one, other)) && !IsBad(GroupOf(other, one)) &&
           quits.LockedFor(QuitsBy(one.account), now) <= 0 && quits.LockedFor(QuitsBy(other.account), now) <= 0;
}

/// Matches that haven't ended yet count as good: in a busy minute, a network's players find many at once.
bool Spoilers::IsBad(const std::string& group) const {
    constexpr int Many = 20;
    const auto known = groups.find(group);
    if (known == groups.end()) return false;
    const auto& [found, spoilt] = known->second;
    // With 20 spoilt, 24 found matches make a bad group (100 > 96), but 25 don't (100 > 100
    // fails).
    return spoilt >= Many && 5 * spoilt > 4 * found;
}

/// Each hour, the past counts for half as much.
void Spoilers::ForgetOld(int64_t now) {
    if (now / Hour == hour) return;
    hour = now / Hour;
    for (auto& [group, matches] : groups) {
        matches.found /= 2;
        matches.spoilt /= 2;
    }
    // One found match halves to 0, so the group is dropped with its spoilt count.
    std::erase_if(groups, [](const auto& group) { return group.second.found == 0; });
}

void Spoilers::AddFound(const std::string& group) {
    ++groups[group].found;
}

void Spoilers::AddSpoilt(const std::string& group, const std::string& account, int64_t now) {
    quits.Add(QuitsBy(account), now);
    ++groups[group].spoilt;
}

}  // namespace Vorlane
