#pragma once
#include <optional>
#include <string>
#include <vector>

#include "save/DurableFile.h"
#include "save/SaveData.h"

namespace Vorlane {

/// Progress that an account made on this phone and that its cloud copy hasn't confirmed yet.
struct PendingProfile {
    std::string owner;
    ProfileData profile;
    std::string baseline;
    std::vector<SentProfile> sent;

    VORLANE_RECORD(owner, profile, baseline, sent)
};

/// Stores such progress while another account, or none, uses the phone: one small file per account. An entry is only
/// used while the save file belongs to another account.
class PendingProfiles {
public:
    explicit PendingProfiles(Files::Path folder) : folder(std::move(folder)) {}

    bool Put(const PendingProfile& pending) const;
    std::optional<PendingProfile> Find(const std::string& owner) const;
    void Forget(const std::string& owner) const;

private:
    DurableFile FileOf(const std::string& owner) const;

    const Files::Path folder;
};

}  // namespace Vorlane
