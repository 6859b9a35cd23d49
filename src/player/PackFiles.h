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

/// All downloaded files on this phone, each under the checksum of its bytes: The<PackFiles>(). One gets its name only
/// after its bytes were checked, and they are checked again whenever it is read: nothing else is ever shown. Pictures
/// of cards lie in a folder of their own, since they also come one by one, and the oldest of those go when there are
/// many.
class PackFiles {
public:
    static constexpr int64_t Largest = 128 << 20;

    /// Whether the server's word on a file may be followed at all.
    static bool Valid(const PackFile& file);

    PackFiles();  // and ends what a killed game had begun
    std::filesystem::path PathOf(const PackFile& file) const;
    bool Has(const PackFile& file) const { return SizeOf(file) > 0; }
    int64_t SizeOf(const PackFile& file) const;  // 0 unless it is here, as long as announced
    /// Brings it, and keeps it once its bytes are what they should be. Takes as long as bytes keep coming; `look` hears
    /// a few times a second how many there are.
    Task<DownloadTrouble::Trouble> Fetch(PackFile file, CancelToken stop = {},
                                         std::function<void(int64_t received)> look = {}) const;
    /// Null when it isn't there. What can't be shown goes: it isn't read again and again, but can be fetched anew.
    std::shared_ptr<Sprite> Picture(const PackFile& file, Texture::Options options);
    /// What the packs of today hold. Files of earlier ones go, and these cards' pictures stay.
    void KeepPacks(std::set<std::string> checksums);
    /// Cards' pictures that no pack holds, oldest first, until all of them are no larger than that. `latest` stays.
    void TrimCards(int64_t mostBytes, const PackFile& latest) const;

private:
    Task<bool> Accept(PackFile file, std::filesystem::path download) const;

    const std::filesystem::path packs, cards;
    std::set<std::string> inPacks;
    std::map<std::string, std::weak_ptr<Sprite>> pictures;  // by checksum, as long as somebody shows them
};

}  // namespace Vorlane
