/*
 * Builds fresh save records that carry over a few chosen values, and turns records into JSON and
 * back. Text and FromText belong together: a missing profile is written as a placeholder with a
 * flag, and reading drops the placeholder again.
 */
#include "save/SaveData.h"

#include "base/Hash.h"

namespace Vorlane {

std::string SaveData::NewDeviceCredential() {
    return "vorl-" + NewGuid();
}

SaveData SaveData::SignedOut(const SaveData& previous) {
    SaveData save;
    save.signedOut = true;
    // A new credential, since the old one could still open the previous player's account.
    save.diviceID = NewDeviceCredential();
    save.CurrentLanguage = previous.CurrentLanguage;
    return save;
}

SaveData SaveData::ForAccount(const SaveData& previous, const std::string& userId) {
    SaveData save;
    save.signedOut = previous.signedOut;
    save.diviceID = previous.diviceID.empty() ? NewDeviceCredential() : previous.diviceID;
    save.CurrentLanguage = previous.CurrentLanguage;
    save.cloudUserId = userId;
    return save;
}

std::string SaveData::Text() const {
    SaveData written = *this;
    // Must be set before the next line fills the profile, after which the absence could no longer
    // be seen.
    written.profileCleared = !savedProfiles;
    if (!written.savedProfiles) written.savedProfiles.emplace();
    return ToJson(written);
}

std::optional<SaveData> SaveData::FromText(std::string_view text) {
    const auto document = JsonDocument::Parse(text);
    if (!document) return {};
    const JsonView root = document->Root();
    if (root["savedProfiles"].IsNull() && root["diviceID"].IsNull())
        return {};  // otherwise any JSON object would count as a save
    auto save = FromJson<SaveData>(text);
    if (save && save->profileCleared) save->savedProfiles.reset();
    return save;
}

}  // namespace Vorlane
