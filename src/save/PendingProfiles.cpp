/*
 * Maps each account to its own DurableFile, through which entries are stored, found and deleted.
 */
#include "save/PendingProfiles.h"

#include "base/Hash.h"
#include "base/Text.h"

namespace Vorlane {

DurableFile PendingProfiles::FileOf(const std::string& owner) const {
    // The owner is captured by value because the DurableFile keeps this check after FileOf
    // returns. An entry naming another owner counts as invalid.
    const auto isOwners = [owner](std::string_view text) {
        const auto pending = FromJson<PendingProfile>(text);
        return pending && pending->owner == owner;
    };
    // Hashing turns any owner id into a valid file name of fixed length.
    return DurableFile(folder / (ToUpper(Sha256(owner)) + ".json"), isOwners);
}

bool PendingProfiles::Put(const PendingProfile& pending) const {
    return FileOf(pending.owner).Save(ToJson(pending));
}

std::optional<PendingProfile> PendingProfiles::Find(const std::string& owner) const {
    const auto content = FileOf(owner).Load();
    return content.state == DurableFile::State::Good ? FromJson<PendingProfile>(content.text) : std::nullopt;
}

void PendingProfiles::Forget(const std::string& owner) const {
    if (!owner.empty()) FileOf(owner).Delete(DurableFile::Part::Everything);
}

}  // namespace Vorlane
