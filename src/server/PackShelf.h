#pragma once
#include <filesystem>
#include <map>
#include <mutex>
#include <optional>

#include "base/Files.h"
#include "protocol/Downloads.h"

namespace Vorlane {

/// Pictures that phones download, from a folder whose packs.json lists them. To publish, change the list: it is read
/// again at the next question. Several threads may ask at once.
///
///     {"packs": [{"id": "stadium:fako", "itemIds": ["stadium_fako"], "files": [{"file": "fako.png"}]}]}
///
/// A file of an emote pack names its emote as "mediaId"; the one of "card:" + a card's id is that card's picture.
class PackShelf {
public:
    explicit PackShelf(Files::Path folder) : folder(std::move(folder)) {}

    std::vector<ResourcePack> Packs();
    std::optional<CardArt> ArtOf(const std::string& cardId);
    /// The file of that checksum, as long as a pack holds it.
    std::optional<std::string> Read(const std::string& sha256);

private:
    void Follow();
    void Add(const struct ListedPack& listed);

    const Files::Path folder;
    std::mutex gate;
    std::filesystem::file_time_type listed{};
    std::vector<ResourcePack> packs;
    std::map<std::string, Files::Path> files;  // by checksum
};

}  // namespace Vorlane
