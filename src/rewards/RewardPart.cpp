/*
 * Turns a reward into a flat list of parts that can be drawn one by one, so that currencies and
 * items need no separate handling afterwards. Of() builds the list and fixes its order; the other
 * methods only read a finished part. AddLine() is made of Text() and AddPicture(), so a line shows
 * the same words and picture as those do alone.
 */
#include "rewards/RewardPart.h"

#include <algorithm>

#include "ui/GameUi.h"
#include "ui/ItemPicture.h"
#include "ui/PlayerCardLook.h"
#include "ui/RarityLook.h"

namespace Vorlane {
namespace {

RewardPart PartOf(const ItemCount& count) {
    const CollectionItem* item = CollectionCatalog::Find(count.id);
    // An id that the catalogue doesn't have still gives a part: the id serves as its name and item
    // stays null.
    if (!item) return {.amount = count.qty, .name = count.id, .ink = GameUi::Primary};
    return {.icon = PlayerCardLook::IconOf(*item),
            .item = item,
            .amount = count.qty,
            .xp = item->GivenXp(),
            .name = item->ShortName(),
            .ink = RarityLook::Ink(item->rarity)};
}

/// Players by role, then other items.
int OrderOf(const RewardPart& part) {
    // The cast of a null item gives null, so unknown items are sorted at 100 together with the
    // non-players.
    const auto* player = dynamic_cast<const PlayerCard*>(part.item);
    return player ? int(player->role) : 100;
}

}  // namespace

std::vector<RewardPart> RewardPart::Of(const Reward& reward) {
    std::vector<RewardPart> parts;
    auto add = [&](Currency currency, int amount) {
        if (amount < 1) return;
        parts.push_back(
            {.icon = Amount::Icon(currency), .amount = amount, .ink = Amount::Ink(currency), .currency = currency});
    };
    add(Currency::Pieces, reward.pieces);
    add(Currency::Billets, reward.billets);
    add(Currency::Jetons, reward.jetons);

    // An index, because push_back may reallocate and make an iterator invalid. With pieces and
    // jetons it is 2, and sorting starts at the third part.
    const auto money = std::ptrdiff_t(parts.size());  // stays first
    for (const ItemCount& item : reward.items) parts.push_back(PartOf(item));
    std::ranges::stable_sort(parts.begin() + money, parts.end(), {},
                             [](const RewardPart& part) { return std::pair(OrderOf(part), part.name); });
    return parts;
}

std::string RewardPart::Text() const {
    if (xp > 0) return std::to_string(amount) + " × " + GameUi::GroupDigits(xp);
    return currency ? GameUi::GroupDigits(amount) : std::to_string(amount) + " × " + name;
}

void RewardPart::AddPicture(Component& parent, Place place, Color tint) const {
    if (icon) Ui::Box(parent, "Image", {.place = place, .color = tint, .sprite = icon, .keepAspect = true});
    if (icon || !item) return;
    Rect& room = ItemPicture::Add(parent, *item, place, tint);
    const auto* player = dynamic_cast<const PlayerCard*>(item);
    if (!player) return;
    PlayerCardLook::WithIcon(room, *player, [&room, tint](std::shared_ptr<Sprite> face) {
        GameUi::Clear(room);
        Ui::Box(room, "Image", {.color = tint, .sprite = std::move(face), .keepAspect = true});
    });
}

void RewardPart::AddLine(Component& parent, Place place, float size, Align align) const {
    Rect& line = Ui::Group(parent, "Montant", place);
    const float picture = size * 1.25f;
    Label& text = GameUi::Title(line, "Texte", {.text = Text(), .size = size, .align = Align::Left});
    // In a room of 400 with size 40, the picture takes 50; a text of 150 gets 158, and centring
    // leaves (400 - 158 - 50) / 2 = 96 on the left.
    const float room = line.Size().x, wide = std::min(text.PreferredSize().x + 8, room - picture);
    const float left = align == Align::Centre ? std::max(0.0f, (room - wide - picture) / 2) : 0;
    text.GetRect().Set(Place{{0, 0}, {0, 1}, {0, 0.5f}, {left + picture + 10, 0}, {wide, 0}});
    AddPicture(line, Place{{0, 0.5f}, {0, 0.5f}, {0, 0.5f}, {left, 0}, Vec2(picture)});
}

}  // namespace Vorlane
