#include "ranked/RatingProgress.h"

#include <algorithm>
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
    block.change = change;
    block.Build();
    return block;
}

RatingProgress::Stand RatingProgress::At(const OnlineRatingChange& change, int rating) {
    const int before = change.before, floorBefore = Division::Floor(before);
    const std::string division = DivisionOf(before), reached = DivisionOf(rating);
    Stand stand;
    stand.promoted = rating > before && reached != division;
    stand.relegated = rating < before && reached != division;
    const int from = stand.relegated ? rating : before;
    stand.division = DivisionOf(from);
    stand.floor = stand.relegated ? Division::Floor(rating) : floorBefore;
    stand.ceiling = Division::NextFloor(from);
    if (stand.ceiling < 0) {
        stand.before = stand.now = 1;
        return stand;
    }
    stand.next = DivisionOf(stand.ceiling);
    stand.before = stand.relegated ? 1 : ShareOf(before, stand.floor, stand.ceiling);
    stand.now = stand.promoted ? 1 : ShareOf(rating, stand.floor, stand.ceiling);
    return stand;
}

void RatingProgress::Build() {
    const float wide = Get<Rect>()->Size().x;
    Image& window = Ui::Box(*this, "Rayons", {.place = Fill(7, 19, 7, 7), .radius = 31});
    window.AddSibling<ShapeMask>().showsShape = false;
    rays = Ui::Group(window, "Eventail", Around({1, 0.5f}, Vec2(1500), {-157, 4})).AddSibling<Rays>();
    rays->SetCatchesTouches(false);
    light = Ui::Box(*this, "Lumiere", {.place = Around({1, 0.5f}, Vec2(430), {-157, 4}), .sprite = Ui::SoftGlow()});
    rail = Ui::BallRail(*this, Fill(256, 86, 292, 116));
    own = Ui::Box(*this, "Division", {.place = Around({0, 0.5f}, Vec2(204), {145, 6}), .keepAspect = true});
    next = Ui::Box(*this, "Division suivante",
                   {.place = Around({1, 0.5f}, Vec2(244, 204), {-157, 6}), .keepAspect = true});

    const float row = (wide - 580) / 2;
    elo = GameUi::Title(
        *this, "Valeur",
        {.size = 84, .place = Place{{0, 1}, {0, 1}, {0, 0.5f}, {266, -58}, {row, 88}}, .align = Align::Left});
    const int gain = change.after - change.before;
    const std::string difference = (gain < 0 ? "" : "+") + std::to_string(gain);
    GameUi::Title(*this, "Gain",
                  {.text = ToUpper(Texts::Get("Ranked_Rating", "{0} Elo", {difference})),
                   .size = 64,
                   .place = Place{{1, 1}, {1, 1}, {1, 0.5f}, {-306, -60}, {row, 76}},
                   .color = gain < 0 ? Loss : GameUi::Gold,
                   .align = Align::Right});
    const Place under = Fill(266, 24, 306, 172);
    low = GameUi::Text(*this, "Palier bas", {.size = 38, .place = under, .align = Align::Left});
    high = GameUi::Text(*this, "Palier haut", {.size = 38, .place = under, .align = Align::Right});
    news = GameUi::Title(*this, "Nouvelle", {.size = 54, .place = under});
    Show(0);
}

void RatingProgress::Show(float share) {
    const int rating = int(std::nearbyint(glm::mix(float(change.before), float(change.after), Clamp01(share))));
    const Stand stand = At(change, rating);
    elo->SetText(ToUpper(Texts::Get("Ranked_Rating", "{0} Elo", {rating})));
    rail->Compare(stand.before, stand.now);
    ShowDivisions(stand);
    const bool isNews = stand.promoted || stand.relegated;
    if (isNews && !wasNews) Punch(*news);
    wasNews = isNews;
}

void RatingProgress::ShowDivisions(const Stand& stand) {
    own->SetSprite(Resources::Load<Sprite>(Division::Icon(stand.division)));
    next->SetSprite(stand.next.empty() ? MatchUi::Art("Home/mode_tournament")
                                       : Resources::Load<Sprite>(Division::Icon(stand.next)));
    next->SetColor(Color(1, 1, 1, stand.promoted || stand.next.empty() ? 1 : 0.75f));
    rays->SetColor(Color(1, 1, 1, stand.promoted ? 0.6f : 0));
    light->SetColor(Color::Hex(0xFFF6D0, stand.promoted ? 0.8f : 0));
    const bool isNews = stand.promoted || stand.relegated;
    low->SetText(isNews ? "" : std::to_string(stand.floor));
    high->SetText(isNews               ? ""
                  : stand.next.empty() ? Texts::Get("Progress_Top", "Sommet atteint")
                                       : std::to_string(stand.ceiling));
    high->SetColor(stand.next.empty() ? GameUi::Gold : Division::ColorOf(stand.next));
    if (!isNews) return news->SetText("");
    const std::string to = Division::Name(DivisionOf(change.after));
    news->SetText(ToUpper(stand.promoted ? Texts::Get("Progress_Promoted", "PROMOTION : {0} !", {to})
                                         : Texts::Get("Progress_Relegated", "Retour en {0}", {to})));
    news->SetColor(stand.promoted ? Division::ColorOf(DivisionOf(change.after)) : Loss);
}

}  // namespace Vorlane
