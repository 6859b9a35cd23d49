/*
 * Lays out the parts of a reward as tiles, builds their pictures and animates them. Show() makes
 * one tile per part and picks a layout; the layouts end in AddTile(), which creates the tile's
 * nodes and calls the builder for its kind. RevealAll() and HideAll() animate the nodes that the
 * builders stored in the tiles, so Show() has to come first. Running reveals hold references into
 * the tiles, which is why Show() stops them before it clears the list.
 */
#include "rewards/RewardStage.h"

#include <algorithm>
#include <cmath>

#include "base/Easing.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "cards/Catalogue.h"
#include "engine/Resources.h"
#include "player/CollectionService.h"
#include "ui/CollectibleCardView.h"
#include "ui/GameUi.h"
#include "ui/ItemPicture.h"
#include "ui/PlayerCardLook.h"
#include "ui/RarityLook.h"

namespace Vorlane {
namespace {

constexpr float Gap = 36;
constexpr size_t MostInOneRow = 4;
// BuildMoney() recognises the low plate by its being wider than high, so MoneySize has to stay
// upright and LowMoneySize flat.
constexpr Vec2 CardSize{436, 700}, MoneySize{448, 600}, LowMoneySize{568, 280}, ThingSize{540, 640};
constexpr float RevealInterval = 0.12f;  // seconds between two parts

struct MoneyStyle {
    const char* heap;
    uint32_t top, bottom, ink;
};

MoneyStyle StyleOf(Currency currency) {
    switch (currency) {
        case Currency::Billets: return {"tickets", 0x8A5AD0, 0x43267C, 0xE2C8FF};
        case Currency::Jetons: return {"tokens", 0x3F92DC, 0x1C4A88, 0xC0EAFF};
        default: return {"coins", 0xC9822A, 0x6B3A10, 0xFFD84A};
    }
}

/// "pièces": the text without its number, which is shown separately.
std::string NameOf(Currency currency, int amount) {
    const std::string text = currency == Currency::Pieces ? Texts::Get("Content_Coins", "{0} pièces", {amount})
                             : currency == Currency::Billets
                                 ? Texts::Get("Content_Bills", "{0} billets", {amount})
                                 : Texts::Get("Content_Tokens", "{0} jeton(s) de tirage", {amount});
    // The plural form is chosen while the number is still in the text; only then is everything up
    // to the first space cut off. In a text without a space, find() gives npos, npos + 1 is 0, and
    // the whole text stays.
    const std::string said = Texts::ChoosePlural(text);
    return said.substr(said.find(' ') + 1);
}

void Scale(Ref<Rect>& what, float x, float y) {
    what->Object().SetLocalScale({x, y, 1});
}

/// A flat cylinder, seen from slightly above.
void AddBase(Rect& room, CollectionRarity rarity) {
    const PlateLook look = RarityLook::Plate(rarity);
    constexpr float wide = 430, high = 0.27f * wide, thick = 36, line = 6;
    // A disc that is larger by 6 on each side also starts 6 lower, so outline, surface and
    // highlight keep the same centre.
    const auto disc = [&](const char* name, float down, float larger, Color color) {
        Ui::Box(room, name,
                {.place = At(Anchor::Bottom, {wide + 2 * larger, high + 2 * larger}, {0, 122 + thick - down - larger}),
                 .color = color,
                 .sprite = Ui::Disc()});
    };
    // Covers the height between the centres of the two discs: from 122 + 58 = 180 for the lower
    // one to 216 for the upper one.
    const auto side = [&](const char* name, float larger, Color color) {
        Ui::Box(room, name,
                {.place = At(Anchor::Bottom, {wide + 2 * larger, thick}, {0, 122 + high / 2}), .color = color});
    };
    // Later shapes cover earlier ones: first the three outlines, then the body, and the top
    // surface with its highlight last.
    disc("Contour bas", thick, line, GameUi::Line);
    disc("Contour haut", 0, line, GameUi::Line);
    side("Contour", line, GameUi::Line);
    disc("Bas", thick, 0, look.edge);
    side("Cote", 0, look.edge);
    disc("Dessus", 0, 0, Lerp(look.bottom, look.top, 0.45f));
    disc("Reflet", 0, -14, Lerp(look.bottom, look.top, 0.75f));
}

}  // namespace

void RewardStage::Show(const Reward& reward, bool showNew) {
    // Has to happen before the tiles are cleared, since each reveal works on a reference to its
    // tile.
    for (Routine& part : reveals) part.Stop();
    reveals.clear();
    GameUi::Clear(*this);
    isNew = showNew;
    tiles.clear();
    for (RewardPart& part : RewardPart::Of(reward)) {
        Tile tile{.part = std::move(part)};
        // A part with neither currency nor item, which is what an unknown id gives, becomes a
        // Thing.
        tile.kind = tile.part.currency                             ? Kind::Money
                    : tile.part.item && tile.part.item->IsPlayer() ? Kind::Card
                                                                   : Kind::Thing;
        tile.size = tile.kind == Kind::Card ? CardSize : tile.kind == Kind::Money ? MoneySize : ThingSize;
        tiles.push_back(std::move(tile));
    }
    // The centre remains the answer for more than four parts, for money alone and for an empty
    // reward.
    bestPosition = {0, 0};
    // The list must be complete by now: the layouts take pointers to tiles, and another push_back
    // could move them.
    if (tiles.size() > MostInOneRow) return ArrangeRows();
    Arrange();
    // The pair puts any card or thing above money, since false sorts before true; rarity decides
    // among the rest. Of equal parts the first one wins.
    const auto best = std::ranges::max_element(
        tiles, {}, [](const Tile& tile) { return std::pair(tile.kind != Kind::Money, tile.part.Rarity()); });
    // The position belongs to the outer node; root itself lies within it and is moved by the
    // reveal.
    if (best != tiles.end() && best->kind != Kind::Money) bestPosition = best->root->ParentRect()->Where().position;
}

// --- layout ---

std::vector<RewardStage::Tile*> RewardStage::TilesOf(std::initializer_list<Kind> kinds) {
    // The order of `kinds` comes first, then the order of the tiles. The pointers are valid only
    // until the tiles change.
    std::vector<Tile*> found;
    for (const Kind kind : kinds)
        for (Tile& tile : tiles)
            if (tile.kind == kind) found.push_back(&tile);
    return found;
}

/// One row; on a tall screen money gets a second row below.
void RewardStage::Arrange() {
    const Vec2 room = Get<Rect>()->Size();
    // A room of 1800 × 1000 counts as tall, one of 2000 × 1000 doesn't.
    const bool tall = room.x < 1.9f * room.y;
    auto treasures = TilesOf({Kind::Card, Kind::Thing}), money = TilesOf({Kind::Money});
    auto things = TilesOf({Kind::Thing});
    std::ranges::stable_sort(things, std::greater(), [](Tile* tile) { return tile->part.Rarity(); });
    // Only for three things and nothing else; with money or a card beside them the usual rows
    // apply.
    if (things.size() == 3 && tiles.size() == 3) {
        if (tall) return ArrangeTriangle(things, room);
        // Sorting has put the most valuable one first; the swap takes it to the middle, so A, B, C
        // becomes B, A, C. The larger size must be set before ArrangeRow() measures the row.
        std::swap(things[0], things[1]);
        things[1]->size *= 1.25f;
        return ArrangeRow(things, {0, 0}, room);
    }
    if (!tall || treasures.empty() || money.empty()) {
        treasures.insert(treasures.end(), money.begin(), money.end());
        return ArrangeRow(treasures, {0, 0}, room);
    }
    for (Tile* tile : money) tile->size = LowMoneySize;
    // In a room 1000 high, money takes the lowest 280 and the treasures get 1000 - 280 - 36 = 684.
    // Their middles are then at 158 and -360, measured from the centre.
    const float low = LowMoneySize.y, high = room.y - low - Gap;
    ArrangeRow(treasures, {0, (low + Gap) / 2}, {room.x, high});
    ArrangeRow(money, {0, (low - room.y) / 2}, {room.x, low});
}

Vec2 RewardStage::SizeOf(const std::vector<Tile*>& row) {
    // Starts at -Gap because each tile adds a gap, one more than there are spaces between them.
    // Two things give 540 + 540 + 36 = 1116.
    Vec2 size{-Gap, 0};
    for (const Tile* tile : row) size = {size.x + tile->size.x + Gap, std::max(size.y, tile->size.y)};
    return size;
}

/// At full size, or smaller to fit; a single part is a little larger.
void RewardStage::ArrangeRow(std::vector<Tile*> row, Vec2 middle, Vec2 room) {
    const Vec2 size = SizeOf(row);
    // The tightest limit wins. A single card of 436 × 700 in a room of 1600 × 800 could grow by
    // 3.67 in width, but the height allows just 1.14.
    const float scale = std::min({room.x / size.x, room.y / size.y, row.size() == 1 ? 1.25f : 1.0f});
    float left = middle.x - scale * size.x / 2;
    for (Tile* tile : row) {
        AddTile(*tile, {left + scale * tile->size.x / 2, middle.y}, scale);
        left += scale * (tile->size.x + Gap);
    }
}

/// Three items, sorted by value: the first one above and between the other two.
void RewardStage::ArrangeTriangle(const std::vector<Tile*>& things, Vec2 room) {
    const float scale = std::min(room.x / 1780, room.y / 1040);
    // Set before AddTile(), because BuildThing() derives the scale of its content from this size.
    things[0]->size *= 1.25f;
    // At full scale the upper thing is 800 high and has its middle at 520 - 400 = 120; the lower
    // two have theirs at 320 - 520 = -200.
    AddTile(*things[0], scale * Vec2(0, 1040 / 2 - things[0]->size.y / 2), scale);
    AddTile(*things[1], scale * Vec2(-540, ThingSize.y / 2 - 1040 / 2), scale);
    AddTile(*things[2], scale * Vec2(540, ThingSize.y / 2 - 1040 / 2), scale);
}

/// Splits the tiles into rows of nearly equal length; the first rows get any extra ones.
std::vector<std::vector<RewardStage::Tile*>> RewardStage::SplitIntoRows(size_t rows) {
    std::vector<std::vector<Tile*>> dealt(rows);
    size_t next = 0;
    for (size_t row = 0; row < rows; ++row)
        for (const size_t end = next + (tiles.size() - next + rows - row - 1) / (rows - row); next < end; ++next)
            dealt[row].push_back(&tiles[next]);
    return dealt;
}

/// Uses the number of rows that allows the largest scale, the same for all tiles.
void RewardStage::ArrangeRows() {
    const Vec2 room = Get<Rect>()->Size();
    std::vector<std::vector<Tile*>> best;
    float scale = 0;
    for (size_t count = 1; count <= tiles.size(); ++count) {
        auto rows = SplitIntoRows(count);
        Vec2 whole{0, -Gap};
        for (const auto& row : rows) whole = {std::max(whole.x, SizeOf(row).x), whole.y + SizeOf(row).y + Gap};
        const float fits = std::min(room.x / whole.x, room.y / whole.y);
        // On a tie the earlier result stays, so fewer rows are preferred.
        if (fits <= scale) continue;
        scale = fits, best = std::move(rows);
    }
    float top = -Gap;
    for (const auto& row : best) top += SizeOf(row).y + Gap;
    // Now half of the scaled total height, which is the upper edge measured from the centre. Two
    // rows of 640 at scale 0.5 give 1316 × 0.5 / 2 = 329.
    top *= scale / 2;
    for (const auto& row : best) {
        const Vec2 size = scale * SizeOf(row);
        // The scaled size is passed as the room, so that ArrangeRow() arrives at the same scale
        // again, as long as that is at most 1.
        ArrangeRow(row, {0, top - size.y / 2}, size);
        top -= size.y + scale * Gap;
    }
}

// Uses two nested nodes: the outer one keeps the position and scale from the layout, and the
// animations change only the inner one. They can therefore run from 0 to 1 whatever the layout's
// scale is.
void RewardStage::AddTile(Tile& tile, Vec2 middle, float scale) {
    Rect& place = Ui::Group(*this, "Place", At(Anchor::Centre, tile.size, middle));
    place.Object().SetLocalScale({scale, scale, 1});
    tile.root = Ui::Group(place, "Gain");
    switch (tile.kind) {
        case Kind::Card: return BuildCard(tile);
        case Kind::Money: return BuildMoney(tile);
        case Kind::Thing: return BuildThing(tile);
    }
}

// --- building the tiles ---

void RewardStage::BuildCard(Tile& tile) {
    // Kind::Card was chosen by IsPlayer(). The cast to a reference throws if such an item isn't a
    // PlayerCard.
    const auto& card = dynamic_cast<const PlayerCard&>(*tile.part.item);
    const Place place = At(Anchor::Centre, {CardSize.x, CardSize.x * 1.5f}, {0, -8});
    tile.face = Ui::Group(*tile.root, "Carte", place);
    auto data = PlayerCardLook::Data(card, 1, true);
    // With isNew set, a card is either marked as new or, if already owned, shows the XP for the
    // duplicate. Without it neither appears.
    const bool owned = The<CollectionService>().Current().Has(card.id);
    data.isNew = isNew && !owned;
    if (isNew && owned) data.gain = "+" + GameUi::GroupDigits(card.DuplicateXp()) + " XP";
    CollectibleCardView::Create(*tile.face, data).AddSibling<CardHoloTilt>();
    tile.back = Ui::Group(*tile.root, "Dos de carte", place);
    CollectibleCardView::CreateBack(*tile.back);
    // The face is what shows without an animation; Reveal() turns the back on when it needs it.
    tile.back->Object().SetActive(false);
}

void RewardStage::BuildMoney(Tile& tile) {
    const Currency currency = *tile.part.currency;
    const MoneyStyle money = StyleOf(currency);
    const bool low = tile.size.x > tile.size.y;
    // The plate fills only 482 of the upright tile's 600, which leaves space above it for the heap
    // to stick out.
    Plate& plate = GameUi::Panel(*tile.root, "Plaque", At(Anchor::Bottom, low ? Vec2(568, 256) : Vec2(448, 482)),
                                 {.top = Color::Hex(money.top),
                                  .bottom = Color::Hex(money.bottom),
                                  .edge = Color::Hex(money.bottom) * 0.7f,
                                  .radius = 44,
                                  .golden = true});
    GameUi::Fabric(plate, 0.08f);
    Ui::Box(plate, "Lueur",
            {.place = low ? At(Anchor::Left, {330, 240}, {0, 0}) : At(Anchor::Top, {420, 330}, {0, -10}),
             .color = Color::Hex(money.ink, 0.35f),
             .sprite = Ui::SoftGlow()});
    const Place heap = low ? At(Anchor::Left, {300, 256}, {6, 34}) : At(Anchor::Top, {470, 388}, {0, 110});
    tile.heap = Ui::Group(plate, "Tas", heap);
    Ui::Box(*tile.heap, "Image",
            {.sprite = Resources::Load<Sprite>(std::string("UI/Rewards/") + money.heap), .keepAspect = true});
    const Place words = low ? Fill(280, 22, 26, 14) : Fill(28, 24, 28, 250);
    Rect& lines = Ui::Group(plate, "Textes", words);
    // Has the full amount from the start, so it is right even if no reveal ever runs.
    tile.number = GameUi::Title(lines, "Nombre",
                                {.text = GameUi::GroupDigits(tile.part.amount),
                                 .size = low ? 104.0f : 136.0f,
                                 .place = Share(0, 0.3f, 1, 1),
                                 .color = Color::Hex(money.ink)});
    GameUi::Text(
        lines, "Nom",
        {.text = NameOf(currency, tile.part.amount), .size = 42, .smallest = 30, .place = Share(0, 0.02f, 1, 0.32f)});
}

void RewardStage::BuildThing(Tile& tile) {
    // For the enlarged thing, 675 / 540 = 1.25. Scaling the whole room lets all positions below
    // assume the normal size.
    const float larger = tile.size.x / ThingSize.x;
    Rect& room = Ui::Group(*tile.root, "Objet", At(Anchor::Centre, ThingSize));
    room.Object().SetLocalScale({larger, larger, 1});
    const CollectionRarity rarity = tile.part.Rarity();
    const bool stadium = tile.part.item && tile.part.item->space == CollectionSpace::Stadiums;  // seen from above
    Ui::Box(room, "Halo",
            {.place = At(Anchor::Centre, {640, 640}, {0, 90}),
             .color = tile.part.ink.WithAlpha(0.4f),
             .sprite = Ui::SoftGlow()});
    AddBase(room, rarity);
    const Place picture = At(Anchor::Bottom, {470, 446}, {0, stadium ? 158.0f : 190.0f});
    if (tile.part.item)
        ItemPicture::Add(room, *tile.part.item, picture);
    else
        GameUi::Title(room, "Symbole", {.text = "?", .size = 220, .place = picture, .color = tile.part.ink});
    const bool several = tile.part.amount > 1;
    // With 400 XP per card, one card gives "400 XP" and two give "2 × 400 XP". Other items show
    // their name, with the amount in front only from two on.
    const std::string name = tile.part.xp > 0 ? (several ? tile.part.Text() : GameUi::GroupDigits(tile.part.xp)) + " XP"
                             : several        ? tile.part.Text()
                                              : tile.part.name;
    GameUi::Title(room, "Nom",
                  {.text = ToUpper(name), .size = 54, .smallest = 34, .place = At(Anchor::Bottom, {540, 70}, {0, 58})});
    // Rarity() answers Common for an unknown item, so no label is shown rather than a made-up one.
    if (!tile.part.item) return;
    Plate& pill = GameUi::Panel(room, "Rarete", At(Anchor::Bottom, {250, 56}),
                                {.top = Color::Hex(0x0D1424),
                                 .bottom = Color::Hex(0x0D1424),
                                 .radius = 28,
                                 .line = 0,
                                 .depth = 0,
                                 .gloss = 0,
                                 .shadow = 0});
    GameUi::Title(pill, "Texte",
                  {.text = ToUpper(CollectionCatalog::RarityName(rarity)),
                   .size = 38,
                   .place = ::Vorlane::Fill(14, 4, 14, 0),
                   .color = tile.part.ink});
}

// --- animation ---

Routine RewardStage::RevealAll(std::function<void(size_t)> sound) {
    // All tiles are hidden first; otherwise the later ones would be visible until their turn.
    for (Tile& tile : tiles) Scale(tile.root, 0, 0);
    for (size_t i = 0; i < tiles.size(); ++i) {
        sound(i);
        reveals.push_back(Reveal(i));
        // Shorter than a reveal, so they overlap: the third part starts after 0.24 seconds, while
        // the first is still moving.
        co_await RealSeconds(RevealInterval);
    }
    co_await Until([this] { return std::ranges::none_of(reveals, &Routine::Running); });
}

/// A card rises face down and turns. For money, the plate pops up, the heap falls onto it, and the number counts up.
Routine RewardStage::Reveal(size_t index) {
    Tile& tile = tiles[index];  // stays valid: Show() replaces the tiles and stops this routine
    const Vec2 rest = tile.heap ? tile.heap->Where().position : Vec2(0);
    const bool turns = tile.kind == Kind::Card;
    co_await Animate(turns ? 0.5f : 0.42f, [&tile, rest, turns](float k) {
        if (turns) {
            // Stays at 1 for the first half, while the card rises. Then it falls to 0 at k = 0.75,
            // where the card is seen edge-on and the sides are swapped, and to -1 at the end.
            const float way = std::cos(Pi * std::max(0.0f, 2 * k - 1));  // 1: face down, -1: face up
            tile.back->Object().SetActive(way > 0);
            tile.face->Object().SetActive(way <= 0);
            Scale(tile.root, std::max(0.02f, std::abs(way)), 1);
            tile.root->SetPosition({0, -420 * (1 - EaseOut(std::min(1.0f, 2 * k)))});
            return;
        }
        const float scale = Overshoot(k, 1.9f);
        Scale(tile.root, scale, scale);
        if (tile.heap) tile.heap->SetPosition(rest + Vec2(0, 40 * (1 - EaseOut(k))));
        // For 200, the number is 100 at k = 0.5 and exactly 200 at k = 1.
        if (tile.number) tile.number->SetText(GameUi::GroupDigits(std::lrint(k * float(tile.part.amount))));
    });
}

Routine RewardStage::HideAll() {
    co_await Animate(0.18f, [this](float k) {
        // The tiles stay at scale 0 afterwards, until Show() builds new ones or RevealAll() brings
        // them back.
        for (Tile& tile : tiles) Scale(tile.root, 1 - k, 1 - k);
    });
}

}  // namespace Vorlane
