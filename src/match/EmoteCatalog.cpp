/*
 * Finds emotes by id, picks the picture for a given moment and makes ids from names. `Find` builds
 * its index from `packs` on first use and keeps it, so a changed list goes unnoticed until
 * `Invalidate` is called. `Icon` and `FrameAt` both get their pictures through `Images`, and
 * return null as long as there are none.
 */
#include "match/EmoteCatalog.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"

namespace Vorlane::Emotes {

EmoteDefinition::Frames EmoteDefinition::Images() const {
    if (remotePackId.empty()) return frames;
    return RemoteFrames ? RemoteFrames(*this) : Frames{};
}

std::shared_ptr<Sprite> EmoteDefinition::Icon() const {
    const Frames images = Images();
    return images.empty() ? nullptr : images.front();
}

std::shared_ptr<Sprite> EmoteDefinition::FrameAt(float elapsed) const {
    const Frames images = Images();
    if (images.empty()) return nullptr;
    // The negated test also catches a NaN rate, which would otherwise reach the index calculation.
    if (images.size() == 1 || !(framesPerSecond > 0)) return images.front();
    const double frame = std::floor(double(framesPerSecond * std::max(0.0f, elapsed)));
    const double count = double(images.size());
    // With 4 pictures, frame 5 is picture 1 in a loop; without one, the last picture, 3, stays.
    return images[size_t(loop ? std::fmod(frame, count) : std::min(frame, count - 1))];
}

const EmoteEntry* EmoteCatalog::Find(std::string_view emoteId) const {
    if (!indexed) {
        // If an id occurs twice, the emote that comes first in the order of the packs is kept.
        for (EmoteEntry& entry : AllEmotes())
            if (!entry.emote->id.empty()) index.try_emplace(entry.emote->id, std::move(entry));
        indexed = true;
    }
    const auto found = index.find(emoteId);
    return found == index.end() ? nullptr : &found->second;
}

std::vector<EmoteEntry> EmoteCatalog::AllEmotes() const {
    std::vector<EmoteEntry> all;
    for (const auto& pack : packs)
        if (pack)
            for (const auto& emote : pack->emotes)
                if (emote) all.push_back({emote, pack});
    return all;
}

void EmoteCatalog::Invalidate() {
    index.clear();
    indexed = false;
}

std::string EmoteIds::FromName(std::string_view name) {
    std::string id;
    // Decomposing splits an accented letter into a plain one and its mark, so that only the mark
    // is dropped.
    for (char32_t c : CodePoints(Decompose(ToLower(Trim(name))))) {
        if (IsNonSpacingMark(c)) continue;
        if (IsLetter(c) || IsDigit(c))
            id += Utf8(c);
        else if (!id.empty() && id.back() != '_')
            id += '_';
    }
    if (!id.empty() && id.back() == '_') id.pop_back();
    return id;
}

}  // namespace Vorlane::Emotes
