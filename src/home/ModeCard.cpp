#include "home/ModeCard.h"

#include <algorithm>

#include "base/Texts.h"
#include "home/LocalMatch.h"
#include "player/CollectionService.h"
#include "ui/GameUi.h"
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
        window.AddSibling<RectMask>();
        rays = Ui::Group(window, "Eventail").AddSibling<Rays>();
        rays->SetColor(Color(1, 1, 1, 0.34f));
        rays->SetCatchesTouches(false);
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
    play.Clicked.Add(this, [this] { Chosen(); });
    unknown = AddPieceDisc(*this, nullptr, Color::Hex(0xD8352C), At(Anchor::Centre, {172, 188}));
    GameUi::Title(*unknown, "Inconnu", {.text = "?", .size = 100, .place = Fill(0, 16, 0, 0)});
    ShowOwnPiece();
    The<CollectionService>().Changed.Add(this, &ModeCard::ShowOwnPiece);
}

void ModeCard::ShowOwnPiece() {
    const auto face = LocalMatch::CaptainFace();
    if (own && face == ownFace) return;
    if (own) own->Object().Destroy();
    ownFace = face;
    own = AddPieceDisc(*this, face, Color::Hex(0x2F7FD8), At(Anchor::Centre, {172, 188}));
    Arrange();
}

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
    if (!hint) return;
    const Vec2 size = Get<Rect>()->Size();
    const bool wide = size.x > 1.7f * size.y;
    auto style = [](Label& label, Align align) { label.Restyle([align](TextStyle& s) { s.align = align; }); };
    Place at;
    if (main) {
        const float foot = 166 / size.y, words = 52 / size.y, heading = 80 / size.y;
        const float ground = foot + words + heading;
        title->GetRect().Set(Share(0.05f, foot + words, 0.95f, ground));
        hint->GetRect().Set(Share(0.06f, foot, 0.94f, foot + words));
        const bool room = size.x > 1.12f * size.y;
        at = Share(room ? 0.25f : 0.12f, ground - 0.08f, room ? 0.75f : 0.88f, 0.97f);
        constexpr Vec2 disc{172, 188};
        const float low = ground * size.y - 16, scale = std::min(1.0f, (size.y - 14 - low) / disc.y);
        const float middle = std::max(0.7f, (low + scale * disc.y / 2) / size.y);  // never covers the title
        for (Rect* piece : {own.Get(), unknown.Get()}) {
            piece->Object().SetActive(room);
            piece->Object().SetLocalScale({scale, scale, 1});
            piece->Set(Around({piece == own.Get() ? 0.165f : 0.835f, middle}, disc));
        }
    } else if (wide) {
        at = Share(0.035f, 0.1f, 0.4f, 0.95f);
        title->GetRect().Set(Share(0.41f, 0.54f, 0.97f, 0.88f));
        hint->GetRect().Set(Share(0.41f, 0.14f, 0.975f, 0.58f));
    } else {
        at = Share(0.1f, 0.42f, 0.9f, 0.94f);
        title->GetRect().Set(Share(0.05f, 0.27f, 0.95f, 0.44f));
        hint->GetRect().Set(Share(0.05f, 0.08f, 0.95f, 0.29f));
    }
    style(*title, wide && !main ? Align::Left : Align::Centre);
    style(*hint, wide && !main ? Align::Left : Align::Centre);
    picture->GetRect().Set(at);
    if (rays) {
        const Vec2 middle = (at.anchorMin + at.anchorMax) / 2.0f;
        rays->GetRect().Set(Around(middle, 1.7f * size));
    }
    at.size = {80, 80};
    glow->GetRect().Set(at);
}

}  // namespace Vorlane
