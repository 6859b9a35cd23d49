#pragma once
#include <functional>

#include "cards/Catalogue.h"
#include "ui/CollectibleCardView.h"

namespace Vorlane {

class Sprite;

/// A player card's face, as the card widget takes it.
struct PlayerCardLook {
    static CollectibleCardView::Data Data(const PlayerCard& card, int level, bool owned, bool selected = false);

    /// With the small picture: for cards up to CollectibleCardView::SmallUpTo, of which many are shown at once.
    static CollectibleCardView::Data Tile(const PlayerCard& card, int level, bool owned, bool selected = false);

    static std::string RoleShort(Match::PlayerRole role);      // "GAR"
    static std::shared_ptr<Sprite> EmblemOf(Kingdom kingdom);  // null for none
    /// An item's small picture, kept only while somebody shows it. Null when there is none yet.
    static std::shared_ptr<Sprite> IconOf(const CollectionItem& item);

    /// Shows a card's small picture: at once, or when it has come. `owner` gone, nobody waits for it any more.
    static void WithIcon(Component& owner, const PlayerCard& card, std::function<void(std::shared_ptr<Sprite>)> show);

    /// Pictures that don't ship with the game, from whoever has downloaded them.
    /// `emoteId` is empty unless a pack of emotes is asked for one of them.
    static inline std::function<std::shared_ptr<Sprite>(const CollectionItem&, const std::string& emoteId)>
        DownloadedPicture;
};

}  // namespace Vorlane
