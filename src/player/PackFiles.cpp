/*
 * Downloads pictures into two folders, one for packs and one for single cards, and loads them from
 * there. `Fetch` writes to a temporary name, and `Verify` gives the file its final name once size
 * and checksum are right, so an ".img" file was complete when it was stored. Interrupted downloads
 * are set aside under a name that the next `Fetch` of the same file finds. `KeepPacks` must have
 * been called before `TrimCards` can spare the cards that belong to packs.
 */
#include "player/PackFiles.h"

#include <algorithm>
#include <chrono>
#include <future>

#include "backend/ServerCalls.h"
#include "base/Files.h"
#include "base/Hash.h"
#include "base/PictureHeader.h"
#include "base/Text.h"
#include "engine/Http.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/World.h"

namespace Vorlane {

namespace fs = std::filesystem;

constexpr std::chrono::days UnlistedKept{14};

// A missing file and an empty one both give 0, which the callers treat as not there.
static int64_t SizeOfFile(const fs::path& path) {
    std::error_code missing;
    const auto size = fs::file_size(path, missing);
    return missing ? 0 : int64_t(size);
}

static int64_t MostBytes(const PackFile& file) {
    return file.cardMedia ? int64_t(DownloadedPicture::LargestFile) : PackFiles::Largest;
}

/// Most files are on the game's own server; their addresses are relative to it.
static bool OnOwnServer(const std::string& url) {
    return url.starts_with("/media/");
}

static std::string AddressOf(const PackFile& file) {
    const auto& transport = The<ServerCalls>().Transport();
    return OnOwnServer(file.url) ? (transport ? transport->Address() : "") + file.url : file.url;
}

static bool IsSecure(std::string_view url) {
    constexpr std::string_view secure = "https://";
    // The search starts behind the scheme, whose own slashes would otherwise end the host at once.
    const std::string_view host = url.substr(0, url.find_first_of("/?#", secure.size()));
    // The length check refuses an address without a host. Text before an "@" is a user name, not
    // the host, so such addresses could look as if they led elsewhere.
    return url.starts_with(secure) && host.size() > secure.size() && host.find('@') == std::string_view::npos;
}

/// Where an interrupted download waits to be continued: "CHECKSUM.part". While it runs, it has a name of its own.
static fs::path InterruptedPath(const fs::path& file) {
    // Cutting at the first dot turns "CHECKSUM.GUID.part" into "CHECKSUM.part" and leaves
    // "CHECKSUM.part" as it is; `KeepPacks` relies on the latter.
    const std::string name = file.filename().string();
    return file.parent_path() / (name.substr(0, name.find('.')) + ".part");
}

bool PackFiles::Valid(const PackFile& file) {
    constexpr std::string_view digits = "0123456789abcdefABCDEF";
    return file.bytes >= 0 && file.bytes <= MostBytes(file) && file.sha256.size() == 64 &&
           file.sha256.find_first_not_of(digits) == std::string::npos && (OnOwnServer(file.url) || IsSecure(file.url));
}

PackFiles::PackFiles()
    : packs(Resources::DataFolder() / "resource-packs-v1"), cards(Resources::DataFolder() / "card-media-v1") {
    std::error_code missing;
    // On the first start the folders don't exist yet; with the error code the loop then has no
    // entries instead of throwing.
    for (const fs::path& folder : {packs, cards})
        for (const auto& entry : fs::directory_iterator(folder, missing)) {
            const fs::path& path = entry.path();
            if (path.extension() != ".part") continue;
            if (folder == cards)
                fs::remove(path, missing);  // small, and soon outdated
            else
                fs::rename(path, InterruptedPath(path), missing);  // the game was killed during the download
        }
}

fs::path PackFiles::PathOf(const PackFile& file) const {
    // Lower case, so that the same checksum in another spelling leads to the same file.
    return (file.cardMedia ? cards : packs) / (ToLower(file.sha256) + ".img");
}

int64_t PackFiles::SizeOf(const PackFile& file) const {
    const int64_t size = SizeOfFile(PathOf(file));
    // A listed size of 0 means that it is unknown: then any size is accepted.
    return file.bytes == 0 || file.bytes == size ? size : 0;
}

Task<DownloadTrouble::Trouble> PackFiles::Fetch(PackFile file, CancelToken stop,
                                                std::function<void(int64_t)> progress) const {
    constexpr float Pause = 0.3f, Timeout = 60;  // seconds between two checks; seconds without new bytes
    const fs::path interrupted = InterruptedPath(PathOf(file));
    // "CHECKSUM.img" becomes "CHECKSUM.GUID.part". The unique name keeps two downloads of the same
    // file from writing into each other.
    const auto target = PathOf(file).replace_extension(NewGuid() + ".part");
    std::error_code full, none;  // the download then fails, too; usually nothing was interrupted
    fs::create_directories(target.parent_path(), full);
    // Takes over the bytes of an earlier attempt. Of two simultaneous downloads only one gets
    // them; the other starts from nothing.
    fs::rename(interrupted, target, none);
    HttpRequest request(AddressOf(file),
                        {.timeout = 24 * 3600, .maxBytes = size_t(MostBytes(file)), .file = target, .resumes = true});
    size_t received = 0;
    double lastByte = Time::RealNow();
    while (!request.Done()) {
        co_await RealSeconds(Pause);
        // Only growth resets the timer, so a slow download may take far longer than `Timeout` as
        // long as bytes keep coming.
        if (request.Received() > received) {
            received = request.Received();
            lastByte = Time::RealNow();
        }
        if (stop.Cancelled() || Time::RealNow() - lastByte > Timeout) request.Abort();
        if (progress) progress(int64_t(received));
    }
    const HttpReply reply = request.Reply();
    // Must come before the returns below: under its unique name the partial file wouldn't be found
    // by the next `Fetch`.
    if (!reply.ok) fs::rename(target, interrupted, none);
    // A download that was complete before the cancellation took effect is still verified and kept.
    if (stop.Cancelled() && !reply.ok) co_return DownloadTrouble::Stopped;
    if (reply.diskFull) co_return DownloadTrouble::NoRoom;
    if (!reply.ok) co_return reply.status == 404 ? DownloadTrouble::Gone : DownloadTrouble::Interrupted;
    co_return co_await Verify(file, target) ? DownloadTrouble::None : DownloadTrouble::Damaged;
}

Task<bool> PackFiles::Verify(PackFile file, fs::path download) const {
    const int64_t size = SizeOfFile(download);
    // The cheap size check comes first, so that a file of the wrong size isn't read and hashed.
    bool good = size > 0 && size <= MostBytes(file) && (!file.bytes || file.bytes == size);
    if (good) {  // on another thread: hashing a large file takes a moment
        auto checksum = std::async(std::launch::async, [download] {
            const auto bytes = Files::ReadBytes(download);
            return bytes ? Sha256(*bytes) : "";
        });
        // Polls instead of waiting in `get`, which would block the game's thread until the hash is
        // done.
        co_await Until([&] { return checksum.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
        good = checksum.get() == ToLower(file.sha256);
    }
    std::error_code failed;
    // The final name is given only after the check, so `Has` can't find a file that is still being
    // verified.
    if (good) fs::rename(download, PathOf(file), failed);
    // Also removes a good file that couldn't be renamed, since nothing would look for it under its
    // temporary name.
    if (!good || failed) fs::remove(download, failed);
    co_return (good && Has(file));
}

std::shared_ptr<Sprite> PackFiles::Picture(const PackFile& file, Texture::Options options) {
    const std::string checksum = ToLower(file.sha256);
    auto& known = pictures[checksum];
    // While a picture is in use, each further caller shares it, whatever `options` it passes.
    if (auto shown = known.lock()) return shown;
    if (!Has(file) || unusable.contains(checksum)) return nullptr;
    auto bytes = Files::ReadBytes(PathOf(file), DownloadedPicture::LargestFile);
    if (!bytes) return nullptr;
    std::error_code ignored;
    if (Sha256(*bytes) != checksum) {
        // With the file gone, `Has` is false and it can be fetched again.
        fs::remove(PathOf(file), ignored);
        return nullptr;
    }
    auto picture = Sprite::FromUntrustedFile(file.sha256, std::move(*bytes), options);
    // Spares later calls from reading, hashing and decoding the same file again until the game
    // restarts.
    if (!picture) unusable.insert(checksum);
    known = picture;
    return picture;
}

void PackFiles::KeepPacks(std::set<std::string> checksums) {
    inPacks = std::move(checksums);
    const auto now = fs::file_time_type::clock::now();
    std::error_code missing;
    for (const auto& entry : fs::directory_iterator(packs, missing)) {
        const fs::path& path = entry.path();
        // A running download is neither of the two, since its name still contains the GUID; it
        // must not be deleted here.
        const bool finished = path.extension() == ".img", interrupted = path == InterruptedPath(path);
        if (!finished && !interrupted) continue;
        // File names hold the checksum in lower case, so the set must do so too. The new date
        // restarts the two weeks each time the file is listed.
        if (inPacks.contains(path.stem().string()))
            fs::last_write_time(path, now, missing);
        else if (entry.last_write_time(missing) < now - UnlistedKept)
            fs::remove(path, missing);
    }
}

void PackFiles::TrimCards(int64_t mostBytes, const PackFile& latest) const {
    struct Old {
        fs::file_time_type written;
        fs::path path;
    };
    std::vector<Old> files;
    int64_t sum = 0;
    std::error_code missing;
    for (const auto& entry : fs::directory_iterator(cards, missing)) {
        if (entry.path().extension() != ".img") continue;
        files.push_back({entry.last_write_time(missing), entry.path()});
        sum += SizeOfFile(entry.path());
    }
    // Oldest first. The date is that of the download, as showing a picture doesn't renew it.
    std::ranges::sort(files, {}, &Old::written);
    for (const Old& file : files) {
        // With a limit of 100 and files of 40, 50 and 30, the sum is 120; deleting the oldest
        // leaves 80 and the loop ends.
        if (sum <= mostBytes) return;
        const int64_t size = SizeOfFile(file.path);
        const bool needed = file.path == PathOf(latest) || inPacks.contains(file.path.stem().string());
        // Only a deletion that succeeded lowers the sum. If the needed files alone exceed the
        // limit, the total stays above it.
        if (!needed && fs::remove(file.path, missing)) sum -= size;
    }
}

}  // namespace Vorlane
