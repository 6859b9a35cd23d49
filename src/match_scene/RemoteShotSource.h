#pragma once
// The other phone's side of an online match. The online driver puts in the shots, pictures and results that it
// receives; the runner takes them out when their time comes. What belongs to a shot that is over is dropped.

#include <compare>
#include <deque>
#include <vector>

#include "engine/Component.h"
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
    void EnqueueShot(const ShotCommand& command) { pendingShots.push_back(command); }
    void EnqueueTurnResult(TurnResult result) { pendingResults.push_back(std::move(result)); }
    void EnqueueFrame(TurnFrame frame);

    // --- played ---
    bool TryTakeShot(ShotCommand& command) override;
    void OnTurnStarted(int) override {}
    void OnTurnEnded() override {}
    /// From here on `Frames` are that shot's.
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
    void File(TurnFrame frame);

    int playerSlot = 1;
    std::deque<ShotCommand> pendingShots;
    std::deque<TurnResult> pendingResults;
    std::vector<TurnFrame> frames, queuedFrames;  // of the current shot; of later ones, as they came
    ShotKey current;
};

}  // namespace Vorlane::Match::Runtime
