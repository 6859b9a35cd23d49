#pragma once
#include "cards/Catalogue.h"
#include "engine/Task.h"
#include "engine/ui/Rect.h"
#include "match/EmoteCatalog.h"

namespace Vorlane {

class DownloadPrompt;

/// Details of any item that isn't a player: what it is, whether it is owned, and a button to equip it, to download it
/// or to open it in the shop.
class ItemSheet : public Component {
public:
    void Show(const CollectionItem& item);

private:
    void Draw();
    void AddPicture();
    void AddTexts();
    void AddEmotes(Component& frame, const Emotes::EmotePack& pack);
    void AddOwnership();
    void AddEquipButton();
    void AddShopButton();
    std::string Price() const;
    Task<> Equip(bool on);

    const CollectionItem* item = nullptr;  // stays valid: the catalogue never changes
    Ref<DownloadPrompt> download;          // covers the picture until it is downloaded
    bool busy = false;
    std::string shownPrice;
};

}  // namespace Vorlane
