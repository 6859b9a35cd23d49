#include "world_map/WorldProps.h"

#include "ui/MatchUi.h"
#include "world_map/AventureWorldLife.h"
#include "world_map/AventureWorldView.h"

namespace Vorlane {
namespace {

using enum AventureWorldLife::Movement;

Place On(Vec2 at, Vec2 size) {
    return {{0, 1}, {0, 1}, Vec2(0.5f), {at.x, -at.y}, size};
}

Rect& AddProp(Component& parent, const char* name, const Place& place) {
    return Ui::Box(parent, name,
                   {.place = place, .sprite = MatchUi::Art(std::string("Adventure/") + name), .keepAspect = true})
        .GetRect();
}

/// A boat that follows `path` and rolls.
void AddPirogue(Rect& ground, AventureWorldLife& life, std::vector<Vec2> path, float phase) {
    Rect& way = Ui::Group(ground, "Route", On(path[0], Vec2(112)));
    for (Vec2& point : path) point.y = -point.y;
    life.Add(
        {.target = way, .movement = Route, .period = 60, .phase = phase, .path = std::move(path), .looksAhead = true});
    life.Add({.target = AddProp(way, "pirogue", Fill()), .movement = Bob, .travel = {0, 6}, .period = 3});
}

void AddBirds(Rect& ground, AventureWorldLife& life) {
    Rect& flock = Ui::Group(ground, "Oiseaux", On({1100, 1330}, Vec2(150)));
    life.Add({.target = flock, .movement = Orbit, .travel = {50, 26}, .period = 18, .looksAhead = true});
    const struct {
        Vec2 at;
        float size;
    } birds[] = {{{-25, 15}, 62}, {{36, 42}, 48}, {{18, -30}, 40}};
    float phase = 0;
    for (const auto& [at, size] : birds)
        life.Add({.target = AddProp(flock, "bird", At(Anchor::Centre, Vec2(size), at)),
                  .movement = Flap,
                  .period = 0.4f,
                  .phase = phase += 0.3f});
}

/// Fades the clouds out when the view zooms in.
class CloudCover : public Component {
public:
    Ref<AventureWorldView> view;

private:
    void OnLateFrame() override { Get<CanvasGroup>()->SetAlpha(view->ZoomedOut()); }
};

void AddClouds(Rect& ground, AventureWorldLife& life, AventureWorldView& view) {
    Rect& sky = Ui::Group(ground, "Nuages");
    sky.AddSibling<CanvasGroup>().SetBlocksTouches(false);
    sky.AddSibling<CloudCover>().view = view;
    const struct {
        Vec2 at;
        float size;
    } clouds[] = {{{90, 460}, 420},   {{-130, 560}, 380},  {{1075, 400}, 210},  {{300, 1590}, 360},  {{400, 1660}, 290},
                  {{-60, 1700}, 400}, {{2700, 1620}, 360}, {{2560, 1720}, 330}, {{2900, 1560}, 400}, {{2890, 560}, 330},
                  {{150, 1880}, 380}, {{2420, 1880}, 410}, {{2980, 850}, 260}};
    int i = 0;
    for (const auto& [at, size] : clouds) {
        life.Add({.target = AddProp(sky, "cloud", On(at, {size, size / 2})),
                  .movement = Drift,
                  .travel = {40 + float(i * 17 % 50), 0},
                  .period = 20 + float(i * 7 % 20),
                  .phase = 0.13f * float(i)});
        ++i;
    }
}

}  // namespace

void AddSeaLife(Rect& ground, AventureWorldLife& life) {
    AddPirogue(ground, life, {{1087, 1640}, {1110, 1480}, {1250, 1660}, {1800, 1700}, {1250, 1660}, {1087, 1640}}, 0);
    AddPirogue(ground, life, {{2200, 360}, {2480, 440}, {2620, 640}, {2480, 440}, {2200, 360}}, 0.1f);
    Rect& whale = Ui::Group(ground, "Baleine", On({1480, 1600}, {176, 132}));
    life.Add({.target = whale, .movement = Bob, .travel = {0, 6}, .period = 3});
    life.Add({.target = AddProp(whale, "whale", Fill()), .movement = Dive, .period = 24});
}

void AddSkyLife(Rect& ground, AventureWorldLife& life, AventureWorldView& view) {
    constexpr int Puffs = 3;
    for (int i = 0; i < Puffs; ++i)
        life.Add({.target = AddProp(ground, "smoke", On({2352, 800}, Vec2(80))),
                  .movement = Rise,
                  .travel = {34, 120},
                  .period = 5,
                  .phase = float(i) / Puffs});
    AddBirds(ground, life);
    life.Add({.target = AddProp(ground, "balloon", On({2700, 800}, {116, 145})),
              .movement = Orbit,
              .travel = {36, 22},
              .period = 30});
    AddClouds(ground, life, view);
}

}  // namespace Vorlane
