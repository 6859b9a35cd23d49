#include "match_scene/VersusStage.h"

#include <algorithm>
#include <cmath>

#include "base/Easing.h"
#include "base/Text.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "match_fx/CardDrop.h"
#include "ui/GameUi.h"
#include "ui/TeamVisuals.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

namespace {

constexpr float Slant = -7;  // degrees, of the line between the sides
constexpr Color Tops[] = {Color::Hex(0x3F93EA), Color::Hex(0xE85B4A)},
                Feet[] = {Color::Hex(0x0E2C66), Color::Hex(0x64141F)};
constexpr Color DarkTop = Color::Hex(0x5A3A4C), DarkFoot = Color::Hex(0x20121F);
constexpr float WideScreen = 2200, HighScreen = 1250;  // units
constexpr float SlidesIn = 0.3f, Floods = 0.2f, Falls = 0.2f, DealtEvery = 0.05f, TurnsEvery = 0.07f, Turns = 0.22f;

float SideOf(int half) {
    return half == 0 ? -1.0f : 1.0f;
}

bool Still() {
    return UiExperiencePreferences::ReducedMotion();
}

std::string FirstLetter(const std::string& name) {
    const std::u32string letters = CodePoints(Trim(name));
    return letters.empty() ? "?" : ToUpper(Utf8(letters[0]));
}

/// The player as the disc that plays.
void AddFace(Component& card, const std::shared_ptr<Sprite>& art, Color kit) {
    Image& rim = Ui::Box(card, "Pion", {.place = Around({0.5f, 0.57f}, {146, 146}), .color = kit});
    rim.SetSprite(Ui::Disc());
    Image& shape = Ui::Box(rim, "Visage", {.place = Fill(8), .color = kit, .sprite = Ui::Disc()});
    shape.AddSibling<ShapeMask>();
    Ui::Box(shape, "Image", {.place = Fill(2), .sprite = art, .keepAspect = true});
}

/// Somebody whose card nobody knows.
void AddPlainCard(Rect& place, const Poster::Card& card, int half) {
    Image& frame = Ui::Box(place, "Cadre", {.color = MatchUi::Gold, .radius = 16});
    Image& ground = Ui::Box(frame, "Fond", {.place = Fill(4), .color = MatchUi::Hollow, .radius = 11});
    if (card.art) AddFace(ground, card.art, TeamVisuals::KitForSlot(half));
    GameUi::Title(ground, "Nom", {.text = ToUpper(card.name), .size = 36, .place = Share(0.04f, 0.03f, 0.96f, 0.23f)});
    if (card.level < 1) return;
    Image& badge = Ui::Box(frame, "Niveau",
                           {.place = At(Anchor::TopRight, {70, 46}, {-6, -6}), .color = MatchUi::Gold, .radius = 9});
    Ui::Label(badge, "Texte",
              {.text = std::to_string(card.level), .size = 32, .color = MatchUi::DarkText, .bold = true});
}

}  // namespace

VersusStage& VersusStage::Build(Component& parent) {
    return Ui::Group(parent, "Affiche").AddSibling<VersusStage>();
}

/// Whether both look alike.
static bool Same(const Poster& a, const Poster& b) {
    const auto cards = [](const Poster::Card& x, const Poster::Card& y) { return x.name == y.name && x.art == y.art; };
    const auto sides = [&](const Poster::Half& x, const Poster::Half& y) {
        return x.name == y.name && x.note == y.note && std::ranges::equal(x.squad, y.squad, cards);
    };
    return a.title == b.title && sides(a.sides[0], b.sides[0]) && sides(a.sides[1], b.sides[1]);
}

void VersusStage::Show(Poster what, int slot, Moment now) {
    if (content && moment == now && localSlot == slot && Same(poster, what)) return;
    const bool wasWaiting = content && moment == Moment::Waiting;
    continues = bool(content);  // another one already stands there, or this one did
    for (VersusStage* other : Scenes::FindAll<VersusStage>()) continues |= other != this && bool(other->content);
    poster = std::move(what);
    localSlot = slot;
    moment = now;
    arrives = !continues && !Still();
    changes = wasWaiting && now == Moment::Found && slot == 1 && !Still();
    since = Time::RealNow();
    Arrange();
}

