/*
 * Tells a match which emote packs the player owns, which one is selected and whether its pictures
 * are ready. Install hands these answers to the match's emote code as an ownership object and two
 * callbacks. They look at the collection, the downloads and the stored choice at the moment of the
 * question.
 */
#include "player/EmoteChoice.h"

#include "backend/GameSave.h"
#include "cards/EmoteItems.h"
#include "engine/Preferences.h"
#include "match/EmoteOwnership.h"
#include "player/CollectionService.h"
#include "player/ResourceDownloads.h"

namespace Vorlane {

namespace {

std::string SelectionKey() {
    const std::string& account = The<GameSave>().AccountId();
    return "emote-pack-choice:" + (account.empty() ? "local" : account);
}

bool Usable(const std::string& packId) {
    const CollectionItem* item = CollectionCatalog::Find(packId);
    // An item that isn't an emote pack has an empty emotePack and is turned down, even if the
    // player owns it.
    return item && !item->emotePack.empty() && The<CollectionService>().Current().Has(packId) &&
           The<ResourceDownloads>().IsReady(*item);
}

std::vector<const CollectionItem*> ReadyPacks() {
    auto packs = CollectionCatalog::Of(CollectionSpace::Emotes);
    std::erase_if(packs, [](const CollectionItem* pack) { return !The<ResourceDownloads>().IsReady(*pack); });
    return packs;
}

class CollectionEmoteOwnership : public Emotes::IEmoteOwnership, public EventOwner {
public:
    CollectionEmoteOwnership() {
        The<CollectionService>().Changed.Add(this, [this] { Changed(); });
        // Progress reports change nothing here, and a match rebuilds its list at each change.
        The<ResourceDownloads>().Changed.Add(this, [this] {
            // The exchange stores the new list and returns the old one, so a report that leaves
            // the same packs ready compares equal and stays silent.
            if (auto now = ReadyPacks(); now != std::exchange(ready, now)) Changed();
        });
    }
    bool Owns(const Emotes::EmotePack& pack) const override { return The<CollectionService>().Current().Has(pack.id); }

private:
    std::vector<const CollectionItem*> ready = ReadyPacks();
};

}  // namespace

void EmoteChoice::Install() {
    Emotes::EmoteOwnership::SetSource(std::make_shared<CollectionEmoteOwnership>());
    Emotes::EmoteOwnership::SelectedPackId = Selected;
    Emotes::EmoteOwnership::ResourcesReady = [](const Emotes::EmotePack& pack) {
        const CollectionItem* item = CollectionCatalog::Find(pack.id);
        // A pack that the catalogue doesn't list counts as ready.
        return !item || The<ResourceDownloads>().IsReady(*item);
    };
}

std::string EmoteChoice::Selected() {
    const std::string chosen = Preferences::Text(SelectionKey(), EmoteItems::FreePack);
    // The stored choice isn't erased by the fallback: it applies again once its pack is usable.
    return Usable(chosen) ? chosen : EmoteItems::FreePack;
}

bool EmoteChoice::Select(std::string packId) {
    if (packId.empty()) packId = EmoteItems::FreePack;
    if (!Usable(packId)) return false;
    Preferences::Set(SelectionKey(), packId);
    Preferences::Flush();
    Emotes::EmoteOwnership::NotifyResourcesChanged();
    return true;
}

}  // namespace Vorlane
