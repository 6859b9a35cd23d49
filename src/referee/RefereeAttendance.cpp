// Phones that disconnect, and how they get back into the match.

#include <algorithm>
#include <cmath>

#include "referee/Referee.h"

namespace Vorlane {
namespace {

// Seconds in a whole match.
constexpr double LongestAway = 60;
constexpr double LongestWait = 30 * 60;  // against the computer: a long phone call, or several

}  // namespace

/// Against the computer, a match waits for its player. Not before the last reports count, such as a goal: a restarted
/// game couldn't repeat them.
bool Referee::StandsStill() const {
    return stage < Stage::Settling && terms.AgainstComputer() && connections[0].away && connections[0].queue.empty();
}

void Referee::HandleDisconnect(int slot) {
    Connection& connection = connections[size_t(slot)];
    if (!IsPerson(slot) || !connection.open) return;
    connection.open = false;
    if (stage < Stage::Settling) MarkAway(slot);
}

void Referee::MarkAway(int slot) {
    Connection& connection = connections[size_t(slot)];
    if (connection.away) return;
    connection.away = true;
    connection.awaySince = now;
    SendAway(slot);
}

/// Seconds for which that side may be disconnected at once.
double Referee::Grace(int slot) const {
    const double before = connections[size_t(slot)].awayBefore;
    if (terms.AgainstComputer()) return LongestWait - before;
    return std::min(double(terms.config.reconnect_grace), LongestAway - before);
}

/// Seconds until a disconnected side loses the match.
double Referee::AwayLeft(int slot) const {
    return connections[size_t(slot)].awaySince + Grace(slot) - now;
}

void Referee::SendAway(int slot) {
    const int seconds = std::max(1, int(std::ceil(AwayLeft(slot))));
    connections[size_t(1 - slot)].toldAway = true;
    phones.Send(1 - slot, OnlineOp::Away, OnlineAwayMessage{slot, seconds});
}

void Referee::CheckConnections() {
    for (int slot : {0, 1}) {
        const double silence = now - connections[size_t(slot)].lastMessage;
        if (IsPerson(slot) && stage == Stage::Playing && silence > MatchTimes::LongestSilence) MarkAway(slot);
    }
    if (Absent(0) && Absent(1)) {
        const double both = std::max(connections[0].awaySince, connections[1].awaySince);
        if (now - both >= terms.config.reconnect_grace) Cancel("both_away", -1);
        return;
    }
    for (int slot : {0, 1})
        if (Absent(slot) && AwayLeft(slot) <= 0)
            return stage == Stage::Loading ? Cancel("opponent_away", slot) : Forfeit(slot);
}

/// Time in which both were away counts for neither: it was a network outage, not their choice.
void Referee::MarkBack(int slot) {
    Connection &connection = connections[size_t(slot)], &other = connections[size_t(1 - slot)];
    if (!connection.away) return;
    const double both = other.away ? now - std::max(connection.awaySince, other.awaySince) : 0;
    other.awaySince += both;
    connection.away = false;
    connection.awayBefore += now - connection.awaySince - both;
    phones.Send(1 - slot, OnlineOp::Back);
    // After a longer absence, the player needs a moment to look at the pitch again.
    if (terms.AgainstComputer() && now - connection.awaySince > MatchTimes::LongestSilence) turns.RestartTurnTime();
}

/// The phone may have missed that the other one disconnected or came back.
void Referee::SendOpponentStatus(int slot) {
    if (stage >= Stage::Settling) return;
    if (Absent(1 - slot))
        SendAway(1 - slot);
    else if (connections[size_t(slot)].toldAway)
        phones.Send(slot, OnlineOp::Back);
}

void Referee::HandleReconnect(int slot, bool fresh) {
    if (!IsPerson(slot)) return;
    Connection& connection = connections[size_t(slot)];
    connection.open = true;
    connection.lastMessage = now;
    const bool loads = fresh && terms.AgainstComputer();  // its first message tells that the pitch is there
    if (stage < Stage::Settling) loads ? MarkAway(slot) : MarkBack(slot);
    SendMissed(slot, fresh);
    SendOpponentStatus(slot);
}

/// Sends everything that the phone may have missed, in the usual order.
void Referee::SendMissed(int slot, bool fresh) {
    if (fresh) {
        connections[size_t(slot)].queue.clear();  // a restarted game knows nothing of these reports
        turns.HandleRestart(slot);
    }
    if (fresh || (stage != Stage::Over && !connections[size_t(slot)].ready)) SendStart(slot);
    if (stage == Stage::Loading) return;
    if (stage != Stage::Over) phones.Send(slot, OnlineOp::Kickoff);
    if (stage == Stage::Lineups) return;
    for (const LineupMessage& lineup : CheckedLineups()) phones.Send(slot, OnlineOp::LineupRelay, lineup);
    if (stage == Stage::Over) return phones.Send(slot, OnlineOp::End, ends[size_t(slot)]);
    OnlineSyncMessage sync = turns.BuildSync(slot);
    if (stage == Stage::Settling) sync.phase = "settling";
    phones.Send(slot, OnlineOp::Sync, sync);
}

}  // namespace Vorlane
