#include "match_setup/MatchMedia.h"

#include "base/Log.h"
#include "engine/TaskTools.h"
#include "match_scene/LoadingCurtain.h"
#include "match_scene/MatchBriefing.h"
#include "match_setup/WornCosmetics.h"
#include "player/EmoteChoice.h"
#include "player/ResourceDownloads.h"
#include "ui/PlayerCardLook.h"

namespace Vorlane {

using Match::Runtime::LoadingCurtain;
using Match::Runtime::MatchBriefing;

namespace {

/// The poster names the cards that play.
std::vector<std::string> ShownInMatch() {
    std::vector<std::string> ids;
    for (int slot : {0, 1}) {
        for (const MatchBriefing::Card& card : MatchBriefing::Of(slot).squad)
            if (card.visual && !card.visual->remoteArtKey.empty()) ids.push_back(card.visual->remoteArtKey);
        const EquippedSet worn = The<WornCosmetics>().Of(slot);
        ids.insert(ids.end(), {worn.stadium, worn.mascot, worn.goal, worn.ball, worn.pion});
    }
    ids.push_back(EmoteChoice::Selected());
    return ids;
}

struct Preparation {
    CancelSource stop;
};

void StopDownloads() {
    The<Preparation>().stop.Cancel();
}

Task<> Prepare() {
    if (!MatchBriefing::Ready()) co_return;
    StopDownloads();
    const CancelSource stop = The<Preparation>().stop = CancelSource();
    for (const std::string& id : ShownInMatch()) {
        const bool ready = co_await The<ResourceDownloads>().DownloadItem(id, stop);
        if (stop.Cancelled()) co_return;
        if (!ready) LogWarning("[MatchMedia] " + id + " joue sans ses images");
    }
}

Task<std::shared_ptr<Sprite>> FindCardArt(std::string id) {
    const PlayerCard* card = CollectionCatalog::FindPlayer(id);
    co_return card ? The<ResourceDownloads>().PictureOf(*card) : nullptr;
}

}  // namespace

void MatchMedia::Install() {
    PlayerCardLook::DownloadedPicture = [](const CollectionItem& item, const std::string& emoteId) {
        return The<ResourceDownloads>().PictureOf(item, emoteId);
    };
    CollectibleCardView::AcquireRemoteArt = FindCardArt;
    LoadingCurtain::PrepareMedia = Prepare;
    LoadingCurtain::CancelMediaPreparation = StopDownloads;
}

}  // namespace Vorlane
