/*
 * Builds the card of a game mode and lays it out again whenever its size changes. Add() creates
 * the animated holder and the pressable face, then Build() fills the face; a press raises Chosen,
 * and the caller decides what that opens. The main card also gets rays, a play button and two
 * piece discs, one of which follows the squad's captain. Arrange() places the parts that depend on
 * the card's shape.
 */
#include "home/ModeCard.h"

#include <algorithm>

#include "base/Texts.h"
#include "home/LocalMatch.h"
#include "player/CollectionService.h"
#include "ui/GameUi.h"
#include "ui/PlayerCardLook.h"
#include "ui/PopIn.h"
#include "ui/PressScale.h"
#include "ui/SmallCard.h"

namespace Vorlane {

ModeCard& ModeCard::Add(Component& parent, const Look& look, Place place, float delay) {
    // Two objects, as both are scaled: the holder when the card appears, the card itself when it is pressed.
    Rect& holder = Ui::Group(parent, "Place " + look.name, place);
    holder.AddSibling<CanvasGroup>();
    holder.AddSibling<PopIn>().delay = delay;

    PlateLook plate{.top = look.top, .bottom = look.bottom, .edge = look.edge};
    plate.radius = 38, plate.line = 6, plate.depth = 15, plate.gloss = 0.38f, plate.golden = look.main;
    Plate& face = GameUi::Panel(holder, look.name, Fill(), plate);
    auto& button = GameUi::MakeButton(face);
    auto& card = face.AddSibling<ModeCard>();
    button.Clicked.Add(&card, [&card] { card.Chosen(); });
    button.Get<PressScale>()->pressedScale = 0.97f;
    card.Build(look);
    return card;
}

void ModeCard::Build(const Look& look) {
    main = look.main;
    if (main) {
        Rect& window = Ui::Group(*this, "Rayons", Fill(20, 32, 20, 20));
        // Arrange() makes the rays 1.7 times as large as the card, so they must be cut off inside
        // its frame.
        window.AddSibling<RectMask>();
        rays = Ui::Group(window, "Eventail").AddSibling<Rays>();
        rays->SetColor(Color(1, 1, 1, 0.34f));
    }
    GameUi::Fabric(*this, main ? 0.04f : 0.07f);
    glow = Ui::Box(*this, "Halo", {.color = Color(1, 1, 1, main ? 0.55f : 0.34f), .sprite = Ui::SoftGlow()});
    picture = Ui::Box(*this, "Icone", {.sprite = MatchUi::Art(look.picture), .keepAspect = true});
    title = GameUi::Title(*this, "Titre",
                          {.text = look.title,
                           .size = main ? 70.0f : 52.0f,
                           .smallest = 30,
                           .color = main ? Color::Hex(0xFFDF72) : Color::White});
    hint = GameUi::Text(*this, "Sous-titre",
                        {.text = look.hint, .size = 37, .smallest = 30, .color = Color::Hex(0xEAF6F4), .wrap = true});
    if (main) BuildMain();
    Arrange();
}

void ModeCard::BuildMain() {
    auto& play = GameUi::Button(*this, "Action Jouer",
                                {.text = Texts::Get("Home_Play", "JOUER"),
                                 .size = 78,
                                 .tone = Tone::Gold,
                                 .place = Place{{0.13f, 0}, {0.87f, 0}, {0.5f, 0}, {0, 36}, {0, 128}}});
    // Raises the same event as a press on the rest of the card, so callers need one handler.
    play.Clicked.Add(this, [this] { Chosen(); });
    // Created before ShowOwnPiece(), whose Arrange() places both discs and needs this one to
    // exist.
    unknownPiece = AddPieceDisc(*this, nullptr, Color::Hex(0xD8352C), At(Anchor::Centre, {172, 188}));
    GameUi::Title(*unknownPiece, "Inconnu", {.text = "?", .size = 100, .place = Fill(0, 16, 0, 0)});
    ShowOwnPiece();
    The<CollectionService>().Changed.Add(this, &ModeCard::ShowOwnPiece);
}

// Shows the captain's face on the left disc, or a disc without a card if there is no captain. The
// collection also changes for other reasons, so the disc is kept while the face is the same
// sprite. `shownFace` keeps that sprite alive, so a new one can't turn up at the same address and
// pass for it.
void ModeCard::ShowOwnPiece() {
    const PlayerCard* captain = LocalMatch::Captain();
    const auto face = captain ? PlayerCardLook::IconOf(*captain) : nullptr;
    if (ownPiece && face && face == shownFace) return;
    if (ownPiece) ownPiece->Object().Destroy();
    shownFace = face;
    ownPiece = AddPieceDisc(*this, captain, Color::Hex(0x2F7FD8), At(Anchor::Centre, {172, 188}));
    // The new disc still lacks its position, scale and visibility, and the title has to come in
    // front of it again.
    Arrange();
}

// The badge sits across the upper right corner and sticks out 21 above the card. A second call
// would add a second badge.
void ModeCard::ShowSoon() {
    PlateLook look = GameUi::Look(Tone::Dark);  // gold is reserved for modes that can be played
    look.radius = 30, look.line = 5, look.depth = 0, look.gloss = 0, look.shadow = 0;
    Plate& badge = GameUi::Panel(*this, "Badge Bientot", Place{{1, 1}, {1, 1}, {1, 0.5f}, {-14, -6}, {206, 54}}, look);
    GameUi::Text(badge, "Texte",
                 {.text = Texts::Get("Home_Soon_Badge", "BIENTÔT"),
                  .size = 32,
                  .place = Fill(14, 4, 14, 4),
                  .color = GameUi::Gold});
}

void ModeCard::Arrange() {
    // The size can change before Build() has created the texts; `hint` is the later of the two.
    if (!hint) return;
    const Vec2 size = Get<Rect>()->Size();
    // 680 x 340 is wide, 520 x 400 is not. The main card ignores this and always centres its text.
    const bool wide = size.x > 1.7f * size.y;
    Place image = main ? ArrangeMain(size) : ArrangeOther(wide);
    for (Label* label : {title.Get(), hint.Get()})
        label->Restyle([&](TextStyle& style) { style.align = wide && !main ? Align::Left : Align::Centre; });
    picture->GetRect().Set(image);
    // Centred on the picture, from the middle of its anchors.
    if (rays) rays->GetRect().Set(Around((image.anchorMin + image.anchorMax) / 2.0f, 1.7f * size));
    image.size = {80, 80};  // larger than the picture
    glow->GetRect().Set(image);
}

/// From bottom to top: button, hint, title, and the picture between the two pieces, if they fit. Returns the picture's
/// place.
Place ModeCard::ArrangeMain(Vec2 size) {
    // The play button ends 164 above the lower edge, so the hint starts at 166. With 52 for the
    // hint and 80 for the title, the title ends at 298, whatever the card's height.
    const float hintBottom = 166 / size.y, titleBottom = hintBottom + 52 / size.y, titleTop = titleBottom + 80 / size.y;
    hint->GetRect().Set(Share(0.06f, hintBottom, 0.94f, titleBottom));
    title->GetRect().Set(Share(0.05f, titleBottom, 0.95f, titleTop));
    title->Object().MoveLast();  // the pieces touch its accents at 16:9

    constexpr Vec2 piece{172, 188};
    const bool piecesFit = size.x > 1.12f * size.y;
    // The discs may reach 16 into the title's box and stay 14 below the upper edge. A height of
    // 460 leaves 164 for a disc of 188, hence a scale of 0.87; at 700 they keep their full size.
    const float lowest = titleTop * size.y - 16, scale = std::min(1.0f, (size.y - 14 - lowest) / piece.y);
    const float middle = std::max(0.7f, (lowest + scale * piece.y / 2) / size.y);  // never covers the title
    for (const auto& [rect, x] : {std::pair(ownPiece.Get(), 0.165f), std::pair(unknownPiece.Get(), 0.835f)}) {
        rect->Object().SetActive(piecesFit);
        rect->Object().SetLocalScale({scale, scale, 1});
        rect->Set(Around({x, middle}, piece));
    }
    // Without the discs the picture may use their room: 76% of the width instead of half.
    return Share(piecesFit ? 0.25f : 0.12f, titleTop - 0.08f, piecesFit ? 0.75f : 0.88f, 0.97f);
}

// Places title and hint, and returns the place left for the picture: the left 40% of a wide card,
// otherwise the upper part.
Place ModeCard::ArrangeOther(bool wide) {
    if (wide) {
        title->GetRect().Set(Share(0.41f, 0.54f, 0.95f, 0.88f));
        hint->GetRect().Set(Share(0.41f, 0.14f, 0.975f, 0.58f));
        return Share(0.035f, 0.1f, 0.4f, 0.95f);
    }
    title->GetRect().Set(Share(0.05f, 0.27f, 0.95f, 0.44f));
    hint->GetRect().Set(Share(0.05f, 0.08f, 0.95f, 0.29f));
    return Share(0.1f, 0.42f, 0.9f, 0.94f);
}

}  // namespace Vorlane
