/*
 * Hands out relayed data once the match has reached its place, judged by turn and then by shot
 * within the turn. Shots and powers share one queue, so a move in front holds back those behind
 * it, and goals are likewise taken from the front. `KeepFramesOf` chooses the current shot; frames
 * of later shots wait in `queuedFrames` until it is called for them. Results are looked up by
 * their exact turn and shot, in whatever order they came.
 */
#include "match_scene/RemoteShotSource.h"

#include <algorithm>

namespace Vorlane::Match::Runtime {

void RemoteShotSource::Clear() {
    pendingMoves.clear();
    pendingGoals.clear();
    pendingResults.clear();
    frames.clear();
    queuedFrames.clear();
    current = {};
    turn = -1;
}

bool RemoteShotSource::Holds(int turnIndex, int shotIndex) const {
    const auto ofTurn = [=](const auto& move) {
        return std::visit([=](const auto& made) { return made.turnIndex == turnIndex; }, move);
    };
    return std::ranges::any_of(pendingMoves, ofTurn) ||
           (!pendingGoals.empty() && KeyOf(pendingGoals.front().result) <= ShotKey{turnIndex, shotIndex});
}

// ---- Moves

template <class Move>
bool RemoteShotSource::TryTake(Move& move) {
    move = {};
    if (pendingMoves.empty()) return false;
    Move* next = std::get_if<Move>(&pendingMoves.front());
    // Before the first turn, `turn` is -1 and a move of any turn passes. With `turn` 4, a move of
    // turn 5 stays in front, while one of turn 3 or 4 is taken.
    if (!next || (turn >= 0 && next->turnIndex > turn)) return false;
    move = std::move(*next);
    pendingMoves.pop_front();
    return true;
}

bool RemoteShotSource::TryTakeShot(ShotCommand& command) {
    return TryTake(command);
}

bool RemoteShotSource::TryTakePower(PowerCommand& command) {
    return TryTake(command);
}

bool RemoteShotSource::TryTakeGoal(int turnIndex, int shotIndex, TurnResult& result, int& scorerPionId) {
    // At (4, 0), a goal of (3, 2) is due, but one of (4, 1) stays queued.
    if (pendingGoals.empty() || ShotKey{turnIndex, shotIndex} < KeyOf(pendingGoals.front().result)) return false;
    result = std::move(pendingGoals.front().result);
    scorerPionId = pendingGoals.front().scorer;
    pendingGoals.pop_front();
    return true;
}

// ---- Frames

void RemoteShotSource::EnqueueFrame(TurnFrame frame) {
    if (frame.poses.empty() || KeyOf(frame) < current) return;
    if (KeyOf(frame) == current)
        InsertByTime(std::move(frame));
    else
        queuedFrames.push_back(std::move(frame));
}

/// Inserts by time; frames of the same time stay in order of arrival.
void RemoteShotSource::InsertByTime(TurnFrame frame) {
    const auto later = std::ranges::upper_bound(frames, frame.t, {}, &TurnFrame::t);
    frames.insert(later, std::move(frame));
}

void RemoteShotSource::KeepFramesOf(int turnIndex, int shotIndex) {
    const ShotKey next{turnIndex, shotIndex};
    // A repeated call for the same shot keeps the frames already collected.
    if (next != current) frames.clear();
    current = next;
    for (TurnFrame& frame : queuedFrames)
        if (KeyOf(frame) == current) InsertByTime(std::move(frame));
    // Removes the entries just moved out, together with older shots. With (3, 1) current, frames
    // of (3, 0) go and those of (4, 0) wait.
    std::erase_if(queuedFrames, [this](const TurnFrame& frame) { return KeyOf(frame) <= current; });
}

// ---- Results

bool RemoteShotSource::HasTurnResult(int turnIndex, int shotIndex) const {
    const ShotKey wanted{turnIndex, shotIndex};
    return std::ranges::any_of(pendingResults, [&](const TurnResult& result) { return KeyOf(result) == wanted; });
}

bool RemoteShotSource::TryTakeTurnResult(int turnIndex, int shotIndex, TurnResult& result) {
    const ShotKey wanted{turnIndex, shotIndex};
    // Older results go even if the wanted one hasn't arrived yet.
    std::erase_if(pendingResults, [&](const TurnResult& waiting) { return KeyOf(waiting) < wanted; });
    const auto own = std::ranges::find_if(pendingResults, [&](const TurnResult& r) { return KeyOf(r) == wanted; });
    if (own == pendingResults.end()) return false;
    result = std::move(*own);
    pendingResults.erase(own);
    return true;
}

}  // namespace Vorlane::Match::Runtime
