/*
 * Keeps the list of downloadable packs and fetches their files, one pack at a time. The list comes
 * from a copy on disk at the start and from the server in Refresh; both go through SetPacks, which
 * filters it and tells PackFiles which checksums are still wanted. Whether an item is ready
 * follows from this list and the files that PackFiles has. A download runs from Download through
 * Fetch and FetchFiles to FetchFile and writes its progress and trouble into the shared Pack,
 * where listeners of Changed can read them.
 */
#include "player/ResourceDownloads.h"

#include <algorithm>

#include "backend/Backend.h"
#include "backend/ServerLink.h"
#include "base/Files.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "cards/EmoteItems.h"
#include "engine/Resources.h"
#include "engine/Texture.h"
#include "engine/Time.h"

namespace Vorlane {

namespace {

// The shifts are done in int: 1 << 30 still fits into 32 bits, a larger unit would need a 64-bit
// operand.
constexpr int64_t Kilo = 1 << 10, Mega = 1 << 20, Giga = 1 << 30;

/// Another item whose picture this card's power needs.
const CollectionItem* NeededBy(const CollectionItem& item) {
    // IsReady and DownloadItem follow this link recursively, so links must not form a circle.
    return item.id == "player_yinde" ? CollectionCatalog::Find("stadium_fussep") : nullptr;
}

constexpr std::string_view CardPack = "card:";  // prefix of the ids of packs for a single player card

// Lower case keeps the comparison in SetPacks independent of how the digits were written. The
// order counts: the same files in another order make a different list.
std::vector<std::string> Checksums(const ResourcePack& pack) {
    std::vector<std::string> sums;
    for (const PackFile& file : pack.files) sums.push_back(ToLower(file.sha256));
    return sums;
}

Files::Path ListPath() {
    return Resources::DataFolder() / "resource-packs-v1" / "catalogue.json";
}

}  // namespace

// A file of unknown size adds 0, so the sum is too small until SizeKnown is true.
int64_t ResourceDownloads::Pack::Total() const {
    int64_t total = 0;
    for (const PackFile& file : files) total += file.bytes;
    return total;
}

bool ResourceDownloads::Pack::SizeKnown() const {
    return std::ranges::all_of(files, [](const PackFile& file) { return file.bytes > 0; });
}

std::string ResourceDownloads::Pack::Title() const {
    // The first item gives a card or stadium pack its name. An unknown item or another prefix
    // falls back to the pack's own title, then to its id.
    const CollectionItem* item = itemIds.empty() ? nullptr : CollectionCatalog::Find(itemIds.front());
    if (item && id.starts_with(CardPack))
        return Texts::Get("UIResource_CardTitle", "{0} — illustration", {item->ShortName()});
    if (item && id.starts_with("stadium:"))
        return Texts::Get("UIResource_StadiumTitle", "{0} — terrain", {item->Name()});
    return title.empty() ? id : title;
}

std::string ResourceDownloads::Pack::Explain() const {
    switch (trouble) {
        case Gone:
        case Interrupted: return Texts::Get("UIResource_Interrupted", "Téléchargement interrompu. Réessaie.");
        case Damaged: return Texts::Get("UIResource_Damaged", "Vérification du fichier échouée.");
        case Stopped: return Texts::Get("UIResource_Stopped", "Arrêté. Les fichiers terminés sont conservés.");
        case NoRoom:
            return Texts::Get("UIResource_Failed",
                              "Téléchargement impossible. Vérifie la connexion et l’espace disponible.");
        default: return {};
    }
}

ResourceDownloads::ResourceDownloads() {
    // The saved list makes packs known before the server has answered. Without it, or if it can't
    // be parsed, the list stays empty until a Refresh succeeds.
    if (!std::filesystem::exists(ListPath())) return;
    if (auto kept = FromJson<PacksReply>(Files::ReadText(ListPath()).value_or(""))) SetPacks(std::move(kept->packs));
}

int64_t ResourceDownloads::Installed(const Pack& pack) const {
    int64_t installed = 0;
    for (const PackFile& file : pack.files)
        if (files.Has(file)) installed += file.bytes;
    return installed;
}

bool ResourceDownloads::Complete(const Pack& pack) const {
    // A pack that lacks emote pictures is never complete, even if every file it lists has been
    // downloaded.
    return ListsAllEmotes(pack) &&
           std::ranges::all_of(pack.files, [this](const PackFile& file) { return files.Has(file); });
}

bool ResourceDownloads::Contains(const Pack& pack, const CollectionItem& item) const {
    // A pack id set on the item decides alone; the pack's own item list counts only for items
    // without one.
    return item.resourcePackId.empty() ? std::ranges::find(pack.itemIds, item.id) != pack.itemIds.end()
                                       : pack.id == item.resourcePackId;
}

bool ResourceDownloads::IsReady(const CollectionItem& item) const {
    if (const CollectionItem* other = NeededBy(item); other && !IsReady(*other)) return false;
    if (!item.IsDownloaded()) return true;
    // For must find a pack first: all_of is also true when no pack contains the item. Then every
    // pack with the item must be complete, not just the first.
    return For(item) &&
           std::ranges::all_of(packs, [&](const PackRef& pack) { return !Contains(*pack, item) || Complete(*pack); });
}

/// Whether the pack has one picture for each mood of every emote item that uses it.
bool ResourceDownloads::ListsAllEmotes(const Pack& pack) const {
    const auto lists = [&](const CollectionItem& item) {
        // Exactly one file per mood: a missing picture fails the check, and so does a duplicate.
        return std::ranges::all_of(EmoteItems::Moods, [&](const char* mood) {
            return std::ranges::count(pack.files, EmoteItems::PrefixOf(item.emotePack) + mood, &PackFile::mediaId) == 1;
        });
    };
    // Packs are compared by address, so the argument must be the object held in packs; a copy
    // would match no item and pass unchecked.
    return std::ranges::all_of(CollectionCatalog::Of(CollectionSpace::Emotes), [&](const CollectionItem* item) {
        return !item->IsDownloaded() || item->emotePack.empty() || For(*item).get() != &pack || lists(*item);
    });
}

ResourceDownloads::PackRef ResourceDownloads::For(const CollectionItem& item) const {
    const auto found = std::ranges::find_if(packs, [&](const PackRef& pack) { return Contains(*pack, item); });
    return found == packs.end() ? nullptr : *found;
}

std::shared_ptr<Sprite> ResourceDownloads::PictureOf(const CollectionItem& item, std::string_view mediaId) {
    const PackRef pack = For(item);
    if (!pack) return nullptr;
    for (const PackFile& file : pack->files) {
        // Without a mediaId the pack's first file is the picture, so the order of the files
        // matters.
        if (!mediaId.empty() && file.mediaId != mediaId) continue;
        const bool floor = item.space == CollectionSpace::Stadiums;
        const auto wrap = floor ? Texture::Wrap::Repeat : Texture::Wrap::Clamp;
        return files.Picture(file, {.mipmaps = true, .wrap = wrap});
    }
    return nullptr;
}

Task<Outcome> ResourceDownloads::Refresh(RetryPolicy policy) {
    // Callers during a running refresh share its task; their own policy is then ignored.
    if (refresh.Valid() && !refresh.Done()) return refresh;
    refresh = StartTask(*this, [this, policy]() -> Task<Outcome> {
        PacksCall call;
        for (const auto& item : CollectionCatalog::Items())
            if (item->IsDownloaded() && !item->draft) call.ids.push_back(item->id);
        auto reply = co_await Backend::Call<PacksReply>("resource_catalogue", call, policy);
        if (reply) {
            // The list is copied here, not moved, because StoreList still needs it. A failed reply
            // leaves both the packs and the saved list as they were.
            SetPacks(reply->packs);
            StoreList(reply->packs);
        }
        lastRefresh = reply.outcome;
        Changed();
        co_return reply.outcome;
    });
    return refresh;
}

/// Packs that are being downloaded stay, even if the new list lacks them.
void ResourceDownloads::SetPacks(std::vector<ResourcePack> published) {
    // The list is rebuilt from empty, so the duplicate check below sees only packs already
    // accepted from the new list: the first of two equal ids wins.
    const auto before = std::exchange(packs, {});
    for (ResourcePack& pack : published) {
        const auto isSame = [&](const PackRef& other) { return other->id == pack.id; };
        if (std::ranges::any_of(packs, isSame) || pack.id.empty() || pack.files.empty() ||
            !std::ranges::all_of(pack.files, PackFiles::Valid))
            continue;
        const auto found = std::ranges::find_if(before, isSame);
        const PackRef known = found == before.end() ? nullptr : *found;
        // The download in progress writes into this object, so it stays in the list unchanged.
        // Fetch asks for the list again if the download ends with Gone.
        if (known && known->running) {
            packs.push_back(known);
            continue;
        }
        // This must come before the checksums are compared: the known pack was already cut to one
        // file, so an uncut list would look like a new edition each time.
        if (pack.id.starts_with(CardPack) && std::ranges::all_of(pack.files, &PackFile::cardMedia))
            pack.files.resize(1);  // the others are the same picture in other sizes
        const bool unchanged = known && Checksums(*known) == Checksums(pack);
        const PackRef added = unchanged ? known : std::make_shared<Pack>();  // keeps the result of its last download
        // Only the published part is overwritten; trouble, progress and task belong to the derived
        // Pack and survive in a reused object.
        static_cast<ResourcePack&>(*added) = std::move(pack);
        for (PackFile& file : added->files) FillSize(file);
        packs.push_back(added);
    }
    for (const PackRef& pack : before)
        if (pack->running && std::ranges::find(packs, pack) == packs.end()) packs.push_back(pack);
    // Collected last, so that the files of running packs missing from the new list count as wanted
    // too.
    std::set<std::string> wanted;
    for (const PackRef& pack : packs)
        for (const PackFile& file : pack->files) wanted.insert(ToLower(file.sha256));
    files.KeepPacks(std::move(wanted));
}

/// Saves the list for an offline start.
void ResourceDownloads::StoreList(const std::vector<ResourcePack>& published) const {
    // An empty list creates no file, but it does replace an existing one; otherwise withdrawn
    // packs would return at the next start.
    if (published.empty() && !std::filesystem::exists(ListPath())) return;
    Files::WriteAtomically(ListPath(), ToJson(PacksReply{.ok = true, .packs = published}));
}

/// If the server didn't send the size, takes it from the downloaded file.
void ResourceDownloads::FillSize(PackFile& file) const {
    if (file.bytes == 0) file.bytes = files.SizeOf(file);
}

Task<> ResourceDownloads::Download(PackRef pack, CancelSource stop) {
    // A call during a running download gets the same task, and its own stop is not used. The old
    // trouble is cleared only when a new download starts.
    if (!pack->running) {
        pack->running = true;
        pack->trouble = Pack::None;
        pack->stop = stop;
        pack->download = Fetch(pack);
    }
    return pack->download;
}

Task<> ResourceDownloads::Fetch(PackRef pack) {
    Changed();
    if (ListsAllEmotes(*pack))
        co_await FetchFiles(pack);
    else
        pack->trouble = Pack::Gone;  // emotes are missing: only a new edition can help
    // Must be cleared before the Refresh below, or SetPacks would keep this object and never put
    // the new edition in its place.
    pack->running = false;
    pack->received = 0;
    pack->speed = 0;
    if (pack->trouble != Pack::Gone) co_return Changed();
    co_await Refresh();
    const auto now = std::ranges::find(packs, pack->id, &Pack::id);
    // A different object under the same id means new checksums, so it is worth another try with
    // the same stop. The same object means that nothing changed, and the attempt ends here.
    if (now != packs.end() && *now != pack) co_await Download(*now, pack->stop);
}

Task<> ResourceDownloads::FetchFiles(PackRef pack) {
    // Packs wait here for their turn. If the wait is cancelled, the loop is skipped and the pack
    // ends as Stopped.
    const auto permit = queue.Enter(pack->stop.Token());
    co_await permit.Ended();
    for (size_t i = 0; permit.Succeeded() && i < pack->files.size() && !pack->trouble; ++i) {
        // Files already there are skipped, so a download started again goes on with the missing
        // ones. The loop ends at the first trouble.
        if (!files.Has(pack->files[i])) pack->trouble = co_await FetchFile(pack, pack->files[i]);
        FillSize(pack->files[i]);
    }
    if (!permit.Succeeded()) pack->trouble = Pack::Stopped;
}

Task<ResourceDownloads::Pack::Trouble> ResourceDownloads::FetchFile(PackRef pack, PackFile file) {
    double lastUpdate = Time::RealNow();
    const auto showProgress = [this, pack, lastUpdate](int64_t received) mutable {
        const double now = Time::RealNow();
        // The lower limit on the time avoids a division by zero when two updates come at the same
        // moment.
        const double speed = double(received - pack->received) / std::max(now - lastUpdate, 0.001);
        // Smooths the display: after 1000 bytes per second, a sample of 2000 gives 650 + 700 =
        // 1350. The first sample is taken as it is.
        pack->speed = pack->speed > 0 ? pack->speed * 0.65 + speed * 0.35 : speed;
        pack->received = received;
        lastUpdate = now;
        Changed();
    };
    const auto trouble = co_await files.Fetch(std::move(file), pack->stop.Token(), showProgress);
    // The next file counts from 0 again; without this its first speed sample could be negative.
    pack->received = 0;
    co_return trouble;
}

Task<> ResourceDownloads::DownloadPacksOf(const CollectionItem& item, CancelSource stop) {
    // Iterates over a copy, because a download can refresh the list and replace packs while this
    // loop is suspended.
    const auto listed = packs;
    for (const PackRef& pack : listed)
        if (Contains(*pack, item) && !stop.Cancelled()) co_await Download(pack, stop);
}

Task<bool> ResourceDownloads::DownloadItem(std::string itemId, CancelSource stop) {
    const CollectionItem* item = CollectionCatalog::Find(itemId);
    // An unknown id gives true, as there is nothing to download for it.
    if (!item || IsReady(*item)) co_return true;
    if (!For(*item)) co_await Refresh();
    co_await DownloadPacksOf(*item, stop);
    if (const CollectionItem* other = NeededBy(*item)) co_await DownloadItem(other->id, stop);
    // The answer comes from the files now present, not from how each download ended.
    co_return IsReady(*item);
}

Task<bool> ResourceDownloads::DownloadForPlayer(std::string itemId) {
    // The result of the check is not used: the download is tried either way.
    co_await The<ServerLink>().CheckNow();
    co_return co_await DownloadItem(std::move(itemId));
}

std::string ResourceDownloads::SizeText(int64_t bytes) {
    // 5,242,880 bytes are 5 Mo; 1,610,612,736 bytes reach the limit of one Giga and are 1.5 Go.
    const bool giga = bytes >= Giga;
    const std::string number = FormatNumber(double(bytes) / double(giga ? Giga : Mega), "0.00");
    return giga ? Texts::Get("Size_Gigabytes", "{0} Go", {number}) : Texts::Get("Size_Megabytes", "{0} Mo", {number});
}

std::string ResourceDownloads::SpeedText(double bytes) {
    // 524,288 bytes per second are 512 Ko/s; from one Mega on, SizeText chooses the unit.
    const std::string size = bytes < double(Mega)
                                 ? Texts::Get("Size_Kilobytes", "{0} Ko", {FormatNumber(bytes / double(Kilo), "0.0")})
                                 : SizeText(int64_t(bytes));
    return size + "/s";
}

}  // namespace Vorlane
