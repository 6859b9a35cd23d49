/*
 * Builds a poster of two opposing sides once and fills it with a plan's texts, crests and cards as
 * often as needed. Build creates the fixed parts and keeps references to those that change; Dress
 * writes into them and replaces the cards. Each card is assembled while inactive and gets a
 * CardDrop, which starts when the card is activated. Apart from that, OnFrame animates the VS sign
 * from the time the poster was last enabled. Slot 0 is on the left and slot 1 on the right
 * throughout.
 */
#include "match_scene/BriefingPoster.h"

#include <cmath>
#include <string>

#include "base/Text.h"
#include "engine/Time.h"
#include "match_fx/CardDrop.h"
#include "ui/GameUi.h"
#include "ui/TeamVisuals.h"

namespace Vorlane::Match::Runtime {

namespace {

constexpr float CrestAcross = 430;  // of both crests, from the middle
constexpr float Slant = -7;         // degrees, of the line between the sides
constexpr Color Tops[] = {Color::Hex(0x3F93EA), Color::Hex(0xE85B4A)},
                Feet[] = {Color::Hex(0x0E2C66), Color::Hex(0x64141F)};

// The sign mirrors offsets from the middle: -1 for slot 0 on the left, 1 for any other slot on the
// right.
float SideOf(int slot) {
    return slot == 0 ? -1.0f : 1.0f;
}

void ShowSprite(Image& image, const std::shared_ptr<Sprite>& sprite) {
    image.SetSprite(sprite);
    // An image without a sprite is switched off, as it would otherwise show as an empty box.
    image.Object().SetActive(sprite != nullptr);
}

/// The player as the disc that plays.
void AddFace(Component& card, const std::shared_ptr<Sprite>& art, Color kit) {
    // Three nested layers: a rim of 156, a disc inset by 8 that masks its children, and the
    // picture inset by 2 more. The disc has the kit's colour, which shows wherever the picture is
    // transparent.
    Image& rim = Ui::Box(card, "Pion", {.place = Around({0.5f, 0.57f}, {156, 156}), .color = kit});
    rim.SetSprite(Ui::Disc());
    Image& shape = Ui::Box(rim, "Visage", {.place = Fill(8), .color = kit, .sprite = Ui::Disc()});
    shape.AddSibling<ShapeMask>();
    Ui::Box(shape, "Image", {.place = Fill(2), .sprite = art, .keepAspect = true});
}

void AddLevel(Component& frame, int level) {
    Image& badge = Ui::Box(frame, "Niveau",
                           {.place = At(Anchor::TopRight, {76, 46}, {-6, -6}), .color = MatchUi::Gold, .radius = 9});
    Ui::Label(badge, "Texte", {.text = std::to_string(level), .size = 30, .color = MatchUi::DarkText, .bold = true});
}

/// Somebody whose card nobody knows.
void AddPlainCard(SceneObject& object, const Poster::Card& card, int slot) {
    Image& frame = object.Add<Image>();
    frame.SetColor(MatchUi::Gold);
    frame.SetCatchesTouches(false);
    MatchUi::Round(frame, 16);

    // The inset of 4 leaves a gold edge showing all round.
    Image& ground = Ui::Box(frame, "Fond", {.place = Fill(4), .color = MatchUi::Hollow, .radius = 11});
    if (card.art) AddFace(ground, card.art, TeamVisuals::KitForSlot(slot));
    GameUi::Title(ground, "Nom", {.text = ToUpper(card.name), .size = 36, .place = Share(0.04f, 0.03f, 0.96f, 0.23f)});
    // Levels below 1 mean that there is none to show, so the badge is left out.
    if (card.level >= 1) AddLevel(frame, card.level);
}

}  // namespace

// The only way to get a usable poster: Dress and OnFrame use the parts created here without
// checking them.
BriefingPoster& BriefingPoster::Build(Component& parent) {
    auto& poster = Ui::Group(parent, "Affiche").AddSibling<BriefingPoster>();
    poster.BuildGround();
    for (int slot : {0, 1}) poster.BuildSide(slot);
    poster.versus = Ui::Group(poster, "Versus", At(Anchor::Centre, {380, 260}, {0, 215}));
    GameUi::Title(*poster.versus, "Texte", {.text = "VS", .size = 220, .color = MatchUi::Gold});
    poster.BuildTitle();
    poster.BuildRules();
    return poster;
}

/// Each side in its own light, with a golden slash between them.
void BriefingPoster::BuildGround() {
    constexpr float Beyond = 3000;  // any screen's corner, however it is turned
    Rect& ground = Ui::Group(*this, "Camps", At(Anchor::Centre, {0, 0}));
    ground.Object().SetLocalRotation(AngleAxis(Slant, {0, 0, 1}));
    for (int slot : {0, 1}) {
        // Each half is 3000 wide and centred 1500 from the middle, so the two meet exactly on the
        // slanted line.
        const Place half = At(Anchor::Centre, {Beyond, 2200}, {SideOf(slot) * Beyond / 2, 0});
        auto& light = Ui::Group(ground, slot == 0 ? "Camp bleu" : "Camp rouge", half).AddSibling<Shade>();
        light.top = Tops[slot], light.bottom = Feet[slot];
    }
    GameUi::Panel(ground, "Eclair", At(Anchor::Centre, {26, 2200}),
                  {.top = Color::Hex(0xFFF0B0), .bottom = Color::Hex(0xF79A1E), .radius = 0, .depth = 0, .gloss = 0});
    auto& foot = Ui::Group(*this, "Pied", FromBottom(0, 210)).AddSibling<Shade>();
    foot.bottom = Color::Hex(0x071226, 0.95f), foot.top = Color::Hex(0x071226, 0);
}

void BriefingPoster::BuildTitle() {
    ribbon =
        Ui::Box(*this, "Ruban", {.place = At(Anchor::Centre, {900, 116}, {0, 462}), .sprite = MatchUi::RibbonArt()});
    // Fits the sprite's borders to the drawn height of 116: art 232 high gets a multiplier of 2.
    // Without art the box turns transparent and only the title on it shows.
    if (ribbon->GetSprite())
        ribbon->SetBorderMultiplier(ribbon->GetSprite()->Size().y / 116);
    else
        ribbon->SetColor(Color::Clear);
    title = GameUi::Title(*ribbon, "Titre", {.size = 60, .smallest = 34, .place = Fill(110, 26, 110, 8)});
}

void BriefingPoster::BuildSide(int slot) {
    const float side = SideOf(slot);
    Side& parts = sides[size_t(slot)];
    Rect& half =
        Ui::Group(*this, slot == 0 ? "Domicile" : "Exterieur", slot == 0 ? Share(0, 0, 0.5f, 1) : Share(0.5f, 0, 1, 1));
    // Places a part by its distance from the middle of the screen. The anchor is the inner edge of
    // the half, its right edge for slot 0 and its left edge for slot 1, so 430 becomes -430 or 430
    // and the sides mirror each other.
    auto at = [side](Vec2 size, float y, float across = CrestAcross) {
        return Around({side < 0 ? 1 : 0, 0.5f}, size, {across * side, y});
    };

    auto& rays = Ui::Group(half, "Rayons", at(Vec2(1500), 235)).AddSibling<Rays>();
    rays.SetColor(Color(1, 1, 1, 0.16f));
    const Color kit = TeamVisuals::KitForSlot(slot);
    Plate& disc = GameUi::Panel(half, "Rond", at({240, 240}, 235),
                                {.top = Lerp(kit, Color::White, 0.85f),
                                 .bottom = Lerp(kit, Color::White, 0.45f),
                                 .edge = kit,
                                 .radius = 120,
                                 .gloss = 0});
    parts.crest = Ui::Box(disc, "Blason", {.place = Fill(30, 42, 30, 30), .keepAspect = true});
    parts.name = GameUi::Title(half, "Nom", {.size = 62, .smallest = 36, .place = at({800, 80}, 62)});
    parts.note = GameUi::Text(half, "Note", {.size = 42, .place = at({800, 56}, 2), .ellipsis = true});
    parts.division = Ui::Box(half, "Embleme de division", {.place = at({140, 140}, 235, 650), .keepAspect = true});

    // As wide as the half less 120, and shifted 22 outwards: that leaves 82 free towards the
    // middle and 38 at the screen's edge.
    Rect& cards = Ui::Group(half, "Cartes", Place{{0, 0.5f}, {1, 0.5f}, {0.5f, 0.5f}, {side * 22, -205}, {-120, 310}});
    for (int i = 0; i < Places; ++i) {
        Place place = Share(float(i) / Places, 0, float(i + 1) / Places, 1);
        // Each place gives up 14 of its fifth of the width, which makes the gap between
        // neighbouring cards.
        place.size.x = -14;
        parts.places[size_t(i)] = Ui::Group(cards, "Place " + std::to_string(i), place);
    }
}

void BriefingPoster::BuildRules() {
    rulesStrip = Ui::Box(*this, "Regles",
                         {.place = At(Anchor::Centre, {1100, 56}, {0, -402}), .color = {0, 0, 0, 0.4f}, .radius = 20});
    rules = GameUi::Text(*rulesStrip, "Texte", {.place = Fill(20, 2, 20, 2), .color = MatchUi::Gold});
}

// The plan must have a poster, as it is read unchecked. Title and rules that are empty or only
// blanks take their background with them, because the text is a child of the strip that is
// switched off.
void BriefingPoster::Dress(const MatchPlan& plan) {
    title->SetText(plan.poster->title);
    ribbon->Object().SetActive(!Trim(plan.poster->title).empty());
    rules->SetText(plan.poster->rules);
    rulesStrip->Object().SetActive(!Trim(plan.poster->rules).empty());
    for (int slot : {0, 1}) DressSide(slot, plan.poster->sides[size_t(slot)], plan.localSlot == slot);
}

void BriefingPoster::DressSide(int slot, const Poster::Half& side, bool own) {
    Side& parts = sides[size_t(slot)];
    parts.name->SetText(ToUpper(side.name));  // the display face writes small letters oddly
    parts.name->SetColor(own ? MatchUi::Gold : Color::White);
    parts.note->SetText(side.note);
    ShowSprite(*parts.division, side.division);
    ShowSprite(*parts.crest, side.crest);
    // Goes through all five places, not just the squad, so that cards from an earlier plan
    // disappear. Players beyond the fifth are not shown.
    for (int i = 0; i < Places; ++i) {
        SceneObject& place = parts.places[size_t(i)]->Object();
        for (SceneObject* old : place.Children()) old->Destroy();
        const bool taken = i < int(side.squad.size());
        place.SetActive(taken);
        if (taken) PutCard(*parts.places[size_t(i)], side.squad[size_t(i)], i, slot);
    }
}

void BriefingPoster::PutCard(Rect& place, const Poster::Card& card, int index, int slot) {
    constexpr float FirstDrop = 0.25f, NextDrop = 0.07f;
    // Created inactive, so that CardDrop starts only after its delay and direction are set and the
    // card's content is in place.
    SceneObject& object = place.Object().AddInactiveChild("Carte");
    object.Add<Rect>(Fill());
    object.Add<CanvasGroup>();
    if (card.visual)
        CollectibleCardView::Create(*object.Get<Rect>(), *card.visual);
    else
        AddPlainCard(object, card, slot);

    auto& drop = object.Add<CardDrop>();
    // The cards follow one another from left to right on both sides at once: the first after 0.25
    // seconds, the fifth after 0.53.
    drop.delay = FirstDrop + NextDrop * float(index);
    drop.from = {slot == 0 ? -180.0f : 180.0f, -50};  // from the nearer edge of the screen
    object.SetActive(true);
}

void BriefingPoster::OnEnabled() {
    // Real time, so the sign keeps moving even if game time stands still. Enabling the poster
    // again restarts its fall.
    since = Time::RealNow();
}

/// It falls between the sides once they stand, then beats.
void BriefingPoster::OnFrame() {
    constexpr float Arrives = 0.5f, Falls = 0.2f;
    const float now = Time::RealNow() - since - Arrives, fall = Clamp01(now / Falls);
    // Hidden for the first 0.5 seconds, then shrinking from 1.7 to 1 within 0.2: halfway through
    // the fall the scale is 1.525. The beat starts at the sine's zero, so it joins the fall at
    // exactly 1 and then swings between 0.95 and 1.05.
    const float scale = now < 0 ? 0 : fall < 1 ? 1.7f - 0.7f * fall * fall : 1 + 0.05f * std::sin(3 * (now - Falls));
    versus->Object().SetLocalScale({Vec2(scale), 1});
}

}  // namespace Vorlane::Match::Runtime
