/*
 * Translates the events of one match simulation into statistics events and passes them to the
 * `send` callback. The first sign of play starts the session, and either the match's end or the
 * destructor closes it, so a started match gets one closing event. The events share the mode,
 * opponent, connection and a run id, which ties them together.
 */
#include "telemetry/MatchAnalyticsSession.h"

#include <algorithm>

#include "base/Hash.h"
#include "match/Powers.h"

namespace Vorlane {

using namespace Match;

namespace {

std::string OpponentOf(OpponentKind kind) {
    return kind == OpponentKind::Ai ? "ai" : kind == OpponentKind::Remote ? "human_remote" : "human_local";
}

// A planned mode counts only if it is in this list; otherwise the opponent decides. An unlisted
// "cup" becomes "ai" against the computer and "unknown" against a remote player.
std::string ModeOf(const std::string& planned, OpponentKind kind) {
    for (const char* known : {"ranked", "tournament", "friendly", "tutorial", "adventure", "training"})
        if (planned == known) return planned;
    return kind == OpponentKind::Ai ? "ai" : kind == OpponentKind::LocalHotSeat ? "local_multiplayer" : "unknown";
}

std::string NameOf(MatchResult result) {
    return result == MatchResult::Win ? "Win" : result == MatchResult::Loss ? "Loss" : "Draw";
}

}  // namespace

MatchAnalyticsSession::MatchAnalyticsSession(MatchSimulation& simulation, const std::string& plannedMode, Send send,
                                             std::function<double()> clock)
    : simulation(simulation),
      send(std::move(send)),
      clock(std::move(clock)),
      mode(ModeOf(plannedMode, simulation.Context().opponentKind)),
      opponent(OpponentOf(simulation.Context().opponentKind)),
      connection(simulation.externalClock ? "online" : "offline"),
      id(NewGuid()) {
    simulation.PhaseChanged.Add(this, &MatchAnalyticsSession::Follow);
    simulation.MatchEnded.Add(this, &MatchAnalyticsSession::End);
    // Start comes first so that a goal is never logged ahead of "match_start", even if no phase
    // change was seen. It does nothing in a running match.
    simulation.GoalScored.Add(this, [this](int slot, int score) {
        if (finished) return;
        Start();
        Emit("match_goal", {{"side", SideOf(slot)}, {"score", score}});
    });
    simulation.PowerArmed.Add(this, [this](const PowerCommand& command) {
        if (finished) return;
        Start();
        Emit("match_power",
             {{"side", SideOf(command.playerSlot)}, {"power", std::string(PionPower::For(command.power).word)}});
    });
    // The match may already be running, and then no phase change would announce it.
    Follow(simulation.State().phase);
}

// Calls `send` and `clock`, so what they use must still exist here.
MatchAnalyticsSession::~MatchAnalyticsSession() {
    if (started && !finished) Emit("match_exit", {{"duration_ms", Duration()}});
}

void MatchAnalyticsSession::Follow(MatchPhase phase) {
    if (phase != MatchPhase::Idle && phase != MatchPhase::Finished) Start();
}

// The exchange makes repeated calls harmless: phases, goals and powers all come through here.
void MatchAnalyticsSession::Start() {
    if (std::exchange(started, true)) return;
    startedAt = clock();
    Emit("match_start");
}

// A match that never started has no end to log. Setting `finished` silences later goals and
// powers, and the exit event in the destructor.
void MatchAnalyticsSession::End(const MatchOutcome& outcome) {
    if (!started || std::exchange(finished, true)) return;
    Emit("match_end", {{"result", NameOf(outcome.result)},
                       {"goals_for", outcome.goalsFor},
                       {"goals_against", outcome.goalsAgainst},
                       {"turns", outcome.turnsPlayed},
                       {"duration_ms", Duration()}});
}

// The shared parameters follow the event's own.
void MatchAnalyticsSession::Emit(std::string event, std::vector<EventParameter> parameters) {
    const EventParameter context[] = {
        {"match_mode", mode}, {"opponent", opponent}, {"connection", connection}, {"match_run_id", id}};
    parameters.insert(parameters.end(), std::begin(context), std::end(context));
    send(std::move(event), std::move(parameters));
}

std::string MatchAnalyticsSession::SideOf(int slot) const {
    return slot == simulation.Context().localSlot ? "local" : "opponent";
}

// From 10.0 to 12.5 on the clock gives 2500. A clock that went back gives 0, not a negative time.
int64_t MatchAnalyticsSession::Duration() const {
    return std::max<int64_t>(0, int64_t((clock() - startedAt) * 1000));
}

}  // namespace Vorlane
