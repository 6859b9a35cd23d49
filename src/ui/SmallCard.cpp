/*
 * Builds two small pictures of a player out of plates, boxes and masks: a card with its level, and
 * a round piece. Frames and backgrounds are made at once, while the face is added by WithIcon when
 * its picture is there. Both callbacks hold a reference to the element they fill, which is also
 * the owner given to WithIcon, so they don't run after it is destroyed.
 */
#include "ui/SmallCard.h"

#include "ui/GameUi.h"
#include "ui/PlayerCardLook.h"

namespace Vorlane {

Rect& AddSmallCard(Component& parent, const PlayerCard& card, int level, Place place) {
    // Scaling a colour may scale its opacity too, so the darker tones are made opaque again.
    const Color tone = CollectibleCardView::Tone(int(card.rarity)), dark = (tone * 0.55f).WithAlpha(1);
    Plate& frame = GameUi::Panel(parent, "Petite carte", place,
                                 {.top = Lerp(tone, Color::White, 0.35f),
                                  .bottom = (tone * 0.8f).WithAlpha(1),
                                  .edge = dark,
                                  .radius = 16,
                                  .line = 4,
                                  .depth = 5,
                                  .gloss = 0,
                                  .shadow = 0.3f});
    // The lower margin is 14 instead of 9, because the frame's visible side takes up 5 there.
    Rect& inner = Ui::Group(frame, "Interieur", Fill(9, 14, 9, 9));
    Ui::Box(inner, "Fond", {.color = GameUi::Line, .radius = 9});
    // Starts at 27 % of the height while the level's plate reaches up to 29 %. The plate is added
    // later and covers the overlap, so no gap shows between them.
    Rect& window = Ui::Group(inner, "Visage", Place{{0, 0.27f}, {1, 1}, {0.5f, 0.5f}, {0, 0}, {-4, -4}});
    window.AddSibling<RectMask>();
    PlayerCardLook::WithIcon(window, card, [&window](std::shared_ptr<Sprite> art) {
        Image& face = Ui::Box(window, "Image", {.sprite = std::move(art)});
        // The square picture covers the whole window, which isn't square itself, and the mask cuts
        // off what sticks out.
        face.AddSibling<AspectFitter>(1.0f, AspectFitter::EnvelopParent);
    });
    Plate& plate = GameUi::Panel(inner, "Plaque", Share(0, 0, 1, 0.29f),
                                 {.top = Color::Hex(0x1B2942),
                                  .bottom = Color::Hex(0x0D1424),
                                  .radius = 9,
                                  .line = 3,
                                  .depth = 0,
                                  .gloss = 0,
                                  .shadow = 0});
    GameUi::Title(plate, "Niveau", {.text = std::to_string(level), .size = 41, .place = Fill(4, 0, 4, 2)});
    return frame.GetRect();
}

Rect& AddPieceDisc(Component& parent, const PlayerCard* player, Color kit, Place place) {
    // The diameter comes from the place's width, so the place needs a fixed width and not one
    // stretched by anchors.
    const float size = place.size.x;
    Plate& body = GameUi::Panel(parent, "Pion", place,
                                {.top = Lerp(kit, Color::White, 0.3f),
                                 .bottom = kit,
                                 .edge = (kit * 0.62f).WithAlpha(1),
                                 .radius = size / 2,
                                 .line = 6,
                                 .depth = size * 0.09f,
                                 .gloss = 0,
                                 .shadow = 0.35f});
    const float inset = size * 0.13f;
    // For a size of 100 the margins are 13, and 22 at the bottom, where the side of the piece
    // takes up 9.
    Rect& top = Ui::Group(body, "Dessus", Fill(inset, inset + size * 0.09f, inset, inset));
    // Reaches 5 beyond the disc all round and lies beneath it, which leaves a dark rim.
    Ui::Box(top, "Bord", {.place = Fill(-5), .color = GameUi::Line, .sprite = Ui::Disc()});
    Image& disc = Ui::Box(top, "Disque", {.color = Lerp(kit, Color::White, 0.25f), .sprite = Ui::Disc()});
    disc.AddSibling<ShapeMask>();
    // Without a player the piece stays a plain disc in the kit's colour.
    if (player)
        PlayerCardLook::WithIcon(disc, *player, [&disc](std::shared_ptr<Sprite> face) {
            Ui::Box(disc, "Visage", {.sprite = std::move(face), .keepAspect = true});
        });
    return body.GetRect();
}

}  // namespace Vorlane
