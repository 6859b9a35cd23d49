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
constexpr Vec2 CardSize{436, 700}, MoneySize{448, 600}, LowMoneySize{568, 280}, ThingSize{540, 640};
constexpr float Pause = 0.12f;  // seconds between two parts

struct MoneyLook {
    const char* heap;
    uint32_t top, bottom, ink;
};

MoneyLook LookOf(Currency currency) {
    switch (currency) {
        case Currency::Tickets: return {"tickets", 0x8A5AD0, 0x43267C, 0xE2C8FF};
        case Currency::Tokens: return {"tokens", 0x3F92DC, 0x1C4A88, 0xC0EAFF};
        default: return {"coins", 0xC9822A, 0x6B3A10, 0xFFD84A};
    }
}

/// "pièces": the text without its number, which is shown separately.
std::string NameOf(Currency currency, int amount) {
    const std::string text = currency == Currency::Coins ? Texts::Get("Content_Coins", "{0} pièces", {amount})
                             : currency == Currency::Tickets
                                 ? Texts::Get("Content_Bills", "{0} billets", {amount})
                                 : Texts::Get("Content_Tokens", "{0} jeton(s) de tirage", {amount});
    const std::string said = Texts::Agreed(text);
    return said.substr(said.find(' ') + 1);
}

void Scale(Ref<Rect>& what, float x, float y) {
    what->Object().SetLocalScale({x, y, 1});
}

/// A flat cylinder, seen from slightly above.
void AddBase(Rect& room, CollectionRarity rarity, float wide) {
    const PlateLook look = RarityLook::Plate(rarity);
    const float high = 0.27f * wide, thick = 36, line = 6;
    const auto disc = [&](const char* name, float down, float larger, Color color) {
        Ui::Box(room, name,
                {.place = At(Anchor::Bottom, {wide + 2 * larger, high + 2 * larger}, {0, 122 + thick - down - larger}),
                 .color = color,
                 .sprite = Ui::Disc()});
    };
    const auto side = [&](const char* name, float larger, Color color) {
        Ui::Box(room, name,
                {.place = At(Anchor::Bottom, {wide + 2 * larger, thick}, {0, 122 + high / 2}), .color = color});
    };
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
    for (Routine& part : coming) part.Stop();
    coming.clear();
    GameUi::Clear(*this);
    isNew = showNew;
    pieces.clear();
    for (RewardPart& part : RewardPart::Of(reward)) {
        Piece piece{.part = std::move(part)};
        piece.kind = piece.part.currency                              ? Kind::Money
                     : piece.part.item && piece.part.item->IsPlayer() ? Kind::Card
                                                                      : Kind::Thing;
        piece.size = piece.kind == Kind::Card ? CardSize : piece.kind == Kind::Money ? MoneySize : ThingSize;
        pieces.push_back(std::move(piece));
    }
    heart = {0, 0};
    if (pieces.size() > MostInOneRow) return ArrangeRows();
    Arrange();
    const auto best = std::ranges::max_element(
        pieces, {}, [](const Piece& piece) { return std::pair(piece.kind != Kind::Money, piece.part.Rarity()); });
    if (best != pieces.end() && best->kind != Kind::Money) heart = best->root->ParentRect()->Where().position;
}

// --- layout ---

std::vector<RewardStage::Piece*> RewardStage::PiecesOf(std::initializer_list<Kind> kinds) {
    std::vector<Piece*> found;
    for (const Kind kind : kinds)
        for (Piece& piece : pieces)
            if (piece.kind == kind) found.push_back(&piece);
    return found;
}

/// One row; on a tall screen money gets a second row below.
void RewardStage::Arrange() {
    const Vec2 room = Get<Rect>()->Size();
    const bool tall = room.x < 1.9f * room.y;
    auto treasures = PiecesOf({Kind::Card, Kind::Thing}), money = PiecesOf({Kind::Money});
    auto things = PiecesOf({Kind::Thing});
    std::ranges::stable_sort(things, std::greater(), [](Piece* piece) { return piece->part.Rarity(); });
    if (things.size() == 3 && pieces.size() == 3) {
        if (tall) return ArrangeTriangle();
        std::swap(things[0], things[1]);
        things[1]->size *= 1.25f;
        return ArrangeRow(things, {0, 0}, room);
    }
    if (!tall || treasures.empty() || money.empty()) {
        treasures.insert(treasures.end(), money.begin(), money.end());
        return ArrangeRow(treasures, {0, 0}, room);
    }
    for (Piece* piece : money) piece->size = LowMoneySize;
    const float low = LowMoneySize.y, high = room.y - low - Gap;
    ArrangeRow(treasures, {0, (low + Gap) / 2}, {room.x, high});
    ArrangeRow(money, {0, (low - room.y) / 2}, {room.x, low});
}