void VersusStage::Retitle(const std::string& title) {
    if (std::exchange(poster.title, title) == title) return;
    if (ribbon) ribbon->Object().Destroy();
    BuildTitle();
}

void VersusStage::SetClock(const std::string& now) {
    time = now;
    if (clock && clock->Text() != time) clock->SetText(time);
}

/// The next time it comes anew.
void VersusStage::OnDisabled() {
    if (content) content->Object().Destroy();
    content = nullptr;
}

void VersusStage::OnRectChanged() {
    if (!content || builtFor == Get<Rect>()->Size()) return;
    arrives = changes = false;
    Arrange();
}

/// From scratch: it changes a few times in all.
void VersusStage::Arrange() {
    builtFor = Get<Rect>()->Size();
    if (content) content->Object().Destroy();
    cards.clear();
    content = Ui::Group(*this, "Contenu");
    BuildGround();
    for (int half : {0, 1}) BuildSide(half);
    BuildCentre();
    BuildTitle();
    OnFrame();
}

float VersusStage::Down(float fromTop) const {
    constexpr float Lower = 170;
    return -fromTop - (builtFor.y > HighScreen ? Lower : 0);
}

/// Each side in its own light, with a golden slash between them.
void VersusStage::BuildGround() {
    constexpr float Beyond = 3000;  // any screen's corner, however it is turned
    Rect& ground = Ui::Group(*content, "Camps", At(Anchor::Centre, {0, 0}));
    ground.Object().SetLocalRotation(AngleAxis(Slant, {0, 0, 1}));
    const auto add = [&](const char* name, int half, Color top, Color foot) -> Graphic& {
        const Place place = At(Anchor::Centre, {Beyond, 2200}, {SideOf(half) * Beyond / 2, 0});
        auto& light = Ui::Group(ground, name, place).AddSibling<Shade>();
        light.top = top, light.bottom = foot;
        return light;
    };
    for (int half : {0, 1}) add(half == 0 ? "Camp bleu" : "Camp rouge", half, Tops[half], Feet[half]);
    dark = nullptr;
    if (moment != Moment::Loading) dark = add("Camp inconnu", 1, DarkTop, DarkFoot).AddSibling<CanvasGroup>();
    GameUi::Panel(ground, "Eclair", At(Anchor::Centre, {26, 2200}),
                  {.top = Color::Hex(0xFFF0B0), .bottom = Color::Hex(0xF79A1E), .radius = 0, .depth = 0, .gloss = 0});
    auto& foot = Ui::Group(*content, "Pied", FromBottom(0, 210)).AddSibling<Shade>();
    foot.bottom = Color::Hex(0x071226, 0.95f), foot.top = Color::Hex(0x071226, 0);
}

/// As long as its words; golden for good news.
void VersusStage::BuildTitle() {
    constexpr float High = 116, Tails = 420, Least = 755;
    if (Trim(poster.title).empty()) return;
    const float top = builtFor.y > HighScreen ? 148 : 63;
    Image& cloth = Ui::Box(*content, "Ruban", {.place = At(Anchor::Top, {Least, High}, {0, High / 2 - top})});
    ribbon = cloth.GetRect();
    cloth.SetSprite(moment == Moment::Found ? MatchUi::Art("RubanResultat") : MatchUi::RibbonArt());
    if (moment == Moment::Found) cloth.SetColor(Color::Hex(0xFFB733));
    if (cloth.GetSprite()) cloth.SetBorderMultiplier(cloth.GetSprite()->Size().y / High);
    Label& title = GameUi::Title(
        cloth, "Titre", {.text = ToUpper(poster.title), .size = 60, .smallest = 34, .place = Fill(110, 26, 110, 8)});
    ribbon->SetWidth(std::clamp(title.PreferredSize().x + Tails, Least, builtFor.x - 80));
}

