#pragma once
#include <chrono>
#include <filesystem>
#include <map>
#include <mutex>
#include <optional>

#include "base/Files.h"
#include "protocol/Downloads.h"

namespace Vorlane {

/// Pictures that phones download, from a folder with a list of them, packs.json. Changes to the list take effect while
/// the server runs. Thread-safe.
///
///     {"packs": [{"id": "stadium:fako", "itemIds": ["stadium_fako"], "files": [{"file": "fako.png"}]}]}
///
/// Pictures are PNG or JPEG files within the limits of DownloadedPicture: phones can't show others.
/// In an emote pack, each file names its emote as "mediaId". The pack "card:" + a card's id holds that card's picture.
class DownloadPacks {
public:
    /// Throws SettingsError when the list has a mistake or is missing, or when a listed picture can't be shown. Only an
    /// empty folder may still lack it.
    explicit DownloadPacks(Files::Path folder);

    /// Reloads the list when it or one of its files has changed: files may arrive after the list. New files are slow to
    /// read; other threads use the previous list meanwhile. Never call it while holding the store's lock.
    void ReloadIfChanged();

    std::vector<ResourcePack> Packs();
    std::optional<CardArt> ArtOf(const std::string& cardId);
    /// The path of the file with this checksum, if a pack contains it.
    std::optional<Files::Path> Find(const std::string& sha256);

private:
    using TimePoint = std::chrono::steady_clock::time_point;
    struct Contents {
        std::vector<ResourcePack> packs;
        std::map<std::string, Files::Path> files;  // by checksum
        std::string unusable;                      // a picture that phones can't show
    };
    /// Identifies a version of a file; all zero when the file is missing.
    struct Stamp {
        std::filesystem::file_time_type written{};
        uintmax_t bytes = 0;

        bool operator==(const Stamp&) const = default;
    };
    struct Picture {
        Stamp stamp;
        std::string sha256;  // empty: it can't be read
        bool canBeShown = false;
    };
    void Load();
    Stamp StampOf(const std::string& file) const;
    bool PicturesChanged();
    const Picture& ReadPicture(const std::string& file);
    void AddPack(const struct ListedPack& listed, Contents& reloaded);
    void KeepPrevious(const std::string& id, Contents& reloaded);

    const Files::Path folder;
    std::mutex reloadMutex;  // guards the next four members
    Stamp listStamp;
    TimePoint retryAt = TimePoint::max();     // after a mistake in the list
    std::map<std::string, Picture> pictures;  // by file name
    TimePoint picturesCheckedAt{};
    std::mutex contentsMutex;
    Contents contents;
};

}  // namespace Vorlane
