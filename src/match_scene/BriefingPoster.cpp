#include "match_scene/BriefingPoster.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "engine/Time.h"
#include "match_fx/CardDrop.h"
#include "match_scene/CurtainText.h"
#include "ui/MatchUi.h"
#include "ui/TeamVisuals.h"

namespace Vorlane::Match::Runtime {

namespace {

constexpr Vec2 CardSize{200, 242};
constexpr float CrestAcross = 225;  // of both crests, from the middle

/// The home side's places: three players on the outside, two before them. The away side mirrors them.
struct FanSlot {
    Vec2 place;
    float tilt;  // degrees
};
constexpr FanSlot Fan[]{{{-750, 235}, 3}, {{-750, -35}, 3}, {{-750, -305}, 3}, {{-510, 105}, 1}, {{-510, -165}, 1}};

float SideOf(int slot) {
    return slot == 0 ? -1.0f : 1.0f;
}

void ShowSprite(Image& image, const std::shared_ptr<Sprite>& sprite) {
    image.SetSprite(sprite);
    image.Object().SetActive(sprite != nullptr);
}

/// The player as the disc that plays.
void AddFace(Component& card, const std::shared_ptr<Sprite>& art, Color kit) {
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
void AddPlainCard(SceneObject& object, const MatchBriefing::Card& card, int slot) {
    Image& frame = object.Add<Image>();
    frame.SetColor(MatchUi::Gold);
    frame.SetCatchesTouches(false);
    MatchUi::Round(frame, 16);

    Image& ground = Ui::Box(frame, "Fond", {.place = Fill(4), .color = MatchUi::Hollow, .radius = 11});
    if (card.art) AddFace(ground, card.art, TeamVisuals::KitForSlot(slot));
    CurtainText::Add(
        ground, "Nom", CurtainText::Heading,
        {.text = card.name, .size = 28, .smallest = 18, .place = Share(0.04f, 0.03f, 0.96f, 0.23f), .ellipsis = true});
    if (card.level >= 1) AddLevel(frame, card.level);
}

}  // namespace

BriefingPoster& BriefingPoster::Build(Component& parent) {
    auto& poster = Ui::Group(parent, "Affiche").AddSibling<BriefingPoster>();
    poster.BuildTitle();
    for (int slot : {0, 1}) poster.BuildSide(slot);
    Rect& versus = Ui::Group(poster, "Versus", At(Anchor::Centre, {180, 150}, {0, 190}));
    CurtainText::Add(versus, "Texte", CurtainText::Heading,
                     {.text = "VS", .size = 110, .color = MatchUi::Gold, .bold = true});
    poster.versus = versus;
    poster.BuildRules();
    return poster;
}

void BriefingPoster::BuildTitle() {
    ribbon = Ui::Box(*this, "Ruban",
                     {.place = At(Anchor::Centre, {1120, 140}, {0, 452}),
                      .sprite = MatchUi::RibbonArt(),
                      .mode = ImageMode::Sliced});
    ribbon->SetBorderMultiplier(1.7f);
    if (!ribbon->GetSprite()) ribbon->SetColor(Color::Clear);
    title =
        CurtainText::Add(*ribbon, "Titre", CurtainText::Heading,
                         {.size = 64, .smallest = 30, .place = Fill(210, 20, 210, 20), .bold = true, .ellipsis = true});
}

void BriefingPoster::BuildSide(int slot) {
    const float side = SideOf(slot);
    Side& parts = sides[size_t(slot)];
    Rect& half = Ui::Group(*this, slot == 0 ? "Domicile" : "Exterieur", At(Anchor::Centre, {960, 1080}));
    auto at = [side](Vec2 size, float y) { return At(Anchor::Centre, size, {CrestAcross * side, y}); };

    Image& disc = Ui::Box(half, "Rond",
                          {.place = at({150, 150}, 120), .color = TeamVisuals::KitForSlot(slot), .sprite = Ui::Disc()});
    parts.crest = Ui::Box(disc, "Blason", {.place = Share(0.14f, 0.14f, 0.86f, 0.86f), .keepAspect = true});
    parts.name = CurtainText::Add(half, "Nom", CurtainText::Heading,
                                  {.size = 46, .smallest = 24, .place = at({300, 70}, -5), .bold = true});
    parts.note = CurtainText::Add(
        half, "Note", CurtainText::Reading,
        {.size = 34, .smallest = 28, .place = at({372, 50}, -70), .color = {0.78f, 0.85f, 0.94f}, .ellipsis = true});
    parts.division = Ui::Box(half, "Embleme de division", {.place = at({140, 140}, -174), .keepAspect = true});

    Rect& cards = Ui::Group(half, "Cartes", At(Anchor::Centre, {960, 1080}));
    for (int i = 0; i < Places; ++i) {
        const FanSlot& spot = Fan[i];
        Rect& place = Ui::Group(cards, "Place " + std::to_string(i),
                                At(Anchor::Centre, CardSize, {-side * spot.place.x, spot.place.y}));
        place.Object().SetLocalRotation(AngleAxis(-side * spot.tilt, {0, 0, 1}));
        parts.places[size_t(i)] = place;
    }
}

void BriefingPoster::BuildRules() {
    rulesStrip = Ui::Box(*this, "Regles",
                         {.place = At(Anchor::Centre, {1100, 64}, {0, -400}), .color = {0, 0, 0, 0.32f}, .radius = 20});
    rules = CurtainText::Add(
        *rulesStrip, "Texte", CurtainText::Reading,
        {.size = 38, .smallest = 22, .place = Fill(20, 4, 20, 4), .color = MatchUi::Gold, .wrap = true});
}

void BriefingPoster::Dress() {
    title->SetText(MatchBriefing::Title());
    ribbon->Object().SetActive(!Trim(MatchBriefing::Title()).empty());
    rules->SetText(MatchBriefing::Rules());
    rulesStrip->Object().SetActive(!Trim(MatchBriefing::Rules()).empty());
    for (int slot : {0, 1}) DressSide(slot);
}

void BriefingPoster::DressSide(int slot) {
    const MatchBriefing::Side& side = MatchBriefing::Of(slot);
    Side& parts = sides[size_t(slot)];
    parts.name->SetText(ToUpper(side.name));  // the display face writes small letters oddly
    parts.name->SetColor(MatchBriefing::LocalSlot() == slot ? MatchUi::Gold : Color::White);
    parts.note->SetText(side.note);
    ShowSprite(*parts.division, side.division);
    ShowSprite(*parts.crest, side.crest);
    for (int i = 0; i < Places; ++i) {
        SceneObject& place = parts.places[size_t(i)]->Object();
        for (SceneObject* old : place.Children()) old->Destroy();
        const bool taken = i < int(side.squad.size());
        place.SetActive(taken);
        if (taken) PutCard(*parts.places[size_t(i)], side.squad[size_t(i)], i, slot);
    }
}

void BriefingPoster::PutCard(Rect& place, const MatchBriefing::Card& card, int index, int slot) {
    constexpr float FirstDrop = 0.25f, NextDrop = 0.07f;
    SceneObject& object = place.Object().AddInactiveChild("Carte");
    object.Add<Rect>(Fill());
    object.Add<CanvasGroup>();
    if (card.visual)
        CollectibleCardView::Create(*object.Get<Rect>(), *card.visual);
    else
        AddPlainCard(object, card, slot);

    auto& drop = object.Add<CardDrop>();
    drop.delay = FirstDrop + NextDrop * float(index);
    drop.from = {slot == 0 ? -180.0f : 180.0f, -50};  // from the nearer edge of the screen
    object.SetActive(true);
}

void BriefingPoster::OnFrame() {
    versus->Object().SetLocalScale({Vec2(1 + 0.06f * std::sin(3 * Time::RealNow())), 1});
}

}  // namespace Vorlane::Match::Runtime
