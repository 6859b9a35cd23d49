#pragma once
#include "base/Outcome.h"
#include "engine/TaskTools.h"
#include "save/PlayerSave.h"

namespace Vorlane {

/// The running game's save: `The<GameSave>()`. It changes hands with the signed-in account by itself, and brings the
/// profile together with the account's cloud copy whenever somebody asks for it.
class GameSave : public Tracked, public PlayerSave {
public:
    GameSave();

    /// Exchanges are made one after another; whoever asks before one has begun gets that one's end. Offline, or after
    /// any other failure, everything remains here and goes with the next.
    Task<Outcome> Sync();
    /// The profile may have changed: another phone's progress came in, or the account is another.
    Event<> Changed;

private:
    void FollowAccount();
    Task<Outcome> SyncInTurn();
    Task<Outcome> Exchange();

    TaskGate turns;
    Task<Outcome> waiting;  // the exchange that hasn't begun yet
    bool begun = false;
};

}  // namespace Vorlane
