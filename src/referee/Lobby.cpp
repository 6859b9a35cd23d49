#include "referee/Lobby.h"

#include <algorithm>
#include <limits>

namespace Vorlane {
namespace {

constexpr double OneMayWait = 8, ChallengeLasts = 80, DeclineIsRead = 3, NobodyComes = 60;

}  // namespace

Lobby::Lobby(Kind kind, std::vector<std::string> expected, double now)
    : kind(kind), begun(now), off(kind == Kind::Challenge ? now + ChallengeLasts : std::numeric_limits<double>::max()) {
    for (std::string& account : expected) guests.push_back({std::move(account), false, now});
}

const Lobby::Expected* Lobby::Find(const std::string& account) const {
    const auto found = std::ranges::find(guests, account, &Expected::account);
    return found == guests.end() ? nullptr : &*found;
}

bool Lobby::IsHere(const std::string& account) const {
    const Expected* one = Find(account);
    return one && one->here;
}

void Lobby::Set(const std::string& account, bool here, double now) {
    for (Expected& one : guests)
        if (one.account == account && one.here != here) one.here = here, one.since = now;
}

void Lobby::Join(const std::string& account, double now) {
    Set(account, true, now);
}
void Lobby::Lose(const std::string& account, double now) {
    Set(account, false, now);
}
void Lobby::Leave(const std::string& account, double now) {
    Set(account, false, now);
    if (kind != Kind::Found) off = now;
}
void Lobby::Decline(double now) {
    declined = true;
    off = std::min(off, now + DeclineIsRead);
}

bool Lobby::WasWithdrawn(double ended) const {
    return kind == Kind::Challenge && !declined && ended - begun < ChallengeLasts;
}

Lobby::State Lobby::Look(double now) const {
    if (now >= off) return State::Off;
    if (std::ranges::all_of(guests, &Expected::here)) return State::Complete;
    if (kind == Kind::Found) return LookAtFound(now);
    if (kind == Kind::Challenge) return LookAtChallenge(now);
    return now - begun >= NobodyComes ? State::Off : State::Waiting;
}

Lobby::State Lobby::LookAtFound(double now) const {
    const auto here = std::ranges::find(guests, true, &Expected::here);
    if (here == guests.end()) return now - begun >= NobodyComes ? State::Off : State::Waiting;
    return now - here->since >= OneMayWait ? State::NeedsComputer : State::Waiting;
}

Lobby::State Lobby::LookAtChallenge(double now) const {
    const Expected& host = guests.front();
    return !host.here && now - host.since >= OneMayWait ? State::Off : State::Waiting;
}

}  // namespace Vorlane
