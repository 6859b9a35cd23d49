#include "player/PackFiles.h"

#include <algorithm>
#include <future>

#include "base/Files.h"
#include "base/Hash.h"
#include "base/Text.h"
#include "engine/Resources.h"
#include "engine/Texture.h"

namespace Vorlane {

namespace fs = std::filesystem;

static int64_t SizeOf(const fs::path& path) {
    std::error_code missing;
    const auto size = fs::file_size(path, missing);
    return missing ? 0 : int64_t(size);
}

bool PackFiles::Valid(const PackFile& file) {
    constexpr std::string_view secure = "https://", digits = "0123456789abcdefABCDEF";
    const std::string_view url = file.url;
    const std::string_view host = url.substr(0, url.find_first_of("/?#", secure.size()));
    return file.bytes >= 0 && file.bytes <= (file.cardMedia ? LargestPicture : Largest) && file.sha256.size() == 64 &&
           file.sha256.find_first_not_of(digits) == std::string::npos && url.starts_with(secure) &&
           host.size() > secure.size() && host.find('@') == std::string_view::npos;
}

PackFiles::PackFiles() : folder(Resources::DataFolder() / "resource-packs") {}

fs::path PackFiles::PathOf(const PackFile& file) const {
    return folder / (ToLower(file.sha256) + ".img");
}

bool PackFiles::Has(const PackFile& file) const {
    const int64_t size = SizeOf(PathOf(file));
    return size > 0 && (file.bytes == 0 || file.bytes == size);
}

Task<bool> PackFiles::Accept(PackFile file, fs::path download) {
    const int64_t size = SizeOf(download);
    bool good = size > 0 && size <= (file.cardMedia ? LargestPicture : Largest) && (!file.bytes || file.bytes == size);
    if (good) {  // large files take a moment: not on the thread that draws
        auto checksum = std::async(std::launch::async, [download] {
            const auto bytes = Files::ReadBytes(download);
            return bytes ? Sha256(*bytes) : "";
        });
        co_await Until([&] { return checksum.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
        good = checksum.get() == ToLower(file.sha256);
    }
    std::error_code failed;
    if (good) fs::rename(download, PathOf(file), failed);
    if (!good || failed) fs::remove(download, failed);
    co_return good&& Has(file);
}

std::shared_ptr<Sprite> PackFiles::Picture(const PackFile& file) const {
    if (!Has(file) || SizeOf(PathOf(file)) > LargestPicture) return nullptr;
    auto bytes = Files::ReadBytes(PathOf(file));
    if (!bytes) return nullptr;
    if (Sha256(*bytes) != ToLower(file.sha256)) {
        std::error_code ignored;
        fs::remove(PathOf(file), ignored);
        return nullptr;
    }
    constexpr int LongestSide = 2048;
    if (!MeasureImage(*bytes, LongestSide)) return nullptr;
    auto texture = Texture::FromFile(file.sha256, std::move(*bytes), {});
    return texture ? Sprite::Make(file.sha256, std::move(texture)) : nullptr;
}

void PackFiles::RemoveOthers(const std::set<std::string>& checksums) const {
    std::error_code missing;
    for (const auto& entry : fs::directory_iterator(folder, missing))
        if (entry.path().extension() == ".img" && !checksums.contains(entry.path().stem().string()))
            fs::remove(entry.path(), missing);
}

}  // namespace Vorlane
