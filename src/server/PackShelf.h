#pragma once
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

    /// Reads the list again when it has changed. That takes a while, as all files are read; who asks meanwhile is
    /// served from the earlier list. Never to be called while the store is held.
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
    void Add(const struct ListedPack& listed, Contents& all) const;

    const Files::Path folder;
    std::mutex reading;
    std::filesystem::file_time_type listed{};
    std::mutex gate;
    Contents contents;
};

}  // namespace Vorlane
