#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>

#include "match/EmoteCatalog.h"

namespace Vorlane::Emotes {

/// The pack from which the computer shows emotes during one match; now and then one that the player doesn't own.
class AiEmotePackSelection {
public:
    using Pack = std::shared_ptr<const EmotePack>;
    using PackTest = std::function<bool(const EmotePack&)>;
    using EmoteTest = std::function<bool(const EmoteDefinition&)>;
    using RandomValue = std::function<float()>;         // 0 to 1
    using RandomIndex = std::function<int(int count)>;  // 0 to count, exclusive

    /// Chooses on the first call of a match and keeps the result, even if no pack was found.
    const Pack& Choose(std::span<const Pack> packs, const PackTest& available, const PackTest& owned,
                       float showcaseProbability, const RandomValue& randomValue, const RandomIndex& randomIndex);
    /// The id of an emote in one of the moods; none when the pack has no such emote.
    std::optional<std::string> TryPick(EmoteMood moods, const EmoteTest& available,
                                       const RandomIndex& randomIndex) const;
    void Reset();
    const Pack& Selected() const { return selected; }

private:
    Pack selected;
    bool chosen = false;
};

}  // namespace Vorlane::Emotes
