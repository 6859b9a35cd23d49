#include "save/PlayerSave.h"

#include <algorithm>

#include "base/Hash.h"
#include "base/Log.h"
#include "save/ProfileMerge.h"

namespace Vorlane {
namespace fs = std::filesystem;
namespace {

constexpr size_t MostSent = 4;  // older ones would have appeared in the cloud by now
constexpr size_t MarkLength = 12;

bool IsSave(std::string_view text) {
    return SaveData::FromText(text).has_value();
}

/// Only deletes a picture in the game's folder: others belong to the player.
void DeletePictureInside(const Files::Path& folder, const std::string& picture) {
    if (picture.empty()) return;
    std::error_code ignored;
    const auto file = fs::weakly_canonical(picture, ignored);
    const auto inside = file.lexically_relative(fs::weakly_canonical(folder, ignored));
    if (!inside.empty() && *inside.begin() != ".." && fs::is_regular_file(file, ignored)) fs::remove(file, ignored);
}

}  // namespace

PlayerSave::PlayerSave(Files::Path folder)
    : folder(std::move(folder)),
      file(this->folder / "savedata.json", IsSave),
      pending(this->folder / "pending-profiles-v1") {}

void PlayerSave::Load() {
    const auto content = file.Load();
    if (content.state == DurableFile::State::Good) {
        data = *SaveData::FromText(content.text);
        storedCredential = data.diviceID;
        pending.Forget(data.cloudUserId);  // left over from a crash between two steps; the save file is newer
        return;
    }
    if (content.state == DurableFile::State::Unreadable)
        LogWarning("[LocalSave] Aucune sauvegarde locale lisible. Les fichiers sont conservés.");
    data = {};
    data.diviceID = storedCredential = CredentialBackup();
}

bool PlayerSave::Write() {
    BackUpCredential();
    if (!file.Save(data.Text())) return false;
    storedCredential = data.diviceID;
    return true;
}

// The credential has a second copy in a file that rarely changes: without it, a player who has neither email nor
// password could never sign in to the account again.
void PlayerSave::BackUpCredential() const {
    if (!data.diviceID.empty() && data.diviceID != CredentialBackup())
        Files::WriteAtomically(CredentialFile(), data.diviceID);
}

std::string PlayerSave::CredentialBackup() const {
    return Files::ReadText(CredentialFile()).value_or("");
}

void PlayerSave::ForgetAccount() {
    if (!StoreUnsent()) {
        EraseRecord();  // makes room
        StoreUnsent();
    }
    SignOut();
}

/// On a full disk, the old record is erased first. Otherwise the next start would sign in with it again.
void PlayerSave::SignOut() {
    data = SaveData::SignedOut(data);
    if (!Write()) {
        EraseRecord();
        Write();
    }
    file.Delete(DurableFile::Part::BackupsAndUnreadable);
}

void PlayerSave::EraseRecord() {
    const bool gone = file.Delete(DurableFile::Part::Everything);
    if (Files::Erase(CredentialFile()) && gone) storedCredential.clear();
}

void PlayerSave::SwitchToAccount(const std::string& userId) {
    if (userId.empty() || data.Owns(userId)) return;
    StoreUnsent();
    const bool hadOwner = !data.cloudUserId.empty();  // otherwise the backups of an unreadable save may still be needed
    data = SaveData::ForAccount(data, userId);
    RestoreUnsent();
    if (!Write()) return;
    pending.Forget(userId);
    if (hadOwner) file.Delete(DurableFile::Part::Backups);
}

void PlayerSave::EraseAccount(const std::string& userId) {
    pending.Forget(userId);
    if (!data.Owns(userId)) return;
    if (data.savedProfiles) DeletePictureInside(folder, data.savedProfiles->avatarPath);
    SignOut();
}

/// False when the disk is full.
bool PlayerSave::StoreUnsent() const {
    return !data.HasClub() || !Unsent() ||
           pending.Put({data.cloudUserId, *data.savedProfiles, data.cloudBaseline, data.cloudSent});
}

void PlayerSave::RestoreUnsent() {
    auto kept = pending.Find(data.cloudUserId);
    if (!kept) return;
    data.savedProfiles = std::move(kept->profile);
    data.cloudBaseline = std::move(kept->baseline);
    data.cloudSent = std::move(kept->sent);
}

bool PlayerSave::Unsent() const {
    if (!data.savedProfiles || data.cloudUserId.empty()) return false;
    const auto baseline = FromJson<ProfileData>(data.cloudBaseline);
    return !baseline || *baseline != *data.savedProfiles;
}

bool PlayerSave::MergeCloud(const std::optional<CloudProfile>& cloud) {
    if (!cloud) return data.savedProfiles.has_value();  // if the server lost it, it gets it back
    const auto common = FindCommonState(*cloud);
    if (data.savedProfiles)
        *data.savedProfiles = Merge(common ? &*common : nullptr, *data.savedProfiles, *cloud);
    else
        data.savedProfiles = *cloud;
    UpdateBaseline(*cloud);
    Write();
    return Unsent();
}

/// The newest state of this phone that the cloud's profile contains.
std::optional<ProfileData> PlayerSave::FindCommonState(const CloudProfile& cloud) {
    const auto arrived = std::find_if(data.cloudSent.rbegin(), data.cloudSent.rend(),
                                      [&](const SentProfile& sent) { return cloud.Holds(sent.mark); });
    if (arrived != data.cloudSent.rend()) {
        auto profile = FromJson<ProfileData>(arrived->profile);
        data.cloudSent.erase(data.cloudSent.begin(), arrived.base());  // the next baseline covers these
        return profile;
    }
    auto baseline = FromJson<CloudProfile>(data.cloudBaseline);
    if (!baseline || !cloud.Follows(*baseline)) return {};
    return std::move(*baseline);
}

/// The new baseline: the cloud's profile, plus the marks that only the old baseline had.
void PlayerSave::UpdateBaseline(const CloudProfile& cloud) {
    CloudProfile baseline = cloud;
    if (auto before = FromJson<CloudProfile>(data.cloudBaseline)) {
        std::erase_if(before->saves, [&](const std::string& mark) { return cloud.Holds(mark); });
        baseline.saves = std::move(before->saves);
        for (const std::string& mark : cloud.saves) baseline.Mark(mark);
        baseline.saveCount = std::max(before->Count(), cloud.Count());
    }
    data.cloudBaseline = ToJson(baseline);
}

CloudProfile PlayerSave::PrepareUpload() {
    CloudProfile sending{*data.savedProfiles};
    if (const auto baseline = FromJson<CloudProfile>(data.cloudBaseline)) {
        sending.saves = baseline->saves;
        sending.saveCount = baseline->saveCount;
    }
    const std::string mark = NewGuid().substr(0, MarkLength);
    sending.Mark(mark);
    data.cloudSent.push_back({mark, ToJson(*data.savedProfiles)});
    if (data.cloudSent.size() > MostSent) data.cloudSent.erase(data.cloudSent.begin());
    Write();  // saved before sending: the game may be killed before the answer
    return sending;
}

void PlayerSave::ConfirmUpload(const CloudProfile& sent) {
    data.cloudBaseline = ToJson(sent);
    data.cloudSent.clear();
    Write();
}

}  // namespace Vorlane
