/*
 * Fetches pictures by URL through three stages: the sprite still in use, the file in the cache
 * folder, then the network. Get handles sharing, so that callers asking for the same URL wait for
 * one task, and Fetch does the reading, checking and storing. RemotePicture puts the result on an
 * image, unless another picture has been requested in the meantime.
 */
#include "ui/RemotePicture.h"

#include <chrono>
#include <map>

#include "base/Files.h"
#include "base/Hash.h"
#include "base/PictureHeader.h"
#include "engine/Http.h"
#include "engine/Resources.h"
#include "engine/TaskTools.h"
#include "engine/World.h"

namespace Vorlane {

namespace fs = std::filesystem;

namespace {

fs::path Folder() {
    return Resources::CacheFolder() / "pictures";
}

/// Deletes pictures unused for 90 days, as the privacy page says. A file's write time is when it was last loaded.
void DeleteUnused() {
    constexpr std::chrono::days kept(90);
    std::error_code failed;
    for (const auto& file : fs::directory_iterator(Folder(), failed))
        if (file.last_write_time(failed) < fs::file_time_type::clock::now() - kept) fs::remove(file, failed);
}

/// Plain http is allowed only for a server on this device.
bool Allowed(const std::string& url) {
    return url.starts_with("https://") || url.starts_with("http://127.0.0.1:") || url.starts_with("http://localhost:");
}

// The name depends on the URL alone. Without a checksum, a picture that has changed at the same
// URL is therefore still read from the old file until Forget is called.
fs::path FileOf(const std::string& url) {
    return Folder() / Sha256(url);
}

}  // namespace

struct RemotePictures::Store {
    Store() { DeleteUnused(); }

    TaskSemaphore downloads{3};
    // Weak, so that this table doesn't keep a picture in memory once its last user has let go.
    std::map<std::string, std::weak_ptr<Sprite>> loaded;  // by URL, while something shows them
    std::map<std::string, Task<std::shared_ptr<Sprite>>> loading;
};

Task<std::shared_ptr<Sprite>> RemotePictures::Get(std::string url, std::string sha256) {
    Store& store = The<Store>();
    if (auto loaded = store.loaded[url].lock()) co_return loaded;
    if (!Allowed(url)) co_return nullptr;
    auto& running = store.loading[url];
    if (!running.Valid()) running = Fetch(url, sha256);
    // Waits on a copy, because another waiter may erase the map entry first and leave the
    // reference dangling.
    const auto task = running;
    co_await task.Ended();
    The<Store>().loading.erase(url);
    auto sprite = task.Succeeded() ? task.Result() : nullptr;
    if (sprite) The<Store>().loaded[url] = sprite;
    co_return sprite;
}

Task<std::shared_ptr<Sprite>> RemotePictures::Fetch(std::string url, std::string sha256) {
    const auto file = FileOf(url);
    auto matches = [&](const std::vector<uint8_t>& bytes) { return sha256.empty() || Sha256(bytes) == sha256; };
    // A cached file that fails the checksum or can't be decoded isn't fatal: the download below
    // replaces it.
    if (auto bytes = Files::ReadBytes(file); bytes && matches(*bytes))
        if (auto sprite = Sprite::FromUntrustedFile(url, std::move(*bytes), {.mipmaps = true})) {
            std::error_code ignored;
            fs::last_write_time(file, fs::file_time_type::clock::now(), ignored);
            co_return sprite;
        }

    // Taken after the cache was tried, so that files on the device don't queue behind downloads.
    // The permit is held until this function ends.
    const auto permit = co_await The<Store>().downloads.Enter();
    const HttpReply reply =
        co_await HttpRequest(url, {.timeout = 30, .maxBytes = DownloadedPicture::LargestFile}).Ended();
    if (!reply.ok) co_return nullptr;
    std::vector<uint8_t> bytes(reply.body.begin(), reply.body.end());
    if (!matches(bytes)) co_return nullptr;
    auto sprite = Sprite::FromUntrustedFile(url, bytes, {.mipmaps = true});
    // Stored only once it has proved to be a picture, so that a reply of another kind doesn't
    // enter the cache.
    if (sprite) Files::WriteAtomically(file, bytes);
    co_return sprite;
}

void RemotePictures::Forget(const std::string& url) {
    // Without this, Get would return the sprite still on screen instead of loading the picture
    // again.
    The<Store>().loaded.erase(url);
    std::error_code ignored;
    fs::remove(FileOf(url), ignored);
}

void RemotePicture::Show(std::string url, std::string sha256) {
    // An empty URL starts no load, but makes one under way lose its claim to the image.
    wanted = url;
    if (!url.empty()) Load(std::move(url), std::move(sha256));
}

Task<> RemotePicture::Load(std::string url, std::string sha256) {
    const auto sprite = co_await RemotePictures::Get(url, std::move(sha256));
    auto* image = Get<Image>();
    // After Show(a) and Show(b), a may arrive last; it no longer equals wanted and is dropped.
    if (sprite && image && url == wanted) image->SetSprite(sprite);
}

}  // namespace Vorlane
