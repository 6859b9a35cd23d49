#pragma once
#include <functional>

#include "cards/Catalogue.h"
#include "ui/CollectibleCardView.h"

namespace Vorlane {

class Sprite;

/// Converts player cards into data for CollectibleCardView.
struct PlayerCardLook {
    static CollectibleCardView::Data Data(const PlayerCard& card, int level, bool owned, bool selected = false);

    /// With the small picture: for cards up to CollectibleCardView::SmallUpTo wide, of which many are shown at once.
    static CollectibleCardView::Data Tile(const PlayerCard& card, int level, bool owned, bool selected = false);

    static std::string RoleShort(Match::PlayerRole role);      // "GAR"
    static std::shared_ptr<Sprite> EmblemOf(Kingdom kingdom);  // null for none
    static std::shared_ptr<Sprite> PictureOf(Match::PowerId power);
    /// An item's thumbnail, freed when nobody uses it any more. Null when there is none yet.
    static std::shared_ptr<Sprite> IconOf(const CollectionItem& item);

    /// Calls `show` with the card's thumbnail, now or once it has loaded, but not after `owner` is destroyed.
    static void WithIcon(Component& owner, const PlayerCard& card, std::function<void(std::shared_ptr<Sprite>)> show);

    /// Looks up downloaded pictures. `emoteId` selects one emote of a pack; otherwise it is empty.
    static inline std::function<std::shared_ptr<Sprite>(const CollectionItem&, const std::string& emoteId)>
        DownloadedPicture;
};

}  // namespace Vorlane
