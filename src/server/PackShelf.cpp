#include "server/PackShelf.h"

#include "base/Hash.h"
#include "base/Log.h"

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

/// Half a list, while somebody writes it, changes nothing.
void PackShelf::Follow() {
    std::error_code missing;
    const auto written = std::filesystem::last_write_time(folder / "packs.json", missing);
    if (missing || written == listed) return;
    const auto list = FromJson<PackList>(Files::ReadText(folder / "packs.json").value_or(""));
    if (!list) return LogWarning("[Downloads] packs.json can't be read");
    listed = written;
    packs.clear();
    files.clear();
    for (const ListedPack& pack : list->packs) Add(pack);
}

/// Phones drop a pack with a missing file, so it isn't offered.
void PackShelf::Add(const ListedPack& listed) {
    ResourcePack pack{.id = listed.id, .title = listed.title, .itemIds = listed.itemIds};
    for (const ListedFile& file : listed.files) {
        const auto bytes = Files::ReadBytes(folder / file.file);
        if (!bytes) return LogWarning("[Downloads] " + listed.id + " lacks " + file.file);
        const std::string sum = Sha256(*bytes);
        files[sum] = folder / file.file;
        pack.files.push_back({.url = "/media/" + sum,
                              .sha256 = sum,
                              .mediaId = file.mediaId,
                              .bytes = int64_t(bytes->size()),
                              .cardMedia = listed.id.starts_with(CardPack)});
    }
    packs.push_back(std::move(pack));
}

std::vector<ResourcePack> PackShelf::Packs() {
    const std::lock_guard held(gate);
    Follow();
    return packs;
}

std::optional<CardArt> PackShelf::ArtOf(const std::string& cardId) {
    for (const ResourcePack& pack : Packs())
        if (pack.id == std::string(CardPack) + cardId && !pack.files.empty())
            return CardArt{pack.files[0].url, pack.files[0].sha256, pack.files[0].bytes};
    return {};
}

std::optional<std::string> PackShelf::Read(const std::string& sha256) {
    Files::Path file;
    {
        const std::lock_guard held(gate);
        Follow();
        const auto known = files.find(sha256);
        if (known == files.end()) return {};
        file = known->second;
    }
    return Files::ReadText(file);
}

}  // namespace Vorlane
