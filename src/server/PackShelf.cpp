/*
 * Turns packs.json and the files it names into packs that phones can download by checksum. Follow
 * builds a complete new Contents without holding the gate and then swaps it in, so Packs, ArtOf
 * and Find wait for the swap at most, not for the hashing. Two mutexes share the work: one admits
 * a single reader of the folder, the other guards the contents.
 */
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

// A pack's id starts with this when its files are card pictures; ArtOf builds the same id from a
// card's id.
constexpr std::string_view CardPack = "card:";

PackShelf::PackShelf(Files::Path folder) : folder(std::move(folder)) {
    Follow();
}

/// Half a list, while somebody writes it, changes nothing.
void PackShelf::Follow() {
    // Whoever comes while another thread reads the folder leaves at once instead of waiting.
    const std::unique_lock once(reading, std::try_to_lock);
    if (!once) return;
    std::error_code missing;
    const auto written = std::filesystem::last_write_time(folder / "packs.json", missing);
    if (missing || written == listed) return;
    const auto list = FromJson<PackList>(Files::ReadText(folder / "packs.json").value_or(""));
    if (!list) return LogWarning("[Downloads] packs.json can't be read");
    // Set after the list was parsed, so an unreadable one is tried again at the next call. The
    // time was taken before reading: a change in between shows as a new time.
    listed = written;
    Contents all;
    for (const ListedPack& pack : list->packs) Add(pack, all);
    const std::lock_guard held(gate);
    contents = std::move(all);
}

/// Phones drop a pack with a missing file, so it isn't offered.
void PackShelf::Add(const ListedPack& listed, Contents& all) const {
    ResourcePack pack{.id = listed.id, .title = listed.title, .itemIds = listed.itemIds};
    for (const ListedFile& file : listed.files) {
        const auto bytes = Files::ReadBytes(folder / file.file);
        // Returning here skips the push_back at the end, which drops the whole pack.
        if (!bytes) return LogWarning("[Downloads] " + listed.id + " lacks " + file.file);
        const std::string sum = Sha256(*bytes);
        all.files[sum] = folder / file.file;
        pack.files.push_back({.url = "/media/" + sum,
                              .sha256 = sum,
                              .mediaId = file.mediaId,
                              .bytes = int64_t(bytes->size()),
                              .cardMedia = listed.id.starts_with(CardPack)});
    }
    all.packs.push_back(std::move(pack));
}

std::vector<ResourcePack> PackShelf::Packs() {
    const std::lock_guard held(gate);
    return contents.packs;
}

std::optional<CardArt> PackShelf::ArtOf(const std::string& cardId) {
    // Packs returns a copy, so the loop runs without the gate. The first file of the pack is the
    // picture.
    for (const ResourcePack& pack : Packs())
        if (pack.id == std::string(CardPack) + cardId && !pack.files.empty())
            return CardArt{pack.files[0].url, pack.files[0].sha256, pack.files[0].bytes};
    return {};
}

std::optional<Files::Path> PackShelf::Find(const std::string& sha256) {
    const std::lock_guard held(gate);
    const auto known = contents.files.find(sha256);
    return known == contents.files.end() ? std::nullopt : std::optional(known->second);
}

}  // namespace Vorlane
