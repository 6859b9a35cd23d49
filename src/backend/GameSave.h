#pragma once
#include "base/Outcome.h"
#include "engine/TaskTools.h"
#include "save/PlayerSave.h"

namespace Vorlane {

/// The running game's save: `The<GameSave>()`. It follows the signed-in account; `Sync` merges the local profile with
/// the account's cloud copy.
class GameSave : public Tracked, public PlayerSave {
public:
    GameSave();

    /// The signed-in account; after an offline start, the one that the save belongs to. May be empty.
    const std::string& AccountId() const;
    /// Removes everything that a deleted account left on this phone: its profile and its preferences.
    void DeleteAccount(const std::string& userId);
    /// Syncs run one after another; callers that wait for the next one share its result. After a failure, changes stay
    /// on the phone and go with the next sync.
    Task<Outcome> Sync();
    /// The profile may have changed: a sync merged another phone's progress, or the account changed.
    Event<> Changed;

private:
    void FollowAccount();
    Task<Outcome> SyncInTurn();
    Task<Outcome> SyncOnce();

    TaskSemaphore turns;
    Task<Outcome> nextSync;  // one that waits for its turn
    bool turnCame = false;   // the sync just started didn't have to wait
};

}  // namespace Vorlane
