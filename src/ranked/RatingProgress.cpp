/*
 * Turns a rating change into a panel whose bar, number and division signs follow a share from 0 to
 * 1. Add creates the panel and builds its parts once; after that, each Show works out the rating
 * at its share, asks StateAt what the bar looks like there and hands the result to ShowDivisions.
 * StateAt depends on nothing but its arguments, so the shares may come in any order. The one thing
 * remembered between calls is `changedDivision`, which keeps the news from being punched again on
 * each Show.
 */
#include "ranked/RatingProgress.h"

#include <cmath>

#include "base/Text.h"
#include "base/Texts.h"
#include "engine/Resources.h"
#include "player/RankedService.h"
#include "ui/BallRail.h"
#include "ui/GameUi.h"

namespace Vorlane {
namespace {

constexpr Color Loss = Color::Hex(0xFF8A73);

float ShareOf(int rating, int floor, int ceiling) {
    // A rating of 1230 between 1200 and 1300 gives 0.3. An empty range gives 0 instead of a
    // division by zero.
    return ceiling <= floor ? 0 : Clamp01(float(rating - floor) / float(ceiling - floor));
}

}  // namespace

RatingProgress& RatingProgress::Add(Component& parent, const OnlineRatingChange& change, Place place) {
    Plate& plate = GameUi::Panel(parent, "Elo", place,
                                 {.top = Color::Hex(0x36A9BD),
                                  .bottom = Color::Hex(0x12436B),
                                  .edge = Color::Hex(0x0A2440),
                                  .radius = 38,
                                  .depth = 12});
    auto& block = plate.AddSibling<RatingProgress>();
    // Build reads `change` for the gain and for the first Show, so it has to be set before.
    block.change = change;
    block.Build();
    return block;
}

RatingProgress::BarState RatingProgress::StateAt(const OnlineRatingChange& change, int rating) {
    const int before = change.before;
    const std::string division = DivisionOf(before), reached = DivisionOf(rating);
    BarState state;
    state.promoted = rating > before && reached != division;
    state.relegated = rating < before && reached != division;
    // The bar covers the old division, except after a relegation. With floors at 800, 1000 and
    // 1200, going from 1180 to 1210 keeps 1000 to 1200, with `before` 0.9 and `now` 1. Going from
    // 1010 to 990 switches to 800 to 1000, with `before` 1 and `now` 0.95.
    const int from = state.relegated ? rating : before;
    state.division = DivisionOf(from);
    state.floor = Division::Floor(from);
    state.ceiling = Division::NextFloor(from);
    // A negative ceiling means that no division follows: the bar is full and `next` stays empty,
    // which ShowDivisions checks for.
    if (state.ceiling < 0) {
        state.before = state.now = 1;
        return state;
    }
    state.next = DivisionOf(state.ceiling);
    state.before = state.relegated ? 1 : ShareOf(before, state.floor, state.ceiling);
    state.now = state.promoted ? 1 : ShareOf(rating, state.floor, state.ceiling);
    return state;
}

void RatingProgress::Build() {
    const float wide = Get<Rect>()->Size().x;
    Image& window = Ui::Box(*this, "Rayons", {.place = Fill(7, 19, 7, 7), .radius = 31});
    window.AddSibling<ShapeMask>().showsShape = false;
    rays = Ui::Group(window, "Eventail", Around({1, 0.5f}, Vec2(1500), {-157, 4})).AddSibling<Rays>();
    light = Ui::Box(*this, "Lumiere", {.place = Around({1, 0.5f}, Vec2(430), {-157, 4}), .sprite = Ui::SoftGlow()});
    rail = Ui::BallRail(*this, Fill(256, 86, 292, 116));
    own = Ui::Box(*this, "Division", {.place = Around({0, 0.5f}, Vec2(204), {145, 6}), .keepAspect = true});
    next = Ui::Box(*this, "Division suivante",
                   {.place = Around({1, 0.5f}, Vec2(244, 204), {-157, 6}), .keepAspect = true});

    // The value starts 266 from the left and the gain ends 306 from the right. At a width of 1400
    // each gets 410, so they take 266 to 676 and 684 to 1094 and can't overlap.
    const float row = (wide - 580) / 2;
    elo = GameUi::Title(
        *this, "Valeur",
        {.size = 84, .place = Place{{0, 1}, {0, 1}, {0, 0.5f}, {266, -58}, {row, 88}}, .align = Align::Left});
    const int gain = change.after - change.before;
    const std::string difference = (gain < 0 ? "−" : "+") + std::to_string(std::abs(gain));
    GameUi::Title(*this, "Gain",
                  {.text = ToUpper(Texts::Get("Ranked_Rating", "{0} Elo", {difference})),
                   .size = 64,
                   .place = Place{{1, 1}, {1, 1}, {1, 0.5f}, {-306, -60}, {row, 76}},
                   .color = gain < 0 ? Loss : GameUi::Gold,
                   .align = Align::Right});
    // All three labels share this place. ShowDivisions empties the two limits when it shows the
    // news, and the other way round.
    const Place under = Fill(266, 24, 306, 172);
    low = GameUi::Text(*this, "Palier bas", {.size = 38, .place = under, .align = Align::Left});
    high = GameUi::Text(*this, "Palier haut", {.size = 38, .place = under, .align = Align::Right});
    divisionNews = GameUi::Title(*this, "Nouvelle", {.size = 54, .place = under});
    Show(0);
}

void RatingProgress::Show(float share) {
    // From 1190 to 1210, a share of 0.5 gives 1200, so the division can change in the middle of
    // the animation.
    const int rating = int(std::nearbyint(glm::mix(float(change.before), float(change.after), Clamp01(share))));
    const BarState state = StateAt(change, rating);
    elo->SetText(ToUpper(Texts::Get("Ranked_Rating", "{0} Elo", {rating})));
    rail->Compare(state.before, state.now);
    ShowDivisions(state);
    const bool changesDivision = state.promoted || state.relegated;
    if (changesDivision && !changedDivision) Punch(*divisionNews);
    changedDivision = changesDivision;
}

void RatingProgress::ShowDivisions(const BarState& state) {
    own->SetSprite(Resources::Load<Sprite>(Division::Icon(state.division)));
    next->SetSprite(state.next.empty() ? MatchUi::Art("Home/mode_tournament")
                                       : Resources::Load<Sprite>(Division::Icon(state.next)));
    next->SetColor(Color(1, 1, 1, state.promoted || state.next.empty() ? 1 : 0.75f));
    rays->SetColor(Color(1, 1, 1, state.promoted ? 0.6f : 0));
    light->SetColor(Color::Hex(0xFFF6D0, state.promoted ? 0.8f : 0));
    const bool changesDivision = state.promoted || state.relegated;
    low->SetText(changesDivision ? "" : std::to_string(state.floor));
    high->SetText(changesDivision      ? ""
                  : state.next.empty() ? Texts::Get("Progress_Top", "Sommet atteint")
                                       : std::to_string(state.ceiling));
    high->SetColor(state.next.empty() ? GameUi::Gold : Division::ColorOf(state.next));
    if (!changesDivision) return divisionNews->SetText("");
    // Names the division at the end of the change, even if `state` has only reached one on the way
    // there.
    const std::string to = Division::Name(DivisionOf(change.after));
    divisionNews->SetText(ToUpper(state.promoted ? Texts::Get("Progress_Promoted", "PROMOTION : {0} !", {to})
                                                 : Texts::Get("Progress_Relegated", "Retour en {0}", {to})));
    divisionNews->SetColor(state.promoted ? Division::ColorOf(DivisionOf(change.after)) : Loss);
}

}  // namespace Vorlane
