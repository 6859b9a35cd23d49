#pragma once
#include <optional>
#include <string>

#include "save/DurableFile.h"
#include "save/PendingProfiles.h"
#include "save/SaveData.h"

namespace Vorlane {

/// The player's data on this phone: one record in memory and in "savedata.json", which follows the signed-in account
/// and is brought together with the account's cloud copy.
///
/// Whoever changes the record calls Write. Kill the game at any moment: the next start has the last written state, or
/// the one before. Progress that the cloud hasn't confirmed survives sign-outs, lost answers, other phones and a server
/// that forgot.
class PlayerSave {
public:
    explicit PlayerSave(Files::Path folder);

    SaveData& Data() { return data; }
    const SaveData& Data() const { return data; }
    /// Reads the file. From an unreadable one the device credential remains, and with it the account.
    void Load();
    bool Write();
    /// Whether the next start will find the device credential. Writes it where it isn't stored yet.
    bool KeepsCredential() { return data.diviceID == storedCredential || Write(); }

    // --- whose it is ---

    /// The phone forgets the signed-in account; its unsent progress waits for the next sign-in.
    void ForgetAccount();
    /// An account signs in. Nothing happens when the record is its own already.
    void TakeAccount(const std::string& userId);
    /// The account was deleted for good, with all that it left on this phone.
    void EraseAccount(const std::string& userId);

    // --- the cloud copy: read it and Absorb; if that says so, write there what Prepare gives, and Confirm ---

    /// Brings the profile together with the cloud's, none if nothing is there. True when the cloud lacks something.
    bool Absorb(const std::optional<CloudProfile>& cloud);
    CloudProfile Prepare();
    /// It has arrived. Later changes are unsent again.
    void Confirm(const CloudProfile& sent);
    bool Unsent() const;

private:
    bool KeepUnsent() const;
    void RestoreUnsent();
    void KeepCredential() const;
    std::string KeptCredential() const;
    std::optional<ProfileData> CommonWith(const CloudProfile& cloud);
    void Rebase(const CloudProfile& cloud);

    const Files::Path folder;
    const DurableFile file;
    const PendingProfiles pending;
    SaveData data;
    std::string storedCredential;
};

}  // namespace Vorlane
