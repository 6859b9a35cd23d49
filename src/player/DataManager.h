#pragma once
#include <string>

#include "base/Outcome.h"
#include "engine/Task.h"
#include "save/Profile.h"

namespace Vorlane {

/// The player's profile in the running game: `The<DataManager>()`. Screens and matches read it and change it in place,
/// then call SaveGame. It is the same record that the save file and the cloud keep.
class DataManager : public Tracked {
public:
    DataManager();

    /// Null while nobody is signed in, and during a change of account.
    ProfileData* ProfilActu() const;
    bool IsSaveLoaded() const { return loaded; }
    Event<> OnSaveLoaded;   // a profile has become the active one
    Event<> OnSaveChanged;  // its content changed: here, or on another phone

    /// Makes the signed-in account's profile the active one, with what the cloud knows of it. Without any, it is a new
    /// one that has no team yet. Fails only without a server and without a profile on this phone.
    Task<Outcome> InitLocalAndCloud();
    /// On the disk before it returns; in the cloud when the task ends well, or else with the next save.
    Task<Outcome> SaveGame();

    /// A new player's profile, with the tutorial ahead: the next start finds it with its account. Null unless an
    /// account is signed in.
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