Vec2 RewardStage::SizeOf(const std::vector<Piece*>& row) {
    Vec2 size{-Gap, 0};
    for (const Piece* piece : row) size = {size.x + piece->size.x + Gap, std::max(size.y, piece->size.y)};
    return size;
}

/// At full size, or smaller to fit; a single piece is a little larger.
void RewardStage::ArrangeRow(std::vector<Piece*> row, Vec2 middle, Vec2 room) {
    const Vec2 size = SizeOf(row);
    const float scale = std::min({room.x / size.x, room.y / size.y, row.size() == 1 ? 1.25f : 1.0f});
    float left = middle.x - scale * size.x / 2;
    for (Piece* piece : row) {
        Put(*piece, {left + scale * piece->size.x / 2, middle.y}, scale);
        left += scale * (piece->size.x + Gap);
    }
}

/// Three items: the most valuable one above and between the other two.
void RewardStage::ArrangeTriangle() {
    auto things = PiecesOf({Kind::Thing});
    std::ranges::stable_sort(things, std::greater(), [](Piece* piece) { return piece->part.Rarity(); });
    const Vec2 room = Get<Rect>()->Size();
    const float scale = std::min(room.x / 1780, room.y / 1040);
    things[0]->size *= 1.25f;
    Put(*things[0], scale * Vec2(0, 1040 / 2 - things[0]->size.y / 2), scale);
    Put(*things[1], scale * Vec2(-540, ThingSize.y / 2 - 1040 / 2), scale);
    Put(*things[2], scale * Vec2(540, ThingSize.y / 2 - 1040 / 2), scale);
}

/// Splits the pieces into rows of nearly equal length; the first rows get any extra ones.
std::vector<std::vector<RewardStage::Piece*>> RewardStage::InRows(size_t rows) {
    std::vector<std::vector<Piece*>> dealt(rows);
    size_t next = 0;
    for (size_t row = 0; row < rows; ++row)
        for (const size_t end = next + (pieces.size() - next + rows - row - 1) / (rows - row); next < end; ++next)
            dealt[row].push_back(&pieces[next]);
    return dealt;
}

/// Uses the number of rows that allows the largest scale, the same for all pieces.
void RewardStage::ArrangeRows() {
    const Vec2 room = Get<Rect>()->Size();
    std::vector<std::vector<Piece*>> best;
    float scale = 0;
    for (size_t count = 1; count <= pieces.size(); ++count) {
        auto rows = InRows(count);
        Vec2 whole{0, -Gap};
        for (const auto& row : rows) whole = {std::max(whole.x, SizeOf(row).x), whole.y + SizeOf(row).y + Gap};
        const float fits = std::min(room.x / whole.x, room.y / whole.y);
        if (fits <= scale) continue;
        scale = fits, best = std::move(rows);
    }
    float top = -Gap;
    for (const auto& row : best) top += SizeOf(row).y + Gap;
    top *= scale / 2;
    for (const auto& row : best) {
        const Vec2 size = scale * SizeOf(row);
        ArrangeRow(row, {0, top - size.y / 2}, size);
        top -= size.y + scale * Gap;
    }
}

void RewardStage::Put(Piece& piece, Vec2 middle, float scale) {
    Rect& place = Ui::Group(*this, "Place", At(Anchor::Centre, piece.size, middle));
    place.Object().SetLocalScale({scale, scale, 1});
    piece.root = Ui::Group(place, "Gain");
    switch (piece.kind) {
        case Kind::Card: return BuildCard(piece);
        case Kind::Money: return BuildMoney(piece);
        case Kind::Thing: return BuildThing(piece);
    }
}

// --- building the pieces ---

void RewardStage::BuildCard(Piece& piece) {
    const auto& card = dynamic_cast<const PlayerCard&>(*piece.part.item);
    const Place place = At(Anchor::Centre, {CardSize.x, CardSize.x * 1.5f}, {0, -8});
    piece.face = Ui::Group(*piece.root, "Carte", place);
    auto data = PlayerCardLook::Data(card, 1, true);
    const bool owned = The<CollectionService>().Current().Has(card.id);
    data.isNew = isNew && !owned;
    if (isNew && owned) data.gain = "+" + GameUi::Group(card.DuplicateXp()) + " XP";
    CollectibleCardView::Create(*piece.face, data).AddSibling<CardHoloTilt>();
    piece.back = Ui::Group(*piece.root, "Dos de carte", place);
    CollectibleCardView::CreateBack(*piece.back);
    piece.back->Object().SetActive(false);
}

