/*
 * Settles once a match which emote pack the computer uses, then draws single emotes from it.
 * `Choose` must run before `TryPick`, which finds nothing while no pack is selected. `Reset`
 * clears the pack together with the flag, so the next `Choose` draws again.
 */
#include "match/AiEmotePackSelection.h"

#include <vector>

namespace Vorlane::Emotes {

const AiEmotePackSelection::Pack& AiEmotePackSelection::Choose(std::span<const Pack> packs, const PackTest& available,
                                                               const PackTest& owned, float showcaseProbability,
                                                               const RandomValue& randomValue,
                                                               const RandomIndex& randomIndex) {
    if (chosen) return selected;
    chosen = true;
    std::vector<Pack> own, others;
    for (const Pack& pack : packs)
        if (pack && !pack->id.empty() && available(*pack)) (owned(*pack) ? own : others).push_back(pack);
    // If no owned pack is available, one that isn't owned is taken whatever the random value, yet
    // a probability of 0 still rules it out. At 0.2, a value of 0.1 leads to a showcase and 0.2
    // doesn't.
    const bool showcase =
        showcaseProbability > 0 && !others.empty() && (own.empty() || showcaseProbability > randomValue());
    const std::vector<Pack>& choice = showcase ? others : own;
    if (!choice.empty()) selected = choice[size_t(randomIndex(int(choice.size())))];
    return selected;
}

std::optional<std::string> AiEmotePackSelection::TryPick(EmoteMood moods, const EmoteTest& available,
                                                         const RandomIndex& randomIndex) const {
    if (!selected) return {};
    std::vector<const EmoteDefinition*> fitting;
    for (const auto& emote : selected->emotes)
        if (emote && !emote->id.empty() && HaveCommonMood(moods, emote->moods) && available(*emote))
            fitting.push_back(emote.get());
    if (fitting.empty()) return {};
    return fitting[size_t(randomIndex(int(fitting.size())))]->id;
}

void AiEmotePackSelection::Reset() {
    selected.reset();
    chosen = false;
}

}  // namespace Vorlane::Emotes
