#pragma once
#include <optional>
#include <string>

#include "save/DurableFile.h"
#include "save/PendingProfiles.h"
#include "save/SaveData.h"

namespace Vorlane {

/// The player's data on this phone: one record in memory and in "savedata.json". It follows the signed-in account and
/// is merged with the account's cloud copy.
///
/// Call Write after changing the record. If the game is killed, the next start has the last written state or the one
/// before. Progress that the cloud hasn't confirmed survives sign-outs, lost answers, changes on other phones and a
/// server that lost its data.
class PlayerSave {
public:
    explicit PlayerSave(Files::Path folder);

    SaveData& Data() { return data; }
    const SaveData& Data() const { return data; }
    /// Reads the file. If it is unreadable, the device credential is still recovered, and with it the account.
    void Load();
    bool Write();
    /// Whether the next start will find the device credential; saves it if necessary.
    bool KeepsCredential() { return data.diviceID == storedCredential || Write(); }
    /// The storage refuses every change: the next start will open the account that the player has left.
    bool KeepsLeftAccount() { return !storedCredential.empty() && !KeepsCredential(); }

    // --- account ---

    /// Signs the account out on this phone; its unsent progress is kept for its next sign-in.
    void ForgetAccount();
    /// Switches to the account that signs in. Does nothing if the record already belongs to it.
    void SwitchToAccount(const std::string& userId);
    /// Removes everything that a deleted account left on this phone.
    void EraseAccount(const std::string& userId);

    // --- cloud copy: read it and call MergeCloud. If that returns true, upload what PrepareUpload returns, then call
    // ConfirmUpload ---

    /// Merges the cloud's profile, if there is one, into this phone's. True when the cloud lacks something.
    bool MergeCloud(const std::optional<CloudProfile>& cloud);
    CloudProfile PrepareUpload();
    /// `sent` has reached the cloud. Later changes count as unsent again.
    void ConfirmUpload(const CloudProfile& sent);
    bool Unsent() const;

private:
    bool StoreUnsent() const;
    void SignOut();
    void EraseRecord();
    void RestoreUnsent();
    Files::Path CredentialFile() const { return folder / "device-credential"; }
    void BackUpCredential() const;
    std::string CredentialBackup() const;
    std::optional<ProfileData> FindCommonState(const CloudProfile& cloud);
    void UpdateBaseline(const CloudProfile& cloud);

    const Files::Path folder;
    const DurableFile file;
    const PendingProfiles pending;
    SaveData data;
    std::string storedCredential;
};

}  // namespace Vorlane
