// Art that phones download. The server inside the game has none: its art ships with the game.

#include "protocol/Downloads.h"

#include "server/DownloadPacks.h"
#include "server/Procedures.h"
#include "server/Topics.h"

namespace Vorlane {
namespace {

/// Phones name the items that they want, but get the whole list.
PacksReply ListPacks(Caller& caller, const Nothing&) {
    DownloadPacks* packs = caller.services.packs.get();
    return {.ok = true, .packs = packs ? packs->Packs() : std::vector<ResourcePack>()};
}

CardMediaReply FindCardMedia(Caller& caller, const CardMediaCall& call) {
    DownloadPacks* packs = caller.services.packs.get();
    const auto art = packs ? packs->ArtOf(call.id) : std::nullopt;
    if (!art) throw Refusal{"unknown"};
    return {.ok = true, .id = call.id, .version = art->sha256, .art = art};
}

}  // namespace

void AddDownloads(Procedures& procedures) {
    procedures.Add("resource_catalogue", &ListPacks);
    procedures.Add("card_media", &FindCardMedia);
}

}  // namespace Vorlane
