#pragma once
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>

#include "engine/TaskTools.h"
#include "engine/Texture.h"
#include "protocol/Downloads.h"

namespace Vorlane {

struct DownloadTrouble {
    enum Trouble { None, Interrupted, Damaged, Stopped, NoRoom, Gone };
};

/// All downloaded files, each named by its SHA-256 checksum: The<PackFiles>(). The checksum is verified after the
/// download and again on every read. Card pictures have a folder of their own, since they are also downloaded one by
/// one; when it grows too large, the oldest are deleted.
class PackFiles {
public:
    static constexpr int64_t Largest = 128 << 20;

    /// Whether the file's address, size and checksum are acceptable.
    static bool Valid(const PackFile& file);

    PackFiles();
    std::filesystem::path PathOf(const PackFile& file) const;
    bool Has(const PackFile& file) const { return SizeOf(file) > 0; }
    int64_t SizeOf(const PackFile& file) const;  // 0 if it is missing or has the wrong size
    /// Downloads the file and keeps it if its checksum is right. An interrupted download continues later. Only a pause
    /// without new bytes counts as a timeout; `progress` gets the number of received bytes a few times a second.
    Task<DownloadTrouble::Trouble> Fetch(PackFile file, CancelToken stop = {},
                                         std::function<void(int64_t received)> progress = {}) const;
    /// Null when it is missing, damaged or not a picture that this phone can show. A damaged file is deleted, so that
    /// it can be downloaded again.
    std::shared_ptr<Sprite> Picture(const PackFile& file, Texture::Options options);
    /// Sets the checksums of the current packs and deletes files that have been in none for two weeks: a pack may be
    /// missing by mistake, and players shouldn't have to download it again. `TrimCards` keeps card pictures that are in
    /// a pack.
    void KeepPacks(std::set<std::string> checksums);
    /// Deletes the oldest card pictures that are in no pack until all of them fit into `mostBytes`. Keeps `latest`.
    void TrimCards(int64_t mostBytes, const PackFile& latest) const;

private:
    Task<bool> Verify(PackFile file, std::filesystem::path download) const;

    const std::filesystem::path packs, cards;
    std::set<std::string> inPacks;
    std::map<std::string, std::weak_ptr<Sprite>> pictures;  // by checksum, while they are in use
    std::set<std::string> unusable;  // checksums of complete files that can't be shown: others wouldn't be better
};

}  // namespace Vorlane
