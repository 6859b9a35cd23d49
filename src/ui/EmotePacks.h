#pragma once
#include <map>
#include <memory>
#include <string>

#include "match/EmoteCatalog.h"

namespace Vorlane {

/// The emotes of the game: ten moods, once for each emote item of the catalogue. Their pictures are read
/// when they are first shown.
class EmotePacks {
public:
    static std::shared_ptr<const Emotes::EmoteCatalog> Catalog();
    /// Null for an unknown id.
    static const Emotes::EmotePack* Find(const std::string& packId);
    /// The emote itself or, while its picture isn't there, the free one of that mood, as the mood is what counts.
    static std::shared_ptr<const Emotes::EmoteDefinition> Drawn(std::shared_ptr<const Emotes::EmoteDefinition> emote);
    static std::string NameOf(const Emotes::EmoteDefinition& emote);

    EmotePacks();

private:
    Emotes::EmoteDefinition::Frames FramesOf(const Emotes::EmoteDefinition& emote);

    std::shared_ptr<Emotes::EmoteCatalog> catalog = std::make_shared<Emotes::EmoteCatalog>();
    std::map<std::string, std::shared_ptr<Sprite>> pictures;
};

}  // namespace Vorlane
