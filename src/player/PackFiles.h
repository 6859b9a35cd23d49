#pragma once
#include <filesystem>
#include <memory>
#include <set>
#include <string>

#include "engine/Task.h"
#include "engine/Texture.h"
#include "protocol/Downloads.h"

namespace Vorlane {

/// Downloaded files on this phone, each under the checksum of its bytes. One gets its name only after its bytes were
/// checked, and they are checked again whenever it is read: nothing else is ever shown.
class PackFiles {
public:
    static constexpr int64_t Largest = 128 << 20;

    /// Whether the server's word on a file may be followed at all.
    static bool Valid(const PackFile& file);

    PackFiles();  // and ends what a killed game had begun
    std::filesystem::path PathOf(const PackFile& file) const;
    bool Has(const PackFile& file) const { return SizeOf(file) > 0; }
    int64_t SizeOf(const PackFile& file) const;  // 0 unless it is here, as long as announced
    /// Takes a fresh download in, once its bytes are what they should be; it is gone otherwise.
    Task<bool> Accept(PackFile file, std::filesystem::path download);
    /// Null when it isn't there. What can't be shown goes: it isn't read again and again, but can be fetched anew.
    std::shared_ptr<Sprite> Picture(const PackFile& file, Texture::Options options) const;
    /// Everything but these.
    void RemoveOthers(const std::set<std::string>& checksums) const;

private:
    std::filesystem::path folder;
};

}  // namespace Vorlane
