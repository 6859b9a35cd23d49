/*
 * Tracks who is present before a match and turns that into a state whenever asked. Nothing runs by
 * itself: joins, departures and refusals only store times, and StateAt compares them with the time
 * it is given. A closing time that has passed outweighs full attendance.
 */
#include "referee/Lobby.h"

#include <algorithm>
#include <limits>

#include "protocol/MatchTimes.h"

namespace Vorlane {
namespace {

// Seconds until a match ends after a refusal, and until it ends when nobody joins.
constexpr double AfterDecline = 3, NobodyJoins = 60;

}  // namespace

// Only a challenge can expire from the start. The largest double stands for no closing time until
// Leave or Decline lowers it.
Lobby::Lobby(Kind kind, std::vector<std::string> expected, double now)
    : kind(kind),
      opened(now),
      closes(kind == Kind::Challenge ? now + MatchTimes::ChallengeLife : std::numeric_limits<double>::max()) {
    for (std::string& account : expected) players.push_back({std::move(account), false, now});
}

const Lobby::Player* Lobby::Find(const std::string& account) const {
    const auto found = std::ranges::find(players, account, &Player::account);
    return found == players.end() ? nullptr : &*found;
}

bool Lobby::IsHere(const std::string& account) const {
    const Player* player = Find(account);
    return player && player->here;
}

void Lobby::SetHere(const std::string& account, bool here, double now) {
    for (Player& player : players) {
        // A repeated join keeps the first time: after joins at 10 and 14, since is still 10, so
        // the wait isn't prolonged.
        if (player.account != account || player.here == here) continue;
        player.here = here;
        player.since = now;
    }
}

void Lobby::Leave(const std::string& account, double now) {
    SetHere(account, false, now);
    if (kind != Kind::Found) closes = now;
}

void Lobby::Decline(double now) {
    declined = true;
    // The earlier time wins, so a second refusal can't postpone the end.
    closes = std::min(closes, now + AfterDecline);
}

bool Lobby::EndedEarly(double ended) const {
    return kind == Kind::Challenge && ended - opened < MatchTimes::ChallengeLife;
}

Lobby::State Lobby::StateAt(double now) const {
    if (now >= closes) return State::Cancelled;
    if (std::ranges::all_of(players, &Player::here)) return State::Complete;
    if (kind == Kind::Found) return FoundState(now);
    if (kind == Kind::Challenge) return ChallengeState(now);
    return now - opened >= NobodyJoins ? State::Cancelled : State::Waiting;
}

Lobby::State Lobby::FoundState(double now) const {
    const auto first = std::ranges::find(players, true, &Player::here);
    // With nobody here, the limit counts from the opening, even if someone came and left
    // meanwhile.
    if (first == players.end()) return now - opened >= NobodyJoins ? State::Cancelled : State::Waiting;
    return now - first->since >= MatchTimes::Join ? State::NeedsComputer : State::Waiting;
}

Lobby::State Lobby::ChallengeState(double now) const {
    // For a host who never joined, since is the opening time, so one test covers both absences.
    const Player& host = players.front();
    return !host.here && now - host.since >= MatchTimes::Join ? State::Cancelled : State::Waiting;
}

}  // namespace Vorlane
