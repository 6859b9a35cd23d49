/*
 * Connects the loading curtain and the player cards to the download service, so that the pictures
 * of a match can be fetched while it loads. Install sets the hooks; Prepare and StopDownloads then
 * run when the curtain calls them.
 */
#include "online/MatchMedia.h"

#include "base/Log.h"
#include "match_scene/LoadingCurtain.h"
#include "match_scene/MatchBriefing.h"
#include "online/WornCosmetics.h"
#include "player/CollectionService.h"
#include "player/EmoteChoice.h"
#include "player/ResourceDownloads.h"
#include "ui/PlayerCardLook.h"

namespace Vorlane {

using Match::Runtime::LoadingCurtain;

// Includes the cosmetics of both slots, since the opponent's are seen too, but only the local
// squad and emote.
static std::vector<std::string> ShownInMatch() {
    std::vector<std::string> ids = The<CollectionService>().Squad();
    for (int slot : {0, 1}) {
        const EquippedSet worn = The<WornCosmetics>().Of(slot);
        ids.insert(ids.end(), {worn.stadium, worn.mascot, worn.goal, worn.ball, worn.pion});
    }
    ids.push_back(EmoteChoice::Selected());
    return ids;
}

// Fetches one item after another. A failed download is only logged, and the match goes on without
// those images.
static Task<> Prepare() {
    if (!Match::Runtime::MatchBriefing::Ready()) co_return;
    for (const std::string& id : ShownInMatch())
        if (!co_await The<ResourceDownloads>().DownloadItem(id))
            LogWarning("[MatchMedia] " + id + " joue sans ses images");
}

static void StopDownloads() {
    for (const auto& pack : The<ResourceDownloads>().Packs())
        if (pack->running) The<ResourceDownloads>().Stop(*pack);
}

void MatchMedia::Install() {
    PlayerCardLook::DownloadedPicture = [](const CollectionItem& item) {
        return The<ResourceDownloads>().PictureOf(item);
    };
    LoadingCurtain::PrepareMedia = Prepare;
    LoadingCurtain::CancelMediaPreparation = StopDownloads;
}

}  // namespace Vorlane
