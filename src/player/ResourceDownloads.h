#pragma once
#include "backend/ServerCalls.h"
#include "base/Outcome.h"
#include "cards/Catalogue.h"
#include "engine/TaskTools.h"
#include "engine/World.h"
#include "player/PackFiles.h"

namespace Vorlane {

/// Pictures of items that don't ship with the game: The<ResourceDownloads>(). The server lists them in packs; whoever
/// shows or plays such an item asks first whether it is ready. Today every picture ships, so there are no packs and
/// everything is ready.
class ResourceDownloads : public Tracked {
public:
    struct Pack : ResourcePack, DownloadTrouble {
        Trouble trouble = None;
        bool running = false;
        int64_t received = 0;  // of the file under way
        double speed = 0;      // bytes a second
        CancelSource stop;
        Task<> download;

        int64_t Total() const;
        bool SizeKnown() const;
        std::string Title() const;
        std::string Explain() const;  // the trouble, in words
    };
    using PackRef = std::shared_ptr<Pack>;

    ResourceDownloads();

    const std::vector<PackRef>& Packs() const { return packs; }
    Event<> Changed;  // also a few times a second while something comes in
    int64_t Installed(const Pack& pack) const;
    bool Complete(const Pack& pack) const;

    bool IsReady(const CollectionItem& item) const;
    /// The first pack that holds this item's pictures, or null.
    PackRef For(const CollectionItem& item) const;
    /// An item's small picture, or one of its emotes' by name; null until it is there.
    std::shared_ptr<Sprite> PictureOf(const CollectionItem& item, std::string_view mediaId = "");

    /// Asks the server which packs there are.
    Task<Outcome> Refresh(Patience patience = {});
    const Outcome& LastRefresh() const { return lastRefresh; }
    /// Whoever asks for a pack that is coming already gets that download's end. If a new edition has taken its place on
    /// the server, that one comes.
    Task<> Download(PackRef pack, CancelSource stop = {});
    /// True when the item is ready. `stop` ends what this has begun, not what was under way already.
    Task<bool> DownloadItem(std::string itemId, CancelSource stop = {});
    /// The same for a player's tap, which looks whether a lost server is back. A match's curtain doesn't wait for that.
    Task<bool> DownloadForPlayer(std::string itemId);
    void Stop(Pack& pack) { pack.stop.Cancel(); }

    static std::string SizeText(int64_t bytes);
    static std::string SpeedText(double bytes);

protected:
    void List(std::vector<ResourcePack> published);

private:
    Task<> DownloadPacksOf(const CollectionItem& item, CancelSource stop);
    Task<> Fetch(PackRef pack);
    Task<> FetchFiles(PackRef pack);
    void LearnSize(PackFile& file) const;
    Task<Pack::Trouble> FetchFile(PackRef pack, PackFile file);
    bool ListsAllEmotes(const Pack& pack) const;
    bool Serves(const Pack& pack, const CollectionItem& item) const;
    void Keep(const std::vector<ResourcePack>& published) const;

    PackFiles& files = The<PackFiles>();
    std::vector<PackRef> packs;
    TaskGate queue;  // one pack at a time
    Task<Outcome> refresh;
    Outcome lastRefresh;
};

}  // namespace Vorlane