void VersusStage::BuildSide(int half) {
    const float side = SideOf(half), middle = builtFor.x > WideScreen ? 470 : 430;
    sides[size_t(half)] = Ui::Group(*content, half == 0 ? "Domicile" : "Exterieur");
    Rect& whole = *sides[size_t(half)];
    const auto at = [&](Vec2 size, float fromTop, float across = 0) {
        return Around({0.5f, 1}, size, {side * (middle + across), Down(fromTop)});
    };
    auto& rays = Ui::Group(whole, "Rayons", at(Vec2(1900), 306)).AddSibling<Rays>();
    rays.SetColor(Color(1, 1, 1, Unknown(half) ? 0.09f : 0.16f));
    BuildDisc(Ui::Group(whole, "Club", at({262, 262}, 306)), half);

    const Poster::Half& who = Who(half);
    if (who.division && !Unknown(half))
        Ui::Box(whole, "Embleme de division",
                {.place = at({190, 190}, 306, 236), .sprite = who.division, .keepAspect = true});
    const bool own = moment == Moment::Waiting ? half == 0 : half == localSlot;
    GameUi::Text(whole, "Nom",
                 {.text = who.name,
                  .size = 64,
                  .smallest = 36,
                  .place = at({760, 84}, 487),
                  .color = own ? Color::Hex(0xFFD15C) : Color::White});
    GameUi::Text(whole, "Note", {.text = who.note, .size = 44, .place = at({760, 58}, 543), .ellipsis = true});
    BuildCards(whole, half);
}

void VersusStage::BuildDisc(Rect& place, int half) {
    const Color kit = TeamVisuals::KitForSlot(half);
    const bool nobody = Unknown(half);
    Plate& disc = GameUi::Panel(place, "Rond", Fill(),
                                {.top = nobody ? Color::Hex(0x6B4E5F) : Lerp(kit, Color::White, 0.9f),
                                 .bottom = nobody ? Color::Hex(0x3A2535) : Lerp(kit, Color::White, 0.55f),
                                 .edge = nobody ? Color::Hex(0x241320) : kit,
                                 .radius = 131,
                                 .depth = 14,
                                 .gloss = 0});
    if (nobody) unknown = disc.GetRect();
    const Poster::Half& who = Who(half);
    if (who.crest && !nobody)
        Ui::Box(disc, "Blason", {.place = Fill(40, 54, 40, 40), .sprite = who.crest, .keepAspect = true});
    else
        GameUi::Title(disc, "Lettre",
                      {.text = nobody || !who.name.empty() ? FirstLetter(who.name) : "?",
                       .size = 170,
                       .place = Fill(0, 14, 0, 0),
                       .color = Color::Hex(0xF3E4EA)});
    if (!nobody) return;
    ball = Ui::Box(place, "Ballon",
                   {.place = Around({0.5f, 0.5f}, {74, 74}),
                    .sprite = Resources::Load<Sprite>("Collection/ball_cuir"),
                    .keepAspect = true})
               .GetRect();
}

/// The opponent's lie face down until the match loads.
void VersusStage::BuildCards(Rect& side, int half) {
    const bool wide = builtFor.x > WideScreen;
    const float width = wide ? 196 : 168, step = wide ? 217.5f : 171, middle = builtFor.x / 4 + 11;
    const int opponent = moment == Moment::Waiting ? 1 : 1 - localSlot;
    const bool hidden = half == opponent && moment != Moment::Loading;
    const bool turns = half == opponent && moment == Moment::Loading && !arrives && !Still();
    const auto& squad = Who(half).squad;
    const int count = squad.empty() ? (hidden ? Places : 0) : std::min(Places, int(squad.size()));
    for (int i = 0; i < count; ++i) {
        const float across = SideOf(half) * middle + (float(i) - float(count - 1) / 2) * step;
        Rect& place = Ui::Group(side, "Place " + std::to_string(i),
                                Around({0.5f, 1}, {width, width * 1.5f}, {across, Down(596 + width * 0.75f)}));
        Dealt dealt{.turnsAt = turns ? TurnsEvery * float(i + 1) : -1};
        if (!hidden) {
            Rect& face = Ui::Group(place, "Carte");
            const Poster::Card& card = squad[size_t(i)];
            if (card.visual)
                CollectibleCardView::Create(face, *card.visual);
            else
                AddPlainCard(face, card, half);
            dealt.face = face.Object();
        }
        if (hidden || turns) {
            const float light = moment == Moment::Waiting ? 0.62f : 1;
            dealt.back =
                Ui::Box(
                    place, "Dos",
                    {.color = {light, light, light}, .sprite = MatchUi::Art("Kit/kit_dos_carte"), .keepAspect = true})
                    .Object();
        }
        cards.push_back(dealt);
        if (!arrives) continue;
        place.Object().SetActive(false);
        place.Object().Add<CanvasGroup>();
        auto& drop = place.Object().Add<CardDrop>();
        drop.delay = SlidesIn / 2 + DealtEvery * float(i);
        drop.from = {SideOf(half) * 180, -50};  // from the nearer edge of the screen
        place.Object().SetActive(true);
    }
}