void RewardStage::BuildMoney(Piece& piece) {
    const Currency currency = *piece.part.currency;
    const MoneyLook money = LookOf(currency);
    const bool low = piece.size.x > piece.size.y;
    Plate& plate = GameUi::Panel(*piece.root, "Plaque", At(Anchor::Bottom, low ? Vec2(568, 256) : Vec2(448, 482)),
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
    piece.heap = Ui::Group(plate, "Tas", heap);
    Ui::Box(*piece.heap, "Image",
            {.sprite = Resources::Load<Sprite>(std::string("UI/Rewards/") + money.heap), .keepAspect = true});
    const Place words = low ? Fill(280, 22, 26, 14) : Fill(28, 24, 28, 250);
    Rect& lines = Ui::Group(plate, "Textes", words);
    piece.number = GameUi::Title(lines, "Nombre",
                                 {.text = GameUi::Group(piece.part.amount),
                                  .size = low ? 104.0f : 136.0f,
                                  .place = Share(0, 0.3f, 1, 1),
                                  .color = Color::Hex(money.ink)});
    GameUi::Text(
        lines, "Nom",
        {.text = NameOf(currency, piece.part.amount), .size = 42, .smallest = 30, .place = Share(0, 0.02f, 1, 0.32f)});
}

void RewardStage::BuildThing(Piece& piece) {
    const float larger = piece.size.x / ThingSize.x;
    Rect& room = Ui::Group(*piece.root, "Objet", At(Anchor::Centre, ThingSize));
    room.Object().SetLocalScale({larger, larger, 1});
    const CollectionRarity rarity = piece.part.Rarity();
    const bool stadium = piece.part.item && piece.part.item->space == CollectionSpace::Stadiums;  // seen from above
    Ui::Box(room, "Halo",
            {.place = At(Anchor::Centre, {640, 640}, {0, 90}),
             .color = piece.part.ink.WithAlpha(0.4f),
             .sprite = Ui::SoftGlow()});
    AddBase(room, rarity, 430);
    const Place picture = At(Anchor::Bottom, {470, 446}, {0, stadium ? 158.0f : 190.0f});
    if (piece.part.item)
        ItemPicture::Add(room, *piece.part.item, picture);
    else
        GameUi::Title(room, "Symbole", {.text = "?", .size = 220, .place = picture, .color = piece.part.ink});
    const bool several = piece.part.amount > 1;
    const std::string name = piece.part.xp > 0 ? (several ? piece.part.Text() : GameUi::Group(piece.part.xp)) + " XP"
                             : several         ? piece.part.Text()
                                               : piece.part.name;
    GameUi::Title(room, "Nom",
                  {.text = ToUpper(name), .size = 54, .smallest = 34, .place = At(Anchor::Bottom, {540, 70}, {0, 58})});
    if (!piece.part.item) return;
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
                   .color = piece.part.ink});
}

// --- animation ---

Routine RewardStage::Come(std::function<void(size_t)> sound) {
    for (Piece& piece : pieces) Scale(piece.root, 0, 0);
    for (size_t i = 0; i < pieces.size(); ++i) {
        sound(i);
        coming.push_back(Reveal(i));
        co_await RealSeconds(Pause);
    }
    co_await Until([this] { return std::ranges::none_of(coming, &Routine::Running); });
}

/// A card rises face down and turns. For money, the plate pops up, the heap falls onto it, and the number counts up.
Routine RewardStage::Reveal(size_t index) {
    Piece& piece = pieces[index];  // stays valid: Show() replaces the pieces and stops this routine
    const Vec2 rest = piece.heap ? piece.heap->Where().position : Vec2(0);
    const bool turns = piece.kind == Kind::Card;
    co_await Animate(turns ? 0.5f : 0.42f, [&piece, rest, turns](float k) {
        if (turns) {
            const float way = std::cos(Pi * std::max(0.0f, 2 * k - 1));  // 1: face down, -1: face up
            piece.back->Object().SetActive(way > 0);
            piece.face->Object().SetActive(way <= 0);
            Scale(piece.root, std::max(0.02f, std::abs(way)), 1);
            piece.root->SetPosition({0, -420 * (1 - EaseOut(std::min(1.0f, 2 * k)))});
            return;
        }
        const float scale = Overshoot(k, 1.9f);
        Scale(piece.root, scale, scale);
        if (piece.heap) piece.heap->SetPosition(rest + Vec2(0, 40 * (1 - EaseOut(k))));
        if (piece.number) piece.number->SetText(GameUi::Group(std::lrint(k * float(piece.part.amount))));
    });
}

Routine RewardStage::Leave() {
    co_await Animate(0.18f, [this](float k) {
        for (Piece& piece : pieces) Scale(piece.root, 1 - k, 1 - k);
    });
}

}  // namespace Vorlane
