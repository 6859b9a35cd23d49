// Phones that disconnect, and how they get back into the match.

#include <algorithm>
#include <cmath>

#include "referee/Referee.h"

namespace Vorlane {
namespace {

constexpr double LongestSilence = 8;  // seconds; phones send a ping every two
constexpr double LongestAway = 60;    // seconds in a whole match

}  // namespace

void Referee::Lose(int slot) {
    Line& line = lines[size_t(slot)];
    if (!IsPerson(slot) || !line.open) return;
    line.open = false;
    if (stage < Stage::Settling) GoAway(slot);
}

void Referee::GoAway(int slot) {
    Line& line = lines[size_t(slot)];
    if (line.away) return;
    line.away = true;
    line.awaySince = now;
    TellAway(slot);
}

/// Seconds until a disconnected side loses the match.
double Referee::AwayLeft(int slot) const {
    const Line& line = lines[size_t(slot)];
    const double allowed = std::min(double(terms.config.reconnect_grace), LongestAway - line.awayBefore);
    return line.awaySince + allowed - now;
}

void Referee::TellAway(int slot) {
    const int seconds = std::max(1, int(std::ceil(AwayLeft(slot))));
    lines[size_t(1 - slot)].toldAway = true;
    phones.Tell(1 - slot, OnlineOp::Away, OnlineAwayMessage{slot, seconds});
}

void Referee::WatchLines() {
    for (int slot : {0, 1})
        if (IsPerson(slot) && stage == Stage::Playing && now - lines[size_t(slot)].heard > LongestSilence) GoAway(slot);
    if (Absent(0) && Absent(1)) {
        const double both = std::max(lines[0].awaySince, lines[1].awaySince);
        if (now - both >= terms.config.reconnect_grace) Cancel("both_away");
        return;
    }
    for (int slot : {0, 1})
        if (Absent(slot) && AwayLeft(slot) <= 0)
            return stage == Stage::Loading ? Cancel("opponent_away") : Forfeit(slot);
}

/// Time in which both were away counts for neither: it was a network outage, not their choice.
void Referee::ComeBack(int slot) {
    Line &line = lines[size_t(slot)], &other = lines[size_t(1 - slot)];
    if (!line.away) return;
    const double both = other.away ? now - std::max(line.awaySince, other.awaySince) : 0;
    other.awaySince += both;
    line.away = false;
    line.awayBefore += now - line.awaySince - both;
    phones.Tell(1 - slot, OnlineOp::Back);
}

/// The phone may have missed that the other one disconnected or came back.
void Referee::TellOfOther(int slot) {
    if (stage >= Stage::Settling) return;
    if (Absent(1 - slot))
        TellAway(1 - slot);
    else if (lines[size_t(slot)].toldAway)
        phones.Tell(slot, OnlineOp::Back);
}

void Referee::Return(int slot, bool fresh) {
    if (!IsPerson(slot)) return;
    Line& line = lines[size_t(slot)];
    line.open = true;
    line.heard = now;
    if (stage < Stage::Settling) ComeBack(slot);
    CatchUp(slot, fresh);
    TellOfOther(slot);
}

/// Sends everything that the phone may have missed, in the usual order.
void Referee::CatchUp(int slot, bool fresh) {
    if (fresh) {
        lines[size_t(slot)].waiting.clear();  // a restarted game knows nothing of these reports
        turns.Forget(slot);
    }
    if (fresh || (stage != Stage::Over && !lines[size_t(slot)].ready)) Start(slot);
    if (stage == Stage::Loading) return;
    if (stage != Stage::Over) phones.Tell(slot, OnlineOp::Kickoff);
    if (stage == Stage::Lineups) return;
    for (const LineupMessage& lineup : CheckedLineups()) phones.Tell(slot, OnlineOp::LineupRelay, lineup);
    if (stage == Stage::Over) return phones.Tell(slot, OnlineOp::End, ends[size_t(slot)]);
    OnlineSyncMessage sync = turns.Describe(slot);
    if (stage == Stage::Settling) sync.phase = "settling";
    phones.Tell(slot, OnlineOp::Sync, sync);
}

}  // namespace Vorlane
