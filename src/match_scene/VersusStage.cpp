/*
 * Builds and animates a poster of two opposing sides, with discs, names and cards, and a "VS" or a
 * clock between them. Show stores the poster and the moment, decides which motions will play and
 * calls Arrange, which discards the old content and builds the new one from measures that suit the
 * screen. The building methods leave references to the parts that move. From then on, OnFrame
 * places these parts by the real time since Show. A new size rebuilds the content without an
 * entrance, and disabling the stage discards it.
 */
#include "match_scene/VersusStage.h"

#include <algorithm>
#include <cmath>

#include "base/Easing.h"
#include "base/Text.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "match_scene/CardDrop.h"
#include "ui/ClubDisc.h"
#include "ui/GameUi.h"
#include "ui/MotionAndSound.h"
#include "ui/TeamVisuals.h"

namespace Vorlane::Match::Runtime {

namespace {

constexpr float Slant = -7;  // degrees, of the line between the sides
constexpr Color TopColors[] = {Color::Hex(0x3F93EA), Color::Hex(0xE85B4A)},
                FootColors[] = {Color::Hex(0x0E2C66), Color::Hex(0x64141F)};
constexpr Color DarkTop = Color::Hex(0x5A3A4C), DarkFoot = Color::Hex(0x20121F);
constexpr float WideScreen = 2200, HighScreen = 1250;  // units
constexpr float SlideSeconds = 0.3f, RevealSeconds = 0.2f, FallSeconds = 0.2f, DealInterval = 0.05f,
                TurnInterval = 0.07f, TurnSeconds = 0.22f;

// The factor that mirrors offsets: -1 for the left half, 1 for the right one.
float SideOf(int half) {
    return half == 0 ? -1.0f : 1.0f;
}

/// The player's picture as a round piece.
void AddFace(Component& card, const std::shared_ptr<Sprite>& art, Color kit) {
    Image& rim =
        Ui::Box(card, "Pion", {.place = Around({0.5f, 0.57f}, {146, 146}), .color = kit, .sprite = Ui::Disc()});
    Image& shape = Ui::Box(rim, "Visage", {.place = Fill(8), .color = kit, .sprite = Ui::Disc()});
    shape.AddSibling<ShapeMask>();
    Ui::Box(shape, "Image", {.place = Fill(2), .sprite = art, .keepAspect = true});
}

/// A player without card data.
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

// Both kinds of card sit in a group of their own, so that TurnCards can hide and narrow either of
// them as a whole.
Rect& AddFront(Rect& place, const Poster::Card& card, int half) {
    Rect& face = Ui::Group(place, "Carte");
    if (card.visual)
        CollectibleCardView::Create(face, *card.visual);
    else
        AddPlainCard(face, card, half);
    return face;
}

// `light` is a grey that tints the back: 1 leaves the picture as it is, 0.62 darkens it.
Image& AddBack(Rect& place, float light) {
    return Ui::Box(place, "Dos",
                   {.color = {light, light, light}, .sprite = MatchUi::Art("Kit/kit_dos_carte"), .keepAspect = true});
}

/// One card after the other comes from the nearer edge of the screen.
void LetDrop(Rect& place, int half, int index) {
    // The object stays inactive until CardDrop has its delay and its starting offset, so it can't
    // start with default values.
    place.Object().SetActive(false);
    place.Object().Add<CanvasGroup>();
    auto& drop = place.Object().Add<CardDrop>();
    // The first card comes after 0.15 s, while the sides are still sliding, and the fifth after
    // 0.35 s.
    drop.delay = SlideSeconds / 2 + DealInterval * float(index);
    drop.from = {SideOf(half) * 180, -50};
    place.Object().SetActive(true);
}

}  // namespace

VersusStage& VersusStage::Build(Component& parent) {
    return Ui::Group(parent, "Affiche").AddSibling<VersusStage>();
}

/// Whether both look alike.
static bool Same(const Poster& a, const Poster& b) {
    // A card is judged by its name and art alone. Squads of different lengths are never equal.
    const auto cards = [](const Poster::Card& x, const Poster::Card& y) { return x.name == y.name && x.art == y.art; };
    const auto sides = [&](const Poster::Half& x, const Poster::Half& y) {
        return x.name == y.name && x.note == y.note && std::ranges::equal(x.squad, y.squad, cards);
    };
    return a.title == b.title && a.cup == b.cup && sides(a.sides[0], b.sides[0]) && sides(a.sides[1], b.sides[1]);
}

// Showing the same thing again changes nothing, so repeated calls don't restart the motions. After
// OnDisabled there is no content, and even the same poster is built again.
void VersusStage::Show(Poster what, int slot, Moment now) {
    if (content && moment == now && localSlot == slot && Same(poster, what)) return;
    // Must be read before `moment` is overwritten below.
    const bool wasWaiting = content && moment == Moment::Waiting;
    continues = bool(content);  // this one or another one is already visible
    for (VersusStage* other : Scenes::FindAll<VersusStage>()) continues |= other != this && bool(other->content);
    poster = std::move(what);
    localSlot = slot;
    moment = now;
    slidesIn = !continues && !ReducedMotion();
    // While waiting, the local player always stands on the left. If slot 1 turns out to be theirs,
    // they belong on the right, and the sides change places.
    sidesSwap = wasWaiting && now == Moment::Found && slot == 1 && !ReducedMotion();
    // Must be set before Arrange, which already runs the first frame of the motions.
    shownAt = Time::RealNow();
    Arrange();
}

void VersusStage::Retitle(const std::string& title) {
    // The ribbon's width depends on its text, so it is built anew. The other parts stay, and their
    // motions go on undisturbed.
    if (std::exchange(poster.title, title) == title) return;
    if (ribbon) ribbon->Object().Destroy();
    BuildTitle();
}

void VersusStage::SetClock(const std::string& now) {
    // Kept even when no clock is visible: BuildCentre starts the next one with this text.
    clockText = now;
    if (clock && clock->Text() != clockText) clock->SetText(clockText);
}

/// The next Show builds it again.
void VersusStage::OnDisabled() {
    if (content) content->Object().Destroy();
    content = nullptr;
}

void VersusStage::OnRectChanged() {
    if (!content || builtSize == Get<Rect>()->Size()) return;
    // The entrance isn't repeated, but shownAt stays as it is, so motions that depend on the time
    // carry on instead of starting over.
    slidesIn = sidesSwap = false;
    Arrange();
}

/// Rebuilds everything, which is cheap enough: the stage changes only a few times.
void VersusStage::Arrange() {
    // Every building method relies on the size and the measures, so these come first.
    builtSize = Get<Rect>()->Size();
    measures = Measure();
    if (content) content->Object().Destroy();
    // The entries refer to objects of the content that was just destroyed.
    cards.clear();
    content = Ui::Group(*this, "Contenu");
    BuildGround();
    for (int half : {0, 1}) BuildSide(half);
    BuildCentre();
    BuildTitle();
    // Puts the moving parts at their starting places at once; otherwise they could be seen for a
    // moment where they were built.
    OnFrame();
}

/// A cup's four cards are larger, and nothing stands below the names.
VersusStage::Measures VersusStage::Measure() const {
    const bool wide = builtSize.x > WideScreen, tall = builtSize.y > HighScreen;
    // `middle` is the distance from the screen's centre to the middle of a side's cards, slightly
    // outside the middle of that half: 511 on a screen 2000 wide.
    const float half = builtSize.x / 2, middle = half / 2 + 11;
    if (poster.cup.empty()) {
        const float lower = tall ? 170 : 0, card = wide ? 196 : 168;
        return {.title = tall ? 148.0f : 63.0f,
                .versus = 275 + lower,
                .disc = {wide ? 470 : 430, 306 + lower},
                .name = 487 + lower,
                .cards = {middle, 596 + lower},
                .card = card,
                .step = wide ? 217.5f : 171};
    }
    // A high screen has room for two rows of two cards, which can then be larger.
    if (tall)
        return {.title = 72,
                .versus = 340,
                .disc = {middle, 330},
                .name = 508,
                .cards = {middle, 566},
                .card = 228,
                .step = 277,
                .inRow = 2};
    // Four cards with their gaps of 19 share the half, less 110 units. On a screen 2200 wide, that
    // is 990 / 4 - 19 = 228.5 for each card. The limit of 244 applies from a width of 2324.
    const float card = std::min(244.0f, (half - 110) / 4 - 19);
    return {.title = 63,
            .versus = 304,
            .disc = {middle, 298},
            .name = 482,
            .cards = {middle, 534},
            .card = card,
            .step = card + 19};
}

/// Each side's colour, with a golden slash between them.
void VersusStage::BuildGround() {
    constexpr float Width = 3000;  // wide enough for every screen's corners, despite the slant and notches
    Rect& ground = Ui::Group(*content, "Camps", At(Anchor::Centre, {0, 0}));
    // The whole group is turned, so the colours and the slash keep the same slant and stay joined.
    ground.Object().SetLocalRotation(AngleAxis(Slant, {0, 0, 1}));
    const auto add = [&](const char* name, int half, Color top, Color foot) -> Graphic& {
        // Shifted by half its width, each area ends exactly on the centre line: the left one
        // reaches from -3000 to 0.
        const Place place = At(Anchor::Centre, {Width, 2200}, {SideOf(half) * Width / 2, 0});
        auto& light = Ui::Group(ground, name, place).AddSibling<Shade>();
        light.top = top;
        light.bottom = foot;
        return light;
    };
    for (int half : {0, 1}) add(half == 0 ? "Camp bleu" : "Camp rouge", half, TopColors[half], FootColors[half]);
    dark = nullptr;
    // Lies over the right side's colour, which appears when AnimateSides fades this cover out.
    // Once the match loads, the opponent is known and no cover is needed.
    if (moment != Moment::Loading) dark = add("Camp inconnu", 1, DarkTop, DarkFoot).AddSibling<CanvasGroup>();
    GameUi::Panel(ground, "Eclair", At(Anchor::Centre, {26, 2200}),
                  {.top = Color::Hex(0xFFF0B0), .bottom = Color::Hex(0xF79A1E), .radius = 0, .depth = 0, .gloss = 0});
    const Color night = Color::Hex(0x071226, 0.95f);
    // `up` is the height of the strip's lower edge. The gradient covers 0 to 210, and the plain
    // box -400 to 0, so they meet without a gap where both have the same colour.
    const auto strip = [](float up, float high) { return Place{{0, 0}, {1, 0}, {0.5f, 0}, {0, up}, {Width, high}}; };
    auto& foot = Ui::Group(*content, "Pied", strip(0, 210)).AddSibling<Shade>();
    foot.bottom = night;
    foot.top = night.WithAlpha(0);
    Ui::Box(*content, "Sous le pied", {.place = strip(-400, 400), .color = night});
}

/// A ribbon as long as its text, golden once an opponent is found.
void VersusStage::BuildTitle() {
    constexpr float Height = 116, Ends = 420, MinWidth = 755, Trophy = 90;
    if (Trim(poster.title).empty()) return;
    const bool trophies = !poster.cup.empty() && moment == Moment::Loading;
    // The part of the width that isn't text: 420, or 690 with a trophy at both ends. The title's
    // margins grow along with it.
    const float ends = Ends + (trophies ? 3 * Trophy : 0);
    Image& cloth = Ui::Box(*content, "Ruban",
                           {.place = At(Anchor::Top, {MinWidth, Height}, {0, Height / 2 - measures.title}),
                            .sprite = moment == Moment::Found ? MatchUi::Art("RubanResultat") : MatchUi::RibbonArt()});
    ribbon = cloth.GetRect();
    if (moment == Moment::Found) cloth.SetColor(Color::Hex(0xFFB733));
    if (cloth.GetSprite()) cloth.SetBorderMultiplier(cloth.GetSprite()->Size().y / Height);
    Label& title = GameUi::Title(
        cloth, "Titre",
        {.text = ToUpper(poster.title), .size = 60, .smallest = 34, .place = Fill(ends / 4 + 5, 26, ends / 4 + 5, 8)});
    // A text 500 wide makes a ribbon of 920. One of 200 would make 620 and gets the minimum of
    // 755. A long title stops 40 units short of each edge.
    ribbon->SetWidth(std::clamp(title.PreferredSize().x + ends, MinWidth, builtSize.x - 80));
    if (!trophies) return;
    for (const bool left : {true, false})
        Ui::Box(cloth, "Trophee",
                {.place = At(left ? Anchor::Left : Anchor::Right, Vec2(Trophy - 6), {left ? 190 : -190, 6}),
                 .sprite = MatchUi::Art("Tournaments/icon_cup"),
                 .keepAspect = true});
}

void VersusStage::BuildSide(int half) {
    const float side = SideOf(half);
    // One group for each side, so that AnimateSides can slide and shake all its parts by moving a
    // single object.
    sides[size_t(half)] = Ui::Group(*content, half == 0 ? "Domicile" : "Exterieur");
    Rect& whole = *sides[size_t(half)];
    // Places a part by its distance from the top and, mirrored for each side, from the centre. A
    // positive `across` moves it further outwards, as with the division's emblem.
    const auto at = [&](Vec2 size, float fromTop, float across = 0) {
        return Around({0.5f, 1}, size, {side * (measures.disc.x + across), -fromTop});
    };
    const float disc = measures.disc.y;
    auto& rays = Ui::Group(whole, "Rayons", at(Vec2(1900), disc)).AddSibling<Rays>();
    rays.SetColor(Color(1, 1, 1, Unknown(half) ? 0.09f : 0.16f));
    BuildDisc(Ui::Group(whole, "Club", at({262, 262}, disc)), half);

    const Poster::Half& who = Who(half);
    if (who.division && !Unknown(half))
        Ui::Box(whole, "Embleme de division",
                {.place = at({190, 190}, disc, 236), .sprite = who.division, .keepAspect = true});
    // While waiting, the local player is on the left whatever their slot will be; after that, the
    // slot decides. The player's own name is golden.
    const bool own = moment == Moment::Waiting ? half == 0 : half == localSlot;
    GameUi::Text(whole, "Nom",
                 {.text = who.name,
                  .size = 64,
                  .smallest = 36,
                  .place = at({760, 84}, measures.name),
                  .color = own ? Color::Hex(0xFFD15C) : Color::White});
    GameUi::Text(whole, "Note",
                 {.text = who.note, .size = 44, .place = at({760, 58}, measures.name + 56), .ellipsis = true});
    BuildCards(whole, half);
}

void VersusStage::BuildDisc(Rect& place, int half) {
    const Color kit = TeamVisuals::KitForSlot(half);
    // An unknown opponent gets dull colours instead of a kit, and also a ball. AnimateSearch moves
    // this ball and makes the disc pulse.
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
    if (who.crest)
        Ui::Box(disc, "Blason", {.place = Fill(40, 54, 40, 40), .sprite = who.crest, .keepAspect = true});
    else
        GameUi::Title(
            disc, "Lettre",
            {.text = FirstLetter(who.name), .size = 170, .place = Fill(0, 14, 0, 0), .color = Color::Hex(0xF3E4EA)});
    if (!nobody) return;
    // A child of the place, not of the disc, so the disc's pulse doesn't change its size.
    ball = Ui::Box(place, "Ballon",
                   {.place = Around({0.5f, 0.5f}, {74, 74}),
                    .sprite = Resources::Load<Sprite>("Collection/ball_cuir"),
                    .keepAspect = true})
               .GetRect();
}

/// The opponent's cards lie face down until the match loads.
void VersusStage::BuildCards(Rect& side, int half) {
    const float width = measures.card, high = 1.5f * width;
    const int opponent = moment == Moment::Waiting ? 1 : 1 - localSlot;
    const bool hidden = half == opponent && moment != Moment::Loading;
    // Cards turn over only if their backs could be seen before. If the stage slides in when the
    // match is already loading, they are dealt face up.
    const bool turns = half == opponent && moment == Moment::Loading && !slidesIn && !ReducedMotion();
    const auto& squad = Who(half).squad;
    const int places = poster.cup.empty() ? 5 : 4;
    // A hidden squad that isn't known yet still shows a full set of backs, five or, in a cup,
    // four. A visible squad without cards shows nothing.
    const int count = squad.empty() ? (hidden ? places : 0) : std::min(places, int(squad.size()));
    const int inRow = std::min(count, measures.inRow);
    for (int i = 0; i < count; ++i) {
        // Centres each row on the middle of the cards. Five in a row with a step of 171 stand at
        // -342, -171, 0, 171 and 342 from it. With two in a row, card 3 is the second one of the
        // second row.
        const float across =
            SideOf(half) * measures.cards.x + (float(i % inRow) - float(inRow - 1) / 2) * measures.step;
        const float down = measures.cards.y + high / 2 + float(i / inRow) * (high + 16);
        Rect& place = Ui::Group(side, "Place " + std::to_string(i), Around({0.5f, 1}, {width, high}, {across, -down}));
        // The first card turns after 0.07 s, the fifth after 0.35 s; -1 means that it doesn't
        // turn.
        AnimatedCard card{.turnsAt = turns ? TurnInterval * float(i + 1) : -1};
        if (!hidden) card.face = AddFront(place, squad[size_t(i)], half).Object();
        // A turning card has both a front and a back, a hidden one only its back. TurnCards must
        // therefore check turnsAt before it uses the face.
        if (hidden || turns) card.back = AddBack(place, moment == Moment::Waiting ? 0.62f : 1).Object();
        cards.push_back(card);
        if (slidesIn) LetDrop(place, half, i);
    }
}

void VersusStage::BuildCentre() {
    // Only one of the two is built below, and OnFrame must not touch the one that went with the
    // old content.
    versus = nullptr;
    clock = nullptr;
    if (!poster.cup.empty()) BuildStage();
    if (moment != Moment::Waiting) {
        versus = Ui::Group(*content, "Versus", Around({0.5f, 1}, {420, 300}, {0, -measures.versus}));
        GameUi::Title(*versus, "Texte", {.text = "VS", .size = 236, .color = MatchUi::Gold});
        return;
    }
    Plate& sign = GameUi::Panel(*content, "Horloge", Around({0.5f, 1}, {250, 250}, {0, -measures.versus - 25}),
                                {.top = Color::Hex(0x6B3BA6),
                                 .bottom = Color::Hex(0x3A1B6B),
                                 .radius = 125,
                                 .depth = 8,
                                 .gloss = 0.2f,
                                 .golden = true});
    clock = GameUi::Title(
        sign, "Temps", {.text = clockText, .size = 92, .place = Fill(24, 20, 24, 16), .color = Color::Hex(0xFFE38A)});
}

/// The cup's stage, in a box as wide as its text.
void VersusStage::BuildStage() {
    Plate& pill = GameUi::Hollow(*content, "Etape", Around({0.5f, 1}, {200, 62}, {0, -measures.title - 86}));
    PlateLook look = pill.Look();
    look.radius = 31;
    pill.SetLook(look);
    Label& text = GameUi::Title(pill, "Texte",
                                {.text = poster.cup, .size = 44, .place = Fill(10, 6, 10, 2), .color = MatchUi::Gold});
    pill.GetRect().SetWidth(text.PreferredSize().x + 76);
}

// ---- Motion

void VersusStage::OnFrame() {
    if (!content) return;
    // Every motion is calculated from the time and not added up from frame to frame, so a slow
    // frame doesn't change where things end, and an additional call from Arrange does no harm.
    const float now = float(Time::RealNow() - shownAt);
    AnimateSides(now);
    AnimateCentre(now);
    AnimateSearch();
    TurnCards(now);
}

void VersusStage::AnimateSides(float now) {
    const float in = slidesIn ? 1 - EaseOut(Clamp01(now / SlideSeconds)) : 0;
    const float change = sidesSwap ? 1 - EaseOut(Clamp01(now / SlideSeconds)) : 0;
    // Both sides shake when "VS" lands.
    const float hit = now - RevealSeconds - FallSeconds;
    const bool shakes = moment == Moment::Found && !ReducedMotion() && hit > 0 && hit < 0.25f;
    const float shake = shakes ? 6 * std::sin(hit * 70) * (1 - hit / 0.25f) : 0;
    for (int half : {0, 1}) {
        // Both shares run from 1 to 0. Sliding in, a side starts half a screen further out. For a
        // swap it starts across the centre: on a screen 2000 wide, the left side begins 940 to the
        // right, about where it stood while waiting.
        const float away = SideOf(half) * in * builtSize.x / 2 - SideOf(half) * change * builtSize.x * 0.47f;
        // The shake is mirrored, so the sides jerk apart and together again.
        sides[size_t(half)]->SetPosition({away + SideOf(half) * shake, 0});
    }
    if (dark) dark->SetAlpha(moment == Moment::Waiting ? 1 : 1 - Clamp01(now / RevealSeconds));
}

/// "VS" drops between the sides once they stand.
void VersusStage::AnimateCentre(float now) {
    if (!versus) return;
    if (ReducedMotion() || (moment == Moment::Loading && !slidesIn))
        return versus->Object().SetLocalScale({Vec2(1), 1});
    // "VS" waits until the dark cover is gone or, if the stage slid in, until 0.2 s after the
    // sides have arrived.
    const float falling = now - (moment == Moment::Found ? RevealSeconds : 0.5f);
    const float fall = Clamp01(falling / FallSeconds);
    // Invisible at first, then it shrinks from 1.6 to 1, faster and faster: halfway through the
    // fall, it is still at 1.45.
    versus->Object().SetLocalScale({Vec2(falling < 0 ? 0 : 1.6f - 0.6f * fall * fall), 1});
}

/// While searching, a ball circles the unknown opponent.
void VersusStage::AnimateSearch() {
    constexpr float Round = 1.6f, Radius = 172;
    if (moment != Moment::Waiting || !ball) return;
    const float turn = ReducedMotion() ? 0.12f : float(std::fmod(Time::RealNow() / Round, 1.0));
    // The ball starts at the top and runs clockwise: after a quarter of the round, the angle is 0,
    // on the right. With reduced motion, it rests a little to the right of the top.
    const float angle = 2 * Pi * (0.25f - turn);
    ball->SetPosition(Radius * Vec2(std::cos(angle), std::sin(angle)));
    if (ReducedMotion()) return;
    // Exactly two spins in each round, so nothing jumps when `turn` falls back to 0.
    ball->Object().SetLocalRotation(Euler(0, 0, -720 * turn));
    unknown->Object().SetLocalScale({Vec2(1 + 0.035f * std::sin(2.2f * Time::RealNow())), 1});
}

void VersusStage::TurnCards(float now) {
    for (AnimatedCard& card : cards) {
        if (card.turnsAt < 0 || !card.back) continue;
        const float turned = Clamp01((now - card.turnsAt) / TurnSeconds);
        // The card narrows to nothing and widens again: 1, 0.5 after a quarter of the turn, 0 in
        // the middle. Back and face change places there, when neither can be seen.
        const float width = std::abs(1 - 2 * turned);
        card.back->SetActive(turned < 0.5f);
        card.face->SetActive(turned >= 0.5f);
        card.back->SetLocalScale({width, 1, 1});
        card.face->SetLocalScale({width, 1, 1});
    }
}

}  // namespace Vorlane::Match::Runtime
