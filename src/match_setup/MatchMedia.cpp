#include "match_setup/MatchMedia.h"

#include "base/Log.h"
#include "engine/TaskTools.h"
#include "match_scene/LoadingCurtain.h"
#include "match_scene/Matches.h"
#include "player/EmoteChoice.h"
#include "player/ResourceDownloads.h"
#include "ui/PlayerCardLook.h"

namespace Vorlane {

using Match::Runtime::LoadingCurtain;
using Match::Runtime::Matches;

namespace {

/// The poster names the cards that play.
std::vector<std::string> ShownInMatch() {
    const auto& plan = Matches::Plan();
    std::vector<std::string> ids;
    for (size_t slot : {0, 1}) {
        for (const auto& card : plan.poster->sides[slot].squad)
            if (card.visual && !card.visual->remoteArtKey.empty()) ids.push_back(card.visual->remoteArtKey);
        const EquippedSet& worn = plan.sides[slot].worn;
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
    if (!Matches::Plan().poster) co_return;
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
