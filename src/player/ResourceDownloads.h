#pragma once
#include "backend/ServerCalls.h"
#include "base/Outcome.h"
#include "cards/Catalogue.h"
#include "engine/TaskTools.h"
#include "engine/World.h"
#include "player/PackFiles.h"

namespace Vorlane {

/// Pictures of items that don't ship with the game: The<ResourceDownloads>(). The server lists them in packs; check
/// `IsReady` before you show or play such an item. Today every picture ships, so there are no packs and everything is
/// ready.
class ResourceDownloads : public Tracked {
public:
    struct Pack : ResourcePack, DownloadTrouble {
        Trouble trouble = None;
        bool running = false;
        int64_t received = 0;  // bytes of the current file
        double speed = 0;      // bytes per second
        CancelSource stop;
        Task<> download;

        int64_t Total() const;
        bool SizeKnown() const;
        std::string Title() const;
        std::string Explain() const;  // error text for `trouble`
    };
    using PackRef = std::shared_ptr<Pack>;

    ResourceDownloads();

    const std::vector<PackRef>& Packs() const { return packs; }
    Event<> Changed;  // also raised a few times a second during a download
    int64_t Installed(const Pack& pack) const;
    bool Complete(const Pack& pack) const;

    bool IsReady(const CollectionItem& item) const;
    /// The first pack that holds this item's pictures, or null.
    PackRef For(const CollectionItem& item) const;
    /// An item's small picture, or that of one emote by `mediaId`; null until it is downloaded.
    std::shared_ptr<Sprite> PictureOf(const CollectionItem& item, std::string_view mediaId = "");

    /// Reads the list of packs from the server.
    Task<Outcome> Refresh(RetryPolicy policy = {});
    const Outcome& LastRefresh() const { return lastRefresh; }
    /// Callers share a download that is already running. If the server has replaced the pack with a new edition, that
    /// one is downloaded.
    Task<> Download(PackRef pack, CancelSource stop = {});
    /// True when the item is ready. `stop` cancels only the downloads that this call has started.
    Task<bool> DownloadItem(std::string itemId, CancelSource stop = {});
    /// For a player's tap: first checks whether the server is back. A match's loading screen doesn't wait for that.
    Task<bool> DownloadForPlayer(std::string itemId);
    void Stop(Pack& pack) { pack.stop.Cancel(); }

    static std::string SizeText(int64_t bytes);
    static std::string SpeedText(double bytes);

private:
    void SetPacks(std::vector<ResourcePack> published);
    Task<> DownloadPacksOf(const CollectionItem& item, CancelSource stop);
    Task<> Fetch(PackRef pack);
    Task<> FetchFiles(PackRef pack);
    void FillSize(PackFile& file) const;
    Task<Pack::Trouble> FetchFile(PackRef pack, PackFile file);
    bool ListsAllEmotes(const Pack& pack) const;
    bool Contains(const Pack& pack, const CollectionItem& item) const;
    void StoreList(const std::vector<ResourcePack>& published) const;

    PackFiles& files = The<PackFiles>();
    std::vector<PackRef> packs;
    TaskSemaphore queue;  // one pack at a time
    Task<Outcome> refresh;
    Outcome lastRefresh;
};

}  // namespace Vorlane
