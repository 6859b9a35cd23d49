#pragma once
// The emotes that players can show, in packs. Pictures and sounds are only passed through here: the rules never open
// one, so that they run without the engine.

#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Vorlane {
class Sprite;
class AudioClip;
}  // namespace Vorlane

namespace Vorlane::Emotes {

/// What an emote expresses. Moods can be combined with |.
enum class EmoteMood {
    None = 0,
    Joie = 1,
    Tristesse = 2,
    Colere = 4,
    Moquerie = 8,
    Victoire = 16,
    Defaite = 32,
    Salut = 64,
    Surprise = 128,
    Reflexion = 256,
    Impatience = 512
};
constexpr EmoteMood operator|(EmoteMood a, EmoteMood b) {
    return EmoteMood(int(a) | int(b));
}
constexpr bool HaveCommonMood(EmoteMood a, EmoteMood b) {
    return (int(a) & int(b)) != 0;
}

struct EmoteDefinition {
    using Frames = std::span<const std::shared_ptr<Sprite>>;

    std::string id;  // unique in the catalogue; sent to the other player
    std::string displayName;
    EmoteMood moods = EmoteMood::None;
    std::vector<std::shared_ptr<Sprite>> frames;
    std::string remotePackId;  // when set, the frames come from this downloaded pack
    float framesPerSecond = 12;
    bool loop = true;
    std::shared_ptr<AudioClip> sound;
    float displaySeconds = 2.5f;

    /// Returns a downloaded emote's frames, empty until they are there. Whoever sets this keeps them alive.
    static inline std::function<Frames(const EmoteDefinition&)> RemoteFrames;

    std::shared_ptr<Sprite> Icon() const;
    std::shared_ptr<Sprite> FrameAt(float elapsed) const;  // seconds since it appeared

private:
    Frames Images() const;
};

struct EmotePack {
    std::string id;
    std::string displayName;
    std::shared_ptr<Sprite> icon;
    bool freeByDefault = false;  // everybody owns it
    std::vector<std::shared_ptr<const EmoteDefinition>> emotes;
};

struct EmoteEntry {
    std::shared_ptr<const EmoteDefinition> emote;
    std::shared_ptr<const EmotePack> pack;
};

class EmoteCatalog {
public:
    std::vector<std::shared_ptr<const EmotePack>> packs;

    /// Null for an unknown id. The pointer is valid until `Invalidate`.
    const EmoteEntry* Find(std::string_view emoteId) const;
    std::vector<EmoteEntry> AllEmotes() const;
    /// Call after changing the packs: the next search rebuilds the index.
    void Invalidate();

private:
    mutable std::map<std::string, EmoteEntry, std::less<>> index;
    mutable bool indexed = false;
};

namespace EmoteIds {
/// "Ça alors !" becomes "ca_alors".
std::string FromName(std::string_view name);
}  // namespace EmoteIds

}  // namespace Vorlane::Emotes
