/*
 * Answers whether a pack is owned, usable or selected from whatever source and functions are set,
 * and passes on the source's changes as its own event.
 */
#include "match/EmoteOwnership.h"

namespace Vorlane::Emotes {

void EmoteOwnership::SetSource(std::shared_ptr<IEmoteOwnership> newSource) {
    if (newSource == source) return;
    // Others may still hold the old source, so the relay has to leave it, or its changes would go
    // on being reported here.
    if (source) source->Changed.Remove(&relay);
    source = std::move(newSource);
    if (source) source->Changed.Add(&relay, [] { Changed(); });
    Changed();
}

bool EmoteOwnership::Owns(const EmotePack* pack) {
    return pack && (pack->freeByDefault || (source && source->Owns(*pack)));
}

bool EmoteOwnership::CanUse(const EmotePack* pack) {
    return Owns(pack) && (!ResourcesReady || ResourcesReady(*pack));
}

bool EmoteOwnership::IsSelected(const EmotePack* pack) {
    if (!pack) return false;
    const std::string selected = SelectedPackId ? SelectedPackId() : "";
    return pack->id == (selected.empty() ? "emotepackfree" : selected);
}

}  // namespace Vorlane::Emotes
