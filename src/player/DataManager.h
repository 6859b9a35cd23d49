#pragma once
#include <string>

#include "base/Outcome.h"
#include "engine/Task.h"
#include "save/Profile.h"

namespace Vorlane {

/// The player's active profile: `The<DataManager>()`. Screens and matches read it and change it in place, then call
/// SaveGame. The save file and the cloud store the same record.
class DataManager : public Tracked {
public:
    DataManager();

    /// Null while nobody is signed in, and during a change of account.
    ProfileData* ProfilActu() const;
    /// The active player has finished the registration.
    bool HasClub() const;
    bool IsSaveLoaded() const { return loaded; }
    Event<> OnSaveLoaded;   // a profile has become the active one
    Event<> OnSaveChanged;  // its content changed: here, or on another phone

    /// Loads the signed-in account's profile and merges its cloud copy. An account without one gets a new profile that
    /// has no team yet. Fails only when the cloud can't be read and this phone has no profile.
    Task<Outcome> InitLocalAndCloud();
    /// Written to disk before it returns. On success it is in the cloud too; otherwise it goes with the next save.
    Task<Outcome> SaveGame();

    /// Creates and saves a new player's profile, with the tutorial still to do. Null if the save doesn't belong to the
    /// signed-in account.
    ProfileData* CreateProfile(std::string nickname, int team);
    /// Draws the next opponent among the other teams.
    void GenerateRandomMatch();

private:
    void FollowAccount(bool samePlayer);
    void SendUnsent();
    void Activate();

    bool loaded = false;
};

}  // namespace Vorlane
