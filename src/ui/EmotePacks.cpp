/*
 * Builds the emote catalogue from the collection's items and supplies the pictures of its emotes.
 * The constructor makes the packs and sets the RemoteFrames hook, which leads back to FramesOf;
 * that loads a picture on first use and remembers it by emote id. The static methods go through
 * the one shared object.
 */
#include "ui/EmotePacks.h"

#include "base/Texts.h"
#include "cards/Catalogue.h"
#include "cards/EmoteItems.h"
#include "engine/Resources.h"
#include "engine/Texture.h"
#include "engine/World.h"
#include "ui/PlayerCardLook.h"

namespace Vorlane {

namespace {

using namespace Emotes;

/// Same order as EmoteItems::Moods.
constexpr const char* Names[] = {"Joie",    "Tristesse", "Colère",   "Moquerie",  "Victoire",
                                 "Défaite", "Salut",     "Surprise", "Réflexion", "Impatience"};
// PackOf reads both arrays with the same index, so a mood added to one needs a name in the other.
static_assert(std::size(Names) == std::size(EmoteItems::Moods));

std::shared_ptr<const EmotePack> PackOf(const CollectionItem& item) {
    auto pack = std::make_shared<EmotePack>();
    pack->id = item.emotePack;
    pack->displayName = item.Name();
    pack->freeByDefault = item.availableByDefault;
    for (size_t mood = 0; mood < std::size(Names); ++mood) {
        auto emote = std::make_shared<EmoteDefinition>();
        emote->id = EmoteItems::PrefixOf(pack->id) + EmoteItems::Moods[mood];
        emote->displayName = Names[mood];
        // One bit per mood: the first gets 1, the tenth 512.
        emote->moods = EmoteMood(1 << mood);
        // PictureOf and FramesOf use this id to get from an emote back to its catalogue item.
        emote->remotePackId = pack->id;
        pack->emotes.push_back(std::move(emote));
    }
    return pack;
}

std::shared_ptr<Sprite> PictureOf(const EmoteDefinition& emote) {
    const CollectionItem* pack = CollectionCatalog::Find(emote.remotePackId);
    // A pack that is unknown or not downloaded falls back to the game's own resources.
    if (!pack || !pack->IsDownloaded()) return Resources::Load<Sprite>("Emotes/" + emote.id);
    // Without the DownloadedPicture hook there is no picture, and FramesOf returns no frames.
    return PlayerCardLook::DownloadedPicture ? PlayerCardLook::DownloadedPicture(*pack, emote.id) : nullptr;
}

}  // namespace

EmotePacks::EmotePacks() {
    for (const CollectionItem* item : CollectionCatalog::Of(CollectionSpace::Emotes))
        if (!item->emotePack.empty()) catalog->packs.push_back(PackOf(*item));
    EmoteDefinition::RemoteFrames = [](const EmoteDefinition& emote) { return The<EmotePacks>().FramesOf(emote); };
}

std::shared_ptr<const EmoteCatalog> EmotePacks::Catalog() {
    return The<EmotePacks>().catalog;
}

const EmotePack* EmotePacks::Find(const std::string& packId) {
    for (const auto& pack : Catalog()->packs)
        if (pack->id == packId) return pack.get();
    return nullptr;
}

std::shared_ptr<const EmoteDefinition> EmotePacks::WithPicture(std::shared_ptr<const EmoteDefinition> emote) {
    if (emote->Icon()) return emote;
    for (const auto& pack : Catalog()->packs)
        for (const auto& other : pack->emotes)
            if (pack->freeByDefault && other->moods == emote->moods) return other;
    return emote;
}

std::string EmotePacks::NameOf(const EmoteDefinition& emote) {
    // The name given in PackOf is the fallback text for this key.
    return Texts::Get("Emote_" + emote.id + "_Name", emote.displayName);
}

EmoteDefinition::Frames EmotePacks::FramesOf(const EmoteDefinition& emote) {
    auto& picture = pictures[emote.id];
    const CollectionItem* pack = CollectionCatalog::Find(emote.remotePackId);
    // A missing picture is stored as null and so looked for again at the next call.
    if (!picture || (pack && pack->IsDownloaded())) picture = PictureOf(emote);  // a download may have changed it
    // The frames are made from the address of the map's own entry, which std::map keeps in place
    // when others are added; a local copy would be gone after the return.
    return picture ? EmoteDefinition::Frames(&picture, 1) : EmoteDefinition::Frames();
}

}  // namespace Vorlane
