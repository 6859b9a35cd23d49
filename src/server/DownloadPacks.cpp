/*
 * Reads packs.json and the pictures it names from one folder, and keeps in memory which packs
 * phones are offered and which file has which checksum. A load builds new Contents from the list,
 * pack by pack, and swaps them in at the end, so that readers see either the old or the new ones.
 * Checksums are cached by file name and stamp, so unchanged pictures aren't hashed again. Reloads
 * run one at a time under reloadMutex, while lookups take contentsMutex alone and briefly.
 */
#include "server/DownloadPacks.h"

#include <algorithm>

#include "base/Hash.h"
#include "base/Log.h"
#include "base/PictureHeader.h"
#include "server/ServerSettings.h"

namespace Vorlane {

struct ListedFile {
    std::string file, mediaId;

    VORLANE_RECORD(file, mediaId)
};
struct ListedPack {
    std::string id, title;
    std::vector<std::string> itemIds;
    std::vector<ListedFile> files;

    VORLANE_RECORD(id, title, itemIds, files)
};
struct PackList {
    std::vector<ListedPack> packs;

    VORLANE_RECORD(packs)
};

constexpr std::string_view CardPack = "card:";
constexpr const char* ListFile = "packs.json";
constexpr std::chrono::seconds PictureCheckInterval{1}, RetryInterval{20};

static std::string Unusable(const std::string& file) {
    // LargestFile is in bytes: shifted by 20 bits, 8388608 becomes 8.
    return file + " isn't a PNG or JPEG of at most " + std::to_string(DownloadedPicture::LongestSide) +
           " pixels a side and " + std::to_string(DownloadedPicture::LargestFile >> 20) +
           " MB, or has print colours (CMYK)";
}

// A folder that doesn't exist isn't taken for an empty one: is_empty then sets the error, and Load
// throws because it can't read the list. With an empty folder, listStamp stays all zero, so a list
// that arrives later counts as a change.
DownloadPacks::DownloadPacks(Files::Path given) : folder(std::move(given)) {
    std::error_code missing;
    if (std::filesystem::is_empty(folder, missing) && !missing) {
        LogWarning("[Downloads] " + folder.string() + " is still empty");
        return;
    }
    // Taken before the list is read, so that a write during Load shows up as a change at the next
    // check.
    listStamp = StampOf(ListFile);
    Load();
    if (!contents.unusable.empty()) throw SettingsError(Unusable(contents.unusable));
}

DownloadPacks::Stamp DownloadPacks::StampOf(const std::string& file) const {
    std::error_code missing;
    const auto written = std::filesystem::last_write_time(folder / file, missing);
    if (missing) return {};
    return {written, std::filesystem::file_size(folder / file, missing)};
}

// Looks at the files at most once a second, and answers false in between. Listed files that were
// missing are in `pictures` with a zero stamp, so their arrival counts as a change too.
bool DownloadPacks::PicturesChanged() {
    const auto now = std::chrono::steady_clock::now();
    if (now < picturesCheckedAt + PictureCheckInterval) return false;
    picturesCheckedAt = now;
    return std::ranges::any_of(pictures, [&](const auto& known) { return StampOf(known.first) != known.second.stamp; });
}

/// A list with mistakes, perhaps still being written, changes nothing.
void DownloadPacks::ReloadIfChanged() {
    const std::unique_lock lock(reloadMutex, std::try_to_lock);
    if (!lock) return;  // another thread is reloading
    const Stamp stamp = StampOf(ListFile);
    const auto now = std::chrono::steady_clock::now();
    const bool missing = stamp == Stamp();
    // An unchanged list is loaded again when a picture has changed or a retry is due. A list that
    // disappears is reported once, when its stamp turns to zero, and isn't tried again until it's
    // back.
    if (stamp == listStamp && (missing || (now < retryAt && !PicturesChanged()))) return;
    listStamp = stamp;
    try {
        retryAt = TimePoint::max();
        Load();
        if (!contents.unusable.empty())
            LogWarning("[Downloads] the server's next start will fail because of " + contents.unusable);
    } catch (const SettingsError& e) {
        retryAt = now + RetryInterval;  // perhaps only its permissions are wrong, which doesn't change the stamp
        LogWarning(std::string("[Downloads] the previous list stays in use, but the server's next start will fail: ") +
                   e.what());
    }
}

void DownloadPacks::Load() {
    // Otherwise a deleted picture that is no longer listed would count as a change forever.
    std::erase_if(pictures, [&](const auto& known) { return StampOf(known.first) != known.second.stamp; });
    const auto text = Files::ReadText(folder / ListFile);
    if (!text) throw SettingsError((folder / ListFile).string() + " can't be read");
    const auto list = SettingsFile(ListFile, *text).Read<PackList>();
    Contents reloaded;
    for (const ListedPack& pack : list.packs) AddPack(pack, reloaded);
    const std::lock_guard contentsLock(contentsMutex);
    contents = std::move(reloaded);
}

const DownloadPacks::Picture& DownloadPacks::ReadPicture(const std::string& file) {
    Picture& picture = pictures[file];
    const Stamp now = StampOf(file);
    // An empty checksum is never taken from the cache: a file that only lacked permissions can
    // become readable with the same stamp.
    if (now == picture.stamp && !picture.sha256.empty()) return picture;
    const auto bytes = Files::ReadBytes(folder / file);
    picture = {now, bytes ? Sha256(*bytes) : "", bytes && DownloadedPicture::CanBeShown(*bytes)};
    return picture;
}

/// Otherwise phones would delete the whole pack because of one new picture. Files that were overwritten can't be
/// downloaded any more.
void DownloadPacks::KeepPrevious(const std::string& id, Contents& reloaded) {
    // Reading `contents` needs no contentsMutex here: just Load replaces it, and this runs within
    // Load.
    const auto pack = std::ranges::find(contents.packs, id, &ResourcePack::id);
    if (pack == contents.packs.end()) return;
    for (const PackFile& file : pack->files) {
        const auto known = contents.files.find(file.sha256);
        if (known == contents.files.end()) continue;
        // The path becomes the file name again, which is the key in `pictures`. After an overwrite
        // the checksum differs, and the pack stays listed without a path for that file.
        if (ReadPicture(known->second.lexically_relative(folder).string()).sha256 == file.sha256)
            reloaded.files.insert(*known);
    }
    reloaded.packs.push_back(*pack);
}

/// Phones drop a pack with a missing file, so it isn't offered.
void DownloadPacks::AddPack(const ListedPack& listed, Contents& reloaded) {
    ResourcePack pack{.id = listed.id, .title = listed.title, .itemIds = listed.itemIds};
    for (const ListedFile& file : listed.files) {
        const auto& [stamp, sha256, canBeShown] = ReadPicture(file.file);
        if (sha256.empty()) return LogWarning("[Downloads] " + listed.id + " lacks " + file.file);
        if (!canBeShown) {
            reloaded.unusable = file.file;
            LogWarning("[Downloads] " + Unusable(file.file));
            return KeepPrevious(listed.id, reloaded);
        }
        // Files with the same content share one entry. The url contains the checksum, so a changed
        // picture gets a new one.
        reloaded.files[sha256] = folder / file.file;
        pack.files.push_back({.url = "/media/" + sha256,
                              .sha256 = sha256,
                              .mediaId = file.mediaId,
                              .bytes = int64_t(stamp.bytes),
                              .cardMedia = listed.id.starts_with(CardPack)});
    }
    reloaded.packs.push_back(std::move(pack));
}

std::vector<ResourcePack> DownloadPacks::Packs() {
    const std::lock_guard lock(contentsMutex);
    return contents.packs;
}

std::optional<CardArt> DownloadPacks::ArtOf(const std::string& cardId) {
    // For the card "x7", this looks for the pack "card:x7" and takes its first picture.
    for (const ResourcePack& pack : Packs())
        if (pack.id == std::string(CardPack) + cardId && !pack.files.empty())
            return CardArt{pack.files[0].url, pack.files[0].sha256, pack.files[0].bytes};
    return {};
}

std::optional<Files::Path> DownloadPacks::Find(const std::string& sha256) {
    const std::lock_guard lock(contentsMutex);
    const auto known = contents.files.find(sha256);
    return known == contents.files.end() ? std::nullopt : std::optional(known->second);
}

}  // namespace Vorlane
