/*
 * Fetches the pictures of the coming match while the loading curtain is down, and answers the
 * screens that ask for them. Install hands these functions to the curtain and the card views,
 * which call them later. Prepare walks through the ids one by one and keeps the card pictures in a
 * shared Preparation, which Release empties. Cancelling goes through that same object.
 */
#include "match_setup/MatchMedia.h"

#include "base/Log.h"
#include "engine/TaskTools.h"
#include "match_scene/LoadingCurtain.h"
#include "match_scene/Matches.h"
#include "player/CardMedia.h"
#include "player/ResourceDownloads.h"
#include "ui/PlayerCardLook.h"

namespace Vorlane {

using Match::Runtime::LoadingCurtain;
using Match::Runtime::Matches;

namespace {

/// Ids of all items that this match shows. The poster lists the cards that play.
std::vector<std::string> ShownInMatch() {
    // Needs a plan with a poster, which Prepare checks first. An id can occur twice, for example
    // when both sides wear the same ball.
    const auto& plan = Matches::Plan();
    std::vector<std::string> ids;
    for (size_t slot : {0, 1}) {
        for (const auto& card : plan.poster->sides[slot].squad)
            if (card.visual && !card.visual->remoteArtKey.empty()) ids.push_back(card.visual->remoteArtKey);
        const EquippedSet& worn = plan.sides[slot].worn;
        ids.insert(ids.end(), {worn.stadium, worn.mascot, worn.goal, worn.ball, worn.pion});
        ids.insert(ids.end(), plan.sides[slot].emotePacks.begin(), plan.sides[slot].emotePacks.end());
    }
    return ids;
}

struct Preparation {
    CancelSource stop;
    std::vector<std::shared_ptr<Sprite>> cards;  // kept in memory for the whole match, so that nothing loads during it
};

void StopDownloads() {
    The<Preparation>().stop.Cancel();
}

void Release() {
    // Cancel before clearing, so that a Prepare still waiting for a download stops instead of
    // adding to the emptied list.
    StopDownloads();
    The<Preparation>().cards.clear();
}

/// Kilobytes received so far: the curtain keeps waiting as long as this number grows.
float Received() {
    int64_t bytes = 0;
    const auto& downloads = The<ResourceDownloads>();
    for (const auto& pack : downloads.Packs()) bytes += downloads.Installed(*pack) + pack->received;
    return float(bytes) / 1024;
}

Task<> Prepare() {
    Release();
    if (!Matches::Plan().poster) co_return;
    // The local copy ties this run to its own source. A later Prepare replaces the shared one, and
    // an old run that read it there would take itself for the current one.
    const CancelSource stop = The<Preparation>().stop = CancelSource();
    for (const std::string& id : ShownInMatch()) {
        const bool ready = co_await The<ResourceDownloads>().DownloadItem(id, stop);
        if (stop.Cancelled()) co_return;
        const PlayerCard* card = CollectionCatalog::FindPlayer(id);
        const auto picture = card ? co_await The<CardMedia>().PictureOf(id) : nullptr;
        // Checked after each wait, since Release may have run meanwhile and a picture stored now
        // would outlive its match.
        if (stop.Cancelled()) co_return;
        if (picture) The<Preparation>().cards.push_back(picture);
        // A card whose download failed can still have a picture, so only an item left with neither
        // is logged.
        if (!ready && !picture) LogWarning("[MatchMedia] " + id + " joue sans ses images");
    }
}

std::shared_ptr<Sprite> FindPicture(const CollectionItem& item, const std::string& emoteId) {
    if (const auto* card = dynamic_cast<const PlayerCard*>(&item)) return The<CardMedia>().Known(card->id);
    return The<ResourceDownloads>().PictureOf(item, emoteId);
}

}  // namespace

void MatchMedia::Install() {
    PlayerCardLook::DownloadedPicture = FindPicture;
    CollectibleCardView::AcquireRemoteArt = [](std::string id) { return The<CardMedia>().PictureOf(std::move(id)); };
    LoadingCurtain::PrepareMedia = Prepare;
    LoadingCurtain::CancelMediaPreparation = StopDownloads;
    LoadingCurtain::ReleaseMedia = Release;
    LoadingCurtain::PreparationProgress = Received;
}

}  // namespace Vorlane
