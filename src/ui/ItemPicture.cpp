/*
 * Draws an item's thumbnail into a group at the given place. `Add` asks `Of` for the sprite: the
 * first emote's icon if the item's pack is found and has emotes, or else the item's own icon.
 * Stadiums with a sprite take a branch of their own; the rest fall back from sprite to emblem to
 * letter.
 */
#include "ui/ItemPicture.h"

#include <algorithm>

#include "base/Text.h"
#include "engine/Resources.h"
#include "ui/EmotePacks.h"
#include "ui/GameUi.h"
#include "ui/PlayerCardLook.h"

namespace Vorlane {
namespace {

/// A downloaded stadium has only a square floor texture: round its corners and draw a pitch's lines on it.
void AddPitch(Rect& room, const std::shared_ptr<Sprite>& floor, Color tint) {
    const float side = std::min(room.Size().x, room.Size().y), line = std::max(2.0f, side * 0.014f);
    GameUi::Panel(room, "Bord", At(Anchor::Centre, Vec2(side)),
                  {.radius = side * 0.12f, .line = side * 0.03f, .depth = 0, .gloss = 0, .shadow = 0.3f});
    Image& shape = Ui::Box(room, "Terrain", {.place = At(Anchor::Centre, Vec2(side * 0.95f)), .radius = side * 0.1f});
    // Clips the children to the rounded shape, which also trims the halfway line: it is as long as
    // `side`, the shape only 0.95 of it.
    shape.AddSibling<ShapeMask>();
    Ui::Box(shape, "Sol", {.color = tint, .sprite = floor});
    const Color white = Color(1, 1, 1, 0.75f) * tint;
    Ui::Box(shape, "Ligne", {.place = At(Anchor::Centre, {line, side}), .color = white});
    Ui::Box(shape, "Rond", {.place = At(Anchor::Centre, Vec2(side * 0.3f)), .color = white, .sprite = Ui::Ring()});
    for (const Anchor end : {Anchor::Left, Anchor::Right}) {
        // Pushes each area outwards, beyond the end of the pitch, where the mask cuts it off.
        const Vec2 aside{end == Anchor::Left ? -side * 0.04f : side * 0.04f, 0};
        const Vec2 size{side * 0.2f, side * 0.44f};
        Rect& area = Ui::Group(shape, "Surface", At(end, size, aside));
        const Vec2 flat{size.x, line}, upright{line, size.y};
        Ui::Box(area, "Haut", {.place = At(Anchor::Top, flat), .color = white});
        Ui::Box(area, "Bas", {.place = At(Anchor::Bottom, flat), .color = white});
        Ui::Box(area, "Devant",
                {.place = At(end == Anchor::Left ? Anchor::Right : Anchor::Left, upright), .color = white});
    }
}

}  // namespace

std::shared_ptr<Sprite> ItemPicture::Of(const CollectionItem& item) {
    const Emotes::EmotePack* pack = EmotePacks::Find(item.emotePack);
    return pack && !pack->emotes.empty() ? pack->emotes.front()->Icon() : PlayerCardLook::IconOf(item);
}

Rect& ItemPicture::Add(Component& parent, const CollectionItem& item, Place place, Color tint) {
    Rect& room = Ui::Group(parent, "Image", place);
    auto picture = Of(item);
    if (picture && item.space == CollectionSpace::Stadiums) {
        if (item.IsDownloaded())
            AddPitch(room, picture, tint);
        else
            Ui::Box(room, "Stade",
                    {.color = tint, .sprite = Resources::Borrow("Collection/Arenas/" + item.id), .keepAspect = true});
        return room;
    }
    if (!picture) picture = PlayerCardLook::EmblemOf(item.origin);
    // The "?" appended to the name keeps `front` valid when the name is empty; the picture is then
    // a "?".
    if (picture)
        Ui::Box(room, "Dessin", {.color = tint, .sprite = picture, .keepAspect = true});
    else
        GameUi::Title(room, "Initiale",
                      {.text = Utf8(CodePoints(item.Name() + "?").front()), .size = 0.6f * room.Size().y});
    return room;
}

}  // namespace Vorlane
