/*
 * Draws a lesson over the game: a veil with a highlight, a plate with text and buttons, and the
 * trainer. Show() stores the speech, sets up the spotlight and then rebuilds the contents, since
 * the plate's place and the trainer's pose depend on what the spotlight frames. Outside gestures,
 * the place comes from a short list, judged by how much of the highlight it would cover.
 * FrameLost() tells the guide when the result no longer fits, and the guide answers by calling
 * Show() again. Button presses leave through the events Next, Previous and Skipped.
 */
#include "guide/TutorialOverlay.h"

#include <algorithm>

#include "base/Texts.h"
#include "engine/Input.h"
#include "engine/World.h"
#include "guide/LessonTexts.h"
#include "match_hud/PitchObstacles.h"
#include "ui/GameUi.h"
#include "ui/PopIn.h"
#include "ui/SafeAreaFitter.h"
#include "ui/Spotlight.h"
#include "ui/Window.h"

namespace Vorlane {
namespace {

constexpr int Order = Layers::Toast - 100;  // above every window, below the curtain
constexpr Color Ink = Color::Hex(0x3A1A24);
// Build() recognises the large layout by comparing the plate's height with LargeHeight, so neither
// of the other two may equal it.
constexpr float LargeHeight = 560, StripHeight = 236, GestureHeight = 150;

const PlateLook Paper{.top = Color::Hex(0xFFFAF0),
                      .bottom = Color::Hex(0xFFEABF),
                      .edge = Color::Hex(0xD9A55A),
                      .radius = 44,
                      .gloss = 0};

// `bottom` is the distance from the lower edge of the safe area to that of the plate, and x = 0 is
// the middle. CoveredHighlight() counts on these anchors.
Place Standing(float width, float height, float bottom) {
    return {{0.5f, 0}, {0.5f, 0}, {0.5f, 0}, {0, bottom}, {width, height}};
}

}  // namespace

TutorialOverlay& TutorialOverlay::Create() {
    Canvas& canvas = Ui::Root("Tutoriel", Order);
    auto& overlay = canvas.AddSibling<TutorialOverlay>();
    overlay.spotlight = Ui::Group(canvas, "Voile").AddSibling<Spotlight>();
    overlay.safe = Ui::Group(canvas, "Zone sûre");
    overlay.safe->AddSibling<SafeAreaFitter>();
    // An input field gets the first chance to take the back key; when it doesn't, back means skip.
    // A hidden overlay answers false, as the key isn't meant for the guide then.
    Input::ListenToBack(&overlay, Order, [&overlay] {
        if (!overlay.Object().Active()) return false;
        if (!InputField::TakeBackKey()) overlay.Skipped();
        return true;
    });
    return overlay;
}

void TutorialOverlay::Show(const Speech& next) {
    // Rebuilding the same lesson keeps `standing`, which AddPlate() needs when the highlighted
    // part has gone. A new lesson starts from its preferred place.
    if (next.lesson != speech.lesson) standing = 0;
    speech = next;
    Object().SetActive(true);
    spotlight->Object().SetActive(!Gesture());
    spotlight->SetCatchesTouches(InMatch() || MaySpend());
    spotlight->touchable = !InMatch();  // at home, the highlighted part can be tapped
    spotlight->catchesAll = InMatch();
    // With nothing to highlight outside a match, the lesson is about the whole page, so the veil
    // is thinner (0.25 instead of 0.62) and leaves the page readable.
    const bool explainsPage = !InMatch() && speech.focus.empty();
    spotlight->SetColor({0.01f, 0.04f, 0.07f, explainsPage ? 0.25f : 0.62f});
    // Must come before Build(), which asks the spotlight for the framed area.
    spotlight->Frame(speech.focus);
    Build();
}

bool TutorialOverlay::MaySpend() const {
    return speech.chapter == TutorialChapter::Draw || speech.chapter == TutorialChapter::Card;
}

bool TutorialOverlay::FrameLost() const {
    // `builtFor` is the size of the safe area at the last Build(). With another size, as after
    // unfolding a phone, the computed positions are stale.
    if (spotlight->Lost() || safe->Size() != builtFor) return true;
    // Compared with `covered` and not with 0: if even the best place hides 5000 square units of
    // the highlight, that is accepted, and a rebuild needs a larger value. Otherwise the guide
    // would rebuild frame after frame. While the spotlight moves, its frame isn't final. Gestures
    // are left out because their plate has other anchors and isn't placed by the highlight.
    return !Gesture() && !spotlight->Moving() && CoveredHighlight(body->Where()) > covered;
}

void TutorialOverlay::Hide() {
    Object().SetActive(false);
}

// ---- Position

/// How much of the highlighted area a plate at `place` would cover.
float TutorialOverlay::CoveredHighlight(const Place& place) const {
    // Calculates from the centre of the safe area. With a height of 1080, a strip of 236 standing
    // 12 above the bottom reaches from -540 to -280 with its margins, and to -200 where the
    // trainer's head counts.
    const auto framed = spotlight->Framed();
    if (!framed) return 0;
    constexpr float air = 12;                // margin around the highlight
    constexpr float head = 80, trunk = 300;  // size of the trainer, who is taller than the plate
    const Vec2 room = safe->Size();
    const float left = place.position.x - place.size.x / 2, right = left + place.size.x;
    // The trainer stands at the plate's left end, so his head matters if the highlight begins left
    // of his right side.
    const float high = place.size.y + 2 * air + (framed->x < left + trunk ? head : 0);
    const float bottom = place.position.y - room.y / 2 - air, top = bottom + high;
    const float wide = std::min(right, framed->XMax()) - std::max(left, framed->x);
    const float tall = std::min(top, framed->YMax()) - std::max(bottom, framed->y);
    // Both must be positive, as two negative overlaps would multiply to a positive area.
    return wide > 0 && tall > 0 ? wide * tall : 0;
}

/// Possible positions, best first.
std::vector<Place> TutorialOverlay::Places() const {
    constexpr float tabs = 188, header = 140;  // heights of the home's bars
    const Vec2 room = safe->Size();
    // The strip keeps 50 free at either side: it is 1520 wide in a safe area of 1620, and stays at
    // 1760 from 1860 on.
    const float large = room.x < 1.5f * room.y ? 1640 : 1560, strip = std::min(1760.0f, room.x - 100);
    // With a height of 1080, the lower edge is at 260 + `above`, thus at 151 for -109 and at 270
    // for 10.
    const auto centred = [&](float above) { return Standing(large, LargeHeight, (room.y - LargeHeight) / 2 + above); };
    const Place foot = Standing(strip, StripHeight, 12), overTabs = Standing(strip, StripHeight, tabs + 34),
                top = Standing(strip, StripHeight, room.y - header - StripHeight - 40);
    // The order decides between places that cover equally little, because AddPlate() takes the
    // first minimum. The strips come last here, for highlights that a large plate would hide more
    // of.
    if (InMatch()) return {centred(-109), centred(10), foot, top};
    if (speech.chapter == TutorialChapter::Navigation) return {centred(10), foot, top};
    return {overTabs, foot, top};  // no large plate: it would cover what these lessons explain
}

// Meant for a gesture's plate, after Show(). The result tells whether the plate ended in the upper
// half, which MatchGuide passes on to the demonstrating hand. With a height of 1080, the limit is
// 1080 - 150 - 122 = 808: a plate standing there ends just below the scoreboard. The worse of
// plate and trainer counts, since he is taller than the plate.
bool TutorialOverlay::MoveOffPieces(const std::function<int(const Rect&)>& coveredBy) {
    constexpr float scoreboard = 122;
    body->Object().SetLocalScale(1);  // measure at the final size, not during the opening animation
    Match::Runtime::MoveToClearPlace(*body, safe->Size().y - GestureHeight - scoreboard,
                                     [&] { return std::max(coveredBy(*body), coveredBy(*trainer)); });
    return body->Where().position.y > safe->Size().y / 2;
}

// ---- Content

void TutorialOverlay::Build() {
    // Recorded first, because AddPlate() derives a gesture's width from it.
    builtFor = safe->Size();
    // This also removes a gesture's skip button, which is attached to the safe area and not to the
    // plate.
    GameUi::Clear(*safe);
    Plate& plate = AddPlate();
    const float height = plate.GetRect().Size().y;
    // Gives 190 for a gesture, 630 for the large plate and 316 for a strip.
    AddTrainer(plate, height + (Gesture() ? 40.0f : height == LargeHeight ? 70.0f : 80.0f));
    if (height == LargeHeight)
        AddLargeText(plate);
    else
        AddStripText(plate, height);
    AddSkip(plate);
}

Plate& TutorialOverlay::AddPlate() {
    constexpr float emotes = 190, pass = 430;  // width of the match's buttons at either side
    Place place;
    if (Gesture()) {
        // A safe area 1600 wide leaves 1600 - 190 - 430 = 980; from 1780 on, the width stays at
        // 1160.
        const float width = std::min(1160.0f, builtFor.x - emotes - pass);
        place = {{1, 0}, {1, 0}, {1, 0}, {-pass, 4}, {width, GestureHeight}};
    } else {
        const auto places = Places();
        // When the highlighted part has gone, as with another shelf, the plate stays where it was.
        if (spotlight->Framed())
            standing = std::ranges::min_element(places, {}, [this](const Place& at) { return CoveredHighlight(at); }) -
                       places.begin();
        place = places[size_t(standing)];
        // The baseline against which FrameLost() later measures.
        covered = CoveredHighlight(place);
    }
    Plate& plate = GameUi::Panel(*safe, "Conseil", place, Paper);
    plate.SetCatchesTouches(true);
    body = plate.GetRect();
    plate.AddSibling<CanvasGroup>();
    plate.AddSibling<PopIn>();
    return plate;
}

/// The trainer's feet are cut off by the plate's lower edge, and his cap is above the upper one.
void TutorialOverlay::AddTrainer(Plate& plate, float size) {
    const auto framed = spotlight->Framed();
    // `y` is the highlight's lower edge, so he points at things that lie entirely above the middle
    // of the safe area.
    const bool points = framed && !Gesture() && framed->y > 0;
    const char* pose = speech.lesson == TutorialLesson::Finish ? "Guide/cheer" : points ? "Guide/point" : "Guide/talk";
    // For a plate 1760 wide, this means a centre left of -440. The picture is then mirrored, and
    // he stands a little further right, as when he doesn't point.
    const bool left = points && framed->Centre().x < -plate.GetRect().Size().x / 4;
    const float middle = size * (points && !left ? 0.36f : 0.43f);  // room for his pointing finger
    trainer = Ui::Box(plate, "Entraîneur",
                      {.place = {{0, 0}, {0, 0}, {0.5f, 0}, {middle, Paper.depth + Paper.line}, Vec2(size)},
                       .sprite = MatchUi::Art(pose),
                       .keepAspect = true})
                  .GetRect();
    if (left) trainer->Object().SetLocalScale({-1, 1, 1});
}

void TutorialOverlay::AddLargeText(Plate& plate) {
    const float left = speech.lesson == TutorialLesson::Finish ? 590 : 520, right = 46;
    AddProgress(plate, {left, 0}, 70);
    GameUi::Title(plate, "Titre",
                  {.text = LessonTexts::Title(speech.lesson),
                   .size = 62,
                   .place = {{0, 1}, {1, 1}, {0, 1}, {left, -48}, {-left - right, 76}},
                   .color = MatchUi::Gold,
                   .align = Align::Left});
    GameUi::Text(plate, "Explication",
                 {.text = LessonTexts::Body(speech.lesson),
                  .size = 40,
                  .place = Fill(left, 172, right, 134),
                  .color = Ink,
                  .align = Align::Left,
                  .vertical = VerticalAlign::Top,
                  .wrap = true});
    AddButton(plate, "Suivant", NextText(), true, At(Anchor::BottomRight, {450, 130}, {-right, 32}), Next);
    if (HasPrevious()) AddPrevious(plate, At(Anchor::BottomLeft, {262, 130}, {left, 32}));
}

/// A gesture's strip is low and often narrow: its button is beside the title, so that the text gets the whole width.
void TutorialOverlay::AddStripText(Plate& plate, float height) {
    const bool low = Gesture();
    const float left = height * 1.2f, button = 320, right = button + 60;
    // The previous button reaches 490 + 230 = 720 from the right edge and overlaps the title's
    // height, so the title stops at 760. Without it, the title leaves 380, enough for the next
    // button and its margin of 30.
    const float titleEnd = HasPrevious() ? 760 : right;
    // The pill is 56 high and centred 16 above the plate's edge, so it ends 12 below that edge,
    // and the title begins at 14.
    if (!low) AddProgress(plate, {left, 16}, 56);  // just above the title
    GameUi::Title(
        plate, "Titre",
        {.text = LessonTexts::Title(speech.lesson),
         .size = low ? 38.0f : 50.0f,
         .place = {{0, 1}, {1, 1}, {0, 1}, {left, low ? -7.0f : -14.0f}, {-left - titleEnd, low ? 48.0f : 58.0f}},
         .color = MatchUi::Gold,
         .align = Align::Left});
    GameUi::Text(plate, "Explication",
                 {.text = LessonTexts::Body(speech.lesson),
                  .size = 40,
                  .smallest = 28,
                  .place = low ? Fill(left, 20, 40, 54) : Fill(left, 28, right, 74),
                  .color = Ink,
                  .align = Align::Left,
                  .wrap = true});
    AddButton(plate, "Suivant", NextText(), !low,
              low ? At(Anchor::TopRight, {button, 74}, {-30, 18}) : At(Anchor::BottomRight, {button, 126}, {-30, 34}),
              Next);
    if (HasPrevious()) AddPrevious(plate, {{1, 1}, {1, 1}, {1, 0.5f}, {-490, 0}, {230, 96}});  // beside "skip"
}

void TutorialOverlay::AddPrevious(Plate& plate, Place place) {
    AddButton(plate, "Précédent", Texts::Get("Tutorial_Back", "RETOUR"), false, place, Previous);
}

std::string TutorialOverlay::NextText() const {
    // A gesture's button has the closing words even in the middle of a chapter.
    return speech.step == speech.count || Gesture() ? Texts::Get("Tutorial_Understood", "J’AI COMPRIS")
                                                    : Texts::Get("Tutorial_Next", "SUIVANT");
}

// The callback keeps a reference to `pressed`, so it must be an event that outlives the button,
// such as the overlay's own. The width chooses the type size: 58 for the button of 450, 44 for
// those of 320, 262 and 230.
void TutorialOverlay::AddButton(Plate& plate, const char* name, const std::string& text, bool golden, Place place,
                                Event<>& pressed) {
    GameUi::Button(plate, name,
                   {.text = text,
                    .size = place.size.x > 400 ? 58.0f : 44.0f,
                    .tone = golden ? Tone::Gold : Tone::Teal,
                    .place = place})
        .Clicked.Add(this, [&pressed] { pressed(); });
}

void TutorialOverlay::AddProgress(Plate& plate, Vec2 position, float height) {
    PlateLook look = GameUi::Look(Tone::Teal);
    look.radius = 36, look.depth = 5, look.gloss = 0;
    Plate& pill =
        GameUi::Panel(plate, "Étape", {{0, 1}, {0, 1}, {0, 0.5f}, {position.x - 6, position.y}, {400, height}}, look);
    Label& label =
        GameUi::Text(pill, "Texte",
                     {.text = Texts::Get("Tutorial_ChapterProgress", "{0} · {1} / {2}",
                                         {LessonTexts::ChapterTitle(speech.chapter), speech.step, speech.count}),
                      .size = 36,
                      .place = Fill(20, 8, 20, 4)});
    // The 400 above is provisional, as the width depends on the translated text. Of the 72 added,
    // 40 are the label's own side margins.
    pill.GetRect().SetWidth(label.PreferredSize().x + 72);
}

/// Ends the whole guide. During a gesture it is in the corner below the menu, where no piece starts.
void TutorialOverlay::AddSkip(Plate& plate) {
    const float size = Gesture() ? 32 : 36, height = Gesture() ? 68 : 78;
    PlateLook look = GameUi::Look(Tone::Dark);
    look.radius = height / 2, look.depth = 5, look.gloss = 0;
    const Place corner = At(Anchor::TopRight, {420, height}, {-20, -214});
    // Attached to the safe area, a gesture's button stays in its corner when MoveOffPieces() moves
    // the plate. Otherwise it is centred on the plate's upper edge and goes along with it.
    Plate& pill = GameUi::Panel(Gesture() ? *safe : plate.GetRect(), "Passer le tutoriel",
                                Gesture() ? corner : Place{{1, 1}, {1, 1}, {1, 0.5f}, {-40, 0}, {420, height}}, look);
    Label& label = GameUi::Text(
        pill, "Texte",
        {.text = Texts::Get("Tutorial_Skip", "Passer le tutoriel") + "  ×", .size = size, .place = Fill(16, 8, 16, 4)});
    pill.GetRect().SetWidth(label.PreferredSize().x + 56);
    GameUi::MakeButton(pill).Clicked.Add(this, [this] { Skipped(); });
}

}  // namespace Vorlane
