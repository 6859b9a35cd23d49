// All art ships with the game: there is nothing to download yet, and phones hear just that.

#include "protocol/Downloads.h"

#include "server/Procedures.h"
#include "server/Topics.h"

namespace Vorlane {
namespace {

PacksReply ListPacks(Caller&, const PacksCall&) {
    return {.ok = true};
}

CardMediaReply FindCardMedia(Caller&, const CardMediaCall&) {
    throw Refusal{"unknown"};
}

}  // namespace

void AddDownloads(Procedures& procedures) {
    procedures.Add("resource_catalogue", &ListPacks);
    procedures.Add("card_media", &FindCardMedia);
}

}  // namespace Vorlane
