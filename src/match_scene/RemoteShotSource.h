#pragma once
// Queues what the online driver receives from the other phone until the runner is ready to play it. Shots and powers
// stay in order, and a goal waits for its shot. Frames and results of past shots are dropped.

#include <compare>
#include <deque>
#include <variant>
#include <vector>

#include "engine/Component.h"
#include "match/Powers.h"
#include "match/TurnFrame.h"
#include "match/TurnResult.h"
#include "match_scene/IShotSource.h"

namespace Vorlane::Match::Runtime {

class RemoteShotSource : public Component, public IShotSource {
public:
    int PlayerSlot() const override { return playerSlot; }
    void SetPlayerSlot(int slot) { playerSlot = slot; }
    void Clear();

    // --- received ---
    void EnqueueShot(const ShotCommand& command) { pendingMoves.push_back(command); }
    void EnqueuePower(PowerCommand command) { pendingMoves.push_back(std::move(command)); }
    /// `result` says who scored, and in which shot; its poses don't matter.
    void EnqueueGoal(TurnResult result, int scorerPionId) { pendingGoals.push_back({std::move(result), scorerPionId}); }
    void EnqueueTurnResult(TurnResult result) { pendingResults.push_back(std::move(result)); }
    void EnqueueFrame(TurnFrame frame);

    // --- played ---
    /// Whether a move of that turn, or a goal of that shot or an earlier one, is still queued.
    bool Holds(int turnIndex, int shotIndex) const;
    /// False while a power comes first, or while the next shot belongs to a later turn.
    bool TryTakeShot(ShotCommand& command) override;
    bool TryTakePower(PowerCommand& command);
    /// A goal of that shot, or of one before it.
    bool TryTakeGoal(int turnIndex, int shotIndex, TurnResult& result, int& scorerPionId);
    void OnTurnStarted(int turnIndex) override { turn = turnIndex; }
    void OnTurnEnded() override {}
    /// From now on, `Frames` returns that shot's.
    void KeepFramesOf(int turnIndex, int shotIndex);
    const std::vector<TurnFrame>& Frames() const { return frames; }  // by time
    /// Only that shot's own result: an older one that comes too late must not end it.
    bool HasTurnResult(int turnIndex, int shotIndex) const;
    bool TryTakeTurnResult(int turnIndex, int shotIndex, TurnResult& result);

private:
    struct ShotKey {
        int turn = -1, shot = -1;
        auto operator<=>(const ShotKey&) const = default;
    };
    template <class Record>
    static ShotKey KeyOf(const Record& record) {
        return {record.turnIndex, record.shotIndex};
    }
    struct Goal {
        TurnResult result;
        int scorer;
    };
    template <class Move>
    bool TryTake(Move& move);
    void InsertByTime(TurnFrame frame);

    int playerSlot = 1;
    int turn = -1;  // this phone's; -1 before the first
    std::deque<std::variant<ShotCommand, PowerCommand>> pendingMoves;
    std::deque<Goal> pendingGoals;
    std::deque<TurnResult> pendingResults;
    std::vector<TurnFrame> frames, queuedFrames;  // of the current shot; of later ones, in order of arrival
    ShotKey current;
};

}  // namespace Vorlane::Match::Runtime
