#pragma once
#include <chrono>
#include <filesystem>
#include <map>
#include <mutex>
#include <optional>

#include "base/Files.h"
#include "protocol/Downloads.h"

namespace Vorlane {

/// Pictures that phones download, from a folder whose packs.json lists them. To publish, change the list. Several
/// threads may ask at once.
///
///     {"packs": [{"id": "stadium:fako", "itemIds": ["stadium_fako"], "files": [{"file": "fako.png"}]}]}
///
/// A file of an emote pack names its emote as "mediaId"; the one of "card:" + a card's id is that card's picture.
class PackShelf {
public:
    explicit PackShelf(Files::Path folder);

    /// Reads the list again when it has changed, or one of its files: they may arrive after it. New files take a while;
    /// who asks meanwhile is served from the earlier list. Never to be called while the store is held.
    void Follow();

    std::vector<ResourcePack> Packs();
    std::optional<CardArt> ArtOf(const std::string& cardId);
    /// Where the file of that checksum lies, as long as a pack holds it.
    std::optional<Files::Path> Find(const std::string& sha256);

private:
    struct Contents {
        std::vector<ResourcePack> packs;
        std::map<std::string, Files::Path> files;  // by checksum
    };
    /// Tells editions of a file apart. Nothing there: all zero.
    struct Stamp {
        std::filesystem::file_time_type written{};
        uintmax_t bytes = 0;

        bool operator==(const Stamp&) const = default;
    };
    struct Picture {
        Stamp stamp;
        std::string sha256;  // empty: it can't be read
    };
    Stamp StampOf(const std::string& file) const;
    bool PicturesChanged();
    const Picture& Read(const std::string& file);
    void Add(const struct ListedPack& listed, Contents& all);

    const Files::Path folder;
    std::mutex reading;  // for the list and its pictures
    Stamp list;
    std::map<std::string, Picture> pictures;  // by file name
    std::chrono::steady_clock::time_point looked{};
    std::mutex gate;
    Contents contents;
};

}  // namespace Vorlane
