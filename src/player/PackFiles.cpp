#include "player/PackFiles.h"

#include <future>

#include "base/Files.h"
#include "base/Hash.h"
#include "base/Text.h"
#include "engine/Resources.h"

namespace Vorlane {

namespace fs = std::filesystem;

static int64_t SizeOfFile(const fs::path& path) {
    std::error_code missing;
    const auto size = fs::file_size(path, missing);
    return missing ? 0 : int64_t(size);
}

static int64_t MostBytes(const PackFile& file) {
    return file.cardMedia ? int64_t(Sprite::LargestFileFromOutside) : PackFiles::Largest;
}

bool PackFiles::Valid(const PackFile& file) {
    constexpr std::string_view secure = "https://", digits = "0123456789abcdefABCDEF";
    const std::string_view url = file.url;
    const std::string_view host = url.substr(0, url.find_first_of("/?#", secure.size()));
    return file.bytes >= 0 && file.bytes <= MostBytes(file) && file.sha256.size() == 64 &&
           file.sha256.find_first_not_of(digits) == std::string::npos && url.starts_with(secure) &&
           host.size() > secure.size() && host.find('@') == std::string_view::npos;
}

PackFiles::PackFiles() : folder(Resources::DataFolder() / "resource-packs") {
    std::error_code missing;
    for (const auto& entry : fs::directory_iterator(folder, missing))
        if (entry.path().extension() == ".part") fs::remove(entry.path(), missing);
}

fs::path PackFiles::PathOf(const PackFile& file) const {
    return folder / (ToLower(file.sha256) + ".img");
}

int64_t PackFiles::SizeOf(const PackFile& file) const {
    const int64_t size = SizeOfFile(PathOf(file));
    return file.bytes == 0 || file.bytes == size ? size : 0;
}

Task<bool> PackFiles::Accept(PackFile file, fs::path download) {
    const int64_t size = SizeOfFile(download);
    bool good = size > 0 && size <= MostBytes(file) && (!file.bytes || file.bytes == size);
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

std::shared_ptr<Sprite> PackFiles::Picture(const PackFile& file, Texture::Options options) const {
    if (!Has(file)) return nullptr;
    auto bytes = Files::ReadBytes(PathOf(file), Sprite::LargestFileFromOutside);
    if (!bytes) return nullptr;
    std::shared_ptr<Sprite> picture;
    if (Sha256(*bytes) == ToLower(file.sha256)) picture = Sprite::FromOutside(file.sha256, std::move(*bytes), options);
    std::error_code ignored;
    if (!picture) fs::remove(PathOf(file), ignored);
    return picture;
}

void PackFiles::RemoveOthers(const std::set<std::string>& checksums) const {
    std::error_code missing;
    for (const auto& entry : fs::directory_iterator(folder, missing))
        if (entry.path().extension() == ".img" && !checksums.contains(entry.path().stem().string()))
            fs::remove(entry.path(), missing);
}

}  // namespace Vorlane
