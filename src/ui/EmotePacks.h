#pragma once
#include <map>
#include <memory>
#include <string>

#include "match/EmoteCatalog.h"

namespace Vorlane {

/// The game's emotes: each emote pack of the catalogue has one for each of ten moods. Pictures are loaded when they are
/// first shown.
class EmotePacks {
public:
    static std::shared_ptr<const Emotes::EmoteCatalog> Catalog();
    /// Null for an unknown id.
    static const Emotes::EmotePack* Find(const std::string& packId);
    /// The emote, or the free one of the same mood while its picture is missing.
    static std::shared_ptr<const Emotes::EmoteDefinition> WithPicture(
        std::shared_ptr<const Emotes::EmoteDefinition> emote);
    static std::string NameOf(const Emotes::EmoteDefinition& emote);

    EmotePacks();

private:
    Emotes::EmoteDefinition::Frames FramesOf(const Emotes::EmoteDefinition& emote);

    std::shared_ptr<Emotes::EmoteCatalog> catalog = std::make_shared<Emotes::EmoteCatalog>();
    std::map<std::string, std::shared_ptr<Sprite>> pictures;
};

}  // namespace Vorlane
