#include "server/Spoilers.h"

namespace Vorlane {
namespace {

constexpr int64_t Hour = 60 * 60;

Attempts::Limits QuitsBy(const std::string& account) {
    return {{account, {3, Hour}}};
}

}  // namespace

std::string Spoilers::GroupOf(const Ticket& ticket) {
    return ticket.address + (ticket.reliable ? " regular" : " new");
}

Spoilers::Matches& Spoilers::MatchesOf(const std::string& group, int64_t now) {
    if (now / Hour != hour) groups.clear();
    hour = now / Hour;
    return groups[group];
}

void Spoilers::AddFound(const Ticket& one, const Ticket& other, int64_t now) {
    if (one.address == other.address) return;  // else two of somebody's accounts could make up for the others
    for (const Ticket* ticket : {&one, &other}) ++MatchesOf(GroupOf(*ticket), now).found;
}

void Spoilers::AddSpoilt(const std::string& account, const std::string& group, int64_t now) {
    quits.Add(QuitsBy(account), now);
    ++MatchesOf(group, now).spoilt;
}

bool Spoilers::Include(const Ticket& ticket, int64_t now) const {
    constexpr int Many = 10, LargestShare = 3;  // a third
    if (quits.LockedFor(QuitsBy(ticket.account), now) > 0) return true;
    const auto group = groups.find(GroupOf(ticket));
    if (group == groups.end() || now / Hour != hour) return false;
    const auto& [found, spoilt] = group->second;
    return spoilt >= Many && spoilt * LargestShare > found;
}

}  // namespace Vorlane