void VersusStage::BuildCentre() {
    versus = nullptr;
    clock = nullptr;
    if (moment != Moment::Waiting) {
        versus = Ui::Group(*content, "Versus", Around({0.5f, 1}, {420, 300}, {0, Down(275)}));
        GameUi::Title(*versus, "Texte", {.text = "VS", .size = 236, .color = MatchUi::Gold});
        return;
    }
    Plate& sign = GameUi::Panel(*content, "Horloge", Around({0.5f, 1}, {250, 250}, {0, Down(300)}),
                                {.top = Color::Hex(0x6B3BA6),
                                 .bottom = Color::Hex(0x3A1B6B),
                                 .radius = 125,
                                 .depth = 8,
                                 .gloss = 0.2f,
                                 .golden = true});
    clock = GameUi::Title(sign, "Temps",
                          {.text = time, .size = 92, .place = Fill(24, 20, 24, 16), .color = Color::Hex(0xFFE38A)});
}

// ---- Motion

void VersusStage::OnFrame() {
    if (!content) return;
    const float now = Time::RealNow() - since;
    AnimateSides(now);
    AnimateCentre(now);
    AnimateSearch();
    TurnCards(now);
}

void VersusStage::AnimateSides(float now) {
    const float in = arrives ? 1 - EaseOut(Clamp01(now / SlidesIn)) : 0;
    const float change = changes ? 1 - EaseOut(Clamp01(now / SlidesIn)) : 0;
    // Both sides feel VS fall.
    const float hit = now - Floods - Falls;
    const bool shakes = moment == Moment::Found && !Still() && hit > 0 && hit < 0.25f;
    const float shake = shakes ? 6 * std::sin(hit * 70) * (1 - hit / 0.25f) : 0;
    for (int half : {0, 1}) {
        const float away = SideOf(half) * in * builtFor.x / 2 - SideOf(half) * change * builtFor.x * 0.47f;
        sides[size_t(half)]->SetPosition({away + SideOf(half) * shake, 0});
    }
    if (dark) dark->SetAlpha(moment == Moment::Waiting ? 1 : 1 - Clamp01(now / Floods));
}

/// It falls between the sides once they stand, then beats.
void VersusStage::AnimateCentre(float now) {
    if (!versus) return;
    if (Still() || (moment == Moment::Loading && !arrives)) return versus->Object().SetLocalScale({Vec2(1), 1});
    const float falling = now - (moment == Moment::Found ? Floods : 0.5f);
    const float fall = Clamp01(falling / Falls);
    versus->Object().SetLocalScale({Vec2(falling < 0 ? 0 : 1.6f - 0.6f * fall * fall), 1});
}

/// A ball runs round whoever is waited for.
void VersusStage::AnimateSearch() {
    constexpr float Round = 1.6f, Radius = 172;
    if (moment != Moment::Waiting || !ball) return;
    const float turn = Still() ? 0.12f : std::fmod(Time::RealNow() / Round, 1.0f);
    const float angle = 2 * Pi * (0.25f - turn);
    ball->SetPosition(Radius * Vec2(std::cos(angle), std::sin(angle)));
    if (Still()) return;
    ball->Object().SetLocalRotation(Euler(0, 0, -720 * turn));
    unknown->Object().SetLocalScale({Vec2(1 + 0.035f * std::sin(2.2f * Time::RealNow())), 1});
}

void VersusStage::TurnCards(float now) {
    for (Dealt& card : cards) {
        if (card.turnsAt < 0 || !card.back) continue;
        const float turned = Clamp01((now - card.turnsAt) / Turns);
        const float width = std::abs(1 - 2 * turned);
        card.back->SetActive(turned < 0.5f);
        card.face->SetActive(turned >= 0.5f);
        card.back->SetLocalScale({width, 1, 1});
        card.face->SetLocalScale({width, 1, 1});
    }
}

}  // namespace Vorlane::Match::Runtime
