#include "player/CardMedia.h"

#include <algorithm>

#include "backend/Backend.h"
#include "backend/ServerLink.h"
#include "base/Files.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "player/ResourceDownloads.h"

namespace Vorlane {
namespace {

/// The picture's file from the server's reply, if valid.
std::optional<PackFile> Read(const CardMediaReply& reply, const std::string& cardId) {
    if (!reply.ok || reply.id != cardId || !reply.art) return {};
    const PackFile file{.url = reply.art->url, .sha256 = reply.art->sha256, .cardMedia = true};
    return PackFiles::Valid(file) ? std::optional(file) : std::nullopt;
}

}  // namespace

bool CardMedia::ValidId(std::string_view id) {
    constexpr std::string_view letters = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_-";
    return !id.empty() && id.size() <= 96 && id.find_first_not_of(letters) == id.npos;
}

CardMedia::Picture CardMedia::Known(const std::string& cardId) const {
    const auto card = cards.find(cardId);
    if (card != cards.end())
        if (auto picture = card->second.picture.lock()) return picture;
    const PlayerCard* player = CollectionCatalog::FindPlayer(cardId);
    return player ? The<ResourceDownloads>().PictureOf(*player) : nullptr;
}

Task<CardMedia::Picture> CardMedia::PictureOf(std::string cardId) {
    if (!ValidId(cardId)) co_return nullptr;
    if (auto picture = Known(cardId)) co_return picture;
    Card& card = cards[cardId];  // stays valid: a map doesn't move its entries
    if (!card.loading.Valid()) {
        if (Time::RealNow() - card.failedAt < Pause) co_return nullptr;
        card.loading = Load(cardId);
    }
    const auto loading = card.loading;
    co_await loading.Ended();
    if (card.loading == loading) card.loading = {};  // the task would keep the picture in memory
    co_return loading.Result();
}

Task<CardMedia::Picture> CardMedia::Load(std::string cardId) {
    const auto file = co_await FileOf(cardId);
    Picture picture;
    if (file) picture = co_await Download(*file);
    cards[cardId].picture = picture;
    if (!picture && The<ServerLink>().Available()) cards[cardId].failedAt = Time::RealNow();
    co_return picture;
}

/// `Picture` deletes a damaged file, which is then downloaded again. One that can't be shown stays.
Task<CardMedia::Picture> CardMedia::Download(PackFile file) {
    const auto permit = co_await downloads.Enter();
    constexpr Texture::Options options{.mipmaps = true};
    if (auto picture = files.Picture(file, options); picture || files.Has(file)) co_return picture;
    if (co_await files.Fetch(file) != DownloadTrouble::None) co_return nullptr;
    files.TrimCards(MostOnDisk, file);
    The<ResourceDownloads>().Changed();  // this may have completed a pack
    co_return files.Picture(file, options);
}

/// The last answer is stored: offline, its picture may still be on the phone.
Task<std::optional<PackFile>> CardMedia::FileOf(std::string cardId) const {
    const auto lastAnswer = Resources::DataFolder() / "card-media-v1" / (cardId + ".json");
    const auto reply = co_await Backend::Call<CardMediaReply>("card_media", CardMediaCall{cardId});
    if (const auto file = Read(*reply, cardId); reply && file) {
        Files::WriteAtomically(lastAnswer, ToJson(*reply));
        co_return file;
    }
    constexpr size_t longest = 8192;
    const auto text = Files::ReadText(lastAnswer);
    const auto earlier = text && text->size() < longest ? FromJson<CardMediaReply>(*text) : std::nullopt;
    co_return earlier ? Read(*earlier, cardId) : std::nullopt;
}

}  // namespace Vorlane
