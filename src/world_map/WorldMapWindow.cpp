#include "world_map/WorldMapWindow.h"

#include <algorithm>
#include <utility>

#include "base/Texts.h"
#include "cards/Kingdoms.h"
#include "engine/ui/QuickTaps.h"
#include "player/AdventureService.h"
#include "ui/GameUi.h"
#include "ui/PlayerCardLook.h"
#include "world_map/AventureCampaignUI.h"
#include "world_map/AventureMapInput.h"
#include "world_map/AventureWorldLife.h"
#include "world_map/AventureWorldView.h"
#include "world_map/WorldProps.h"

namespace Vorlane {
namespace {

constexpr float Edge = 26, ButtonSize = 144, PlateHeight = 62;
constexpr Vec2 NavigationSize{184, 176};

bool IsWide(const Rect& page) {
    return page.Size().x > 1.5f * page.Size().y;
}

PlateLook NavigationLook(bool open) {
    PlateLook look = GameUi::Look(open ? Tone::Teal : Tone::Dark);
    look.golden = open;
    return look;
}

PlateLook NameLook(bool selected) {
    PlateLook look = GameUi::Look(selected ? Tone::Gold : Tone::Dark);
    look.radius = PlateHeight / 2, look.line = 5, look.depth = 0, look.gloss = 0;
    return look;
}

}  // namespace

void WorldMapWindow::Build(Rect& page) {
    const bool first = !std::exchange(opened, true);
    if (first) {
        const auto named = std::ranges::find(WorldMap::Regions(), Subject(), [](const WorldMap::Region& region) {
            return Kingdoms::FileId(region.kingdom);
        });
        if (named != WorldMap::Regions().end()) selected = &*named;
    }
    markers.clear();
    navigationButtons.clear();
    panel = {};
    AddWorld(page);
    markerLayer = Ui::Group(page, "Marqueurs");
    for (const WorldMap::Region& region : WorldMap::Regions()) AddMarker(region);
    if (first) FadeInIslands();
    AddTitle(page);
    AddNavigation(page);
    AddZoom(page);
    view->ShowContinent(continent);
    const WorldMap::Region* const shown = std::exchange(selected, nullptr);
    ShowSelection();
    if (shown) Select(*shown);
}

void WorldMapWindow::AddWorld(Rect& page) {
    Rect& place = Ui::Group(page, "Vue");
    place.AddSibling<Canvas>().ownOrder = false;  // own canvas: only the map changes in every frame
    view = place.AddSibling<AventureWorldView>();
    view->Build();
    auto& input = place.AddSibling<AventureMapInput>();
    input.view = *view;
    input.Moved.Add(this, &WorldMapWindow::HandleDrag);

    Rect& ground = view->Ground();
    auto& life = ground.AddSibling<AventureWorldLife>();
    AddSeaLife(ground, life);
    ring = Ui::Box(ground, "Selection doree", {.color = Color::Hex(0xFFD84F), .sprite = Ui::Ring()}).GetRect();
    for (const WorldMap::Region& region : WorldMap::Regions())
        Ui::Box(ground, "Monument " + Kingdoms::FileId(region.kingdom),
                {.place = Place{{0, 1}, {0, 1}, {0.5f, 0.035f}, {region.foot.x, -region.foot.y}, Vec2(region.size)},
                 .sprite = MatchUi::Art("Adventure/" + Kingdoms::FileId(region.kingdom))});
    AddSkyLife(ground, life, *view);
}

/// Shows only the sea at first, while other threads decode the large pictures of the islands.
Routine WorldMapWindow::FadeInIslands() {
    constexpr float unpacking = 0.3f, rising = 0.2f;
    const std::array<Ref<CanvasGroup>, 2> risen{view->Ground().AddSibling<CanvasGroup>(),
                                                markerLayer->AddSibling<CanvasGroup>()};
    const auto show = [risen](float share) {
        for (const Ref<CanvasGroup>& group : risen)
            if (group) group->SetAlpha(share);
    };
    show(0);
    co_await RealSeconds(unpacking);
    co_await Animate(rising, show);
}

/// One button covers both the landmark and its name.
void WorldMapWindow::AddMarker(const WorldMap::Region& region) {
    const std::string name = Kingdoms::Name(region.kingdom);
    auto& button = Ui::Button(*markerLayer, name, {.color = Color::Clear});
    GameUi::AddPressFeedback(button);
    button.Clicked.Add(this, [this, &region] {
        if (!view->Get<AventureMapInput>()->HasZoomed()) Select(region);
    });
    // Dragging the map may also begin on a marker.
    auto& input = button.AddSibling<AventureMapInput>();
    input.view = *view;
    input.pinches = false;
    input.Moved.Add(this, &WorldMapWindow::HandleDrag);

    Plate& plate = GameUi::Panel(button, "Cartouche", At(Anchor::Bottom, {200, PlateHeight}), NameLook(false));
    Label& text = GameUi::Text(plate, "Nom", {.text = name, .size = 36, .place = Fill(66, 0, 20, 0)});
    plate.GetRect().SetWidth(text.PreferredSize().x + 92);
    Ui::Box(plate, "Embleme",
            {.place = At(Anchor::Left, {65, 65}, {-6, 0}), .sprite = PlayerCardLook::EmblemOf(region.kingdom)});
    view->AttachMarker(*button.Get<Rect>(), region.foot, region.size, PlateHeight + 2);
    markers.push_back({&region, plate, text});
}

void WorldMapWindow::AddTitle(Rect& page) {
    const Place place =
        IsWide(page) ? At(Anchor::TopRight, {606, 196}, {-58, -72}) : At(Anchor::Top, {606, 196}, {0, -72});
    Plate& paper =
        GameUi::Panel(page, "Annonce", place,
                      {.top = Color::Hex(0xFFF6D8), .bottom = Color::Hex(0xF2D39A), .edge = Color::Hex(0xB5783E)});
    title = paper.GetRect();
    GameUi::Ribbon(paper, Texts::Get("Adventure_Title", "LE MONDE DE ZEZADOD"), 680);
    GameUi::Text(paper, "Texte",
                 {.text = AdventureService::ComingSoon(),
                  .size = 36,
                  .smallest = 30,
                  .place = Fill(23, 16, 23, 62),
                  .color = Color::Hex(0x5C2B1B),
                  .wrap = true});
}

void WorldMapWindow::AddNavigation(Rect& page) {
    GameUi::Button(page, "Retour",
                   {.place = At(Anchor::TopLeft, Vec2(ButtonSize), {Edge, -Edge}), .icon = MatchUi::Art("Home/back")})
        .Clicked.Add(this, &Window::Close);
    const struct {
        WorldMap::Continent continent;
        const char *picture, *key, *french;
    } all[] = {{WorldMap::Whole, "world", "Adventure_World", "MONDE"},
               {WorldMap::West, "west", "Adventure_West", "OUEST"},
               {WorldMap::North, "north", "Adventure_North", "NORD"},
               {WorldMap::SouthEast, "southeast", "Adventure_SouthEast", "SUD-EST"}};
    const bool wide = IsWide(page);
    for (int i = 0; i < int(std::size(all)); ++i) {
        const Place place =
            wide ? At(Anchor::TopLeft, NavigationSize, {Edge, -(Edge + ButtonSize + 26) - 219.0f * float(i)})
                 : At(Anchor::Bottom, NavigationSize, {208 * (float(i) - 1.5f), Edge + 8});
        auto& button =
            GameUi::Button(page, std::string("Vers ") + all[i].picture, {.tone = Tone::Dark, .place = place});
        Ui::Box(button, "Carte",
                {.place = FromTop(18, 86, 20),
                 .sprite = MatchUi::Art(std::string("Adventure/nav_") + all[i].picture),
                 .keepAspect = true});
        Label& name =
            GameUi::Title(button, "Nom",
                          {.text = Texts::Get(all[i].key, all[i].french), .size = 36, .place = FromBottom(26, 44, 14)});
        button.Clicked.Add(this, [this, to = all[i].continent] { ShowContinent(to); });
        navigationButtons.push_back({all[i].continent, button.Get<Plate>(), name});
    }
}

void WorldMapWindow::AddZoom(Rect& page) {
    const bool wide = IsWide(page);
    zoom = Ui::Group(
        page, "Zoom",
        At(wide ? Anchor::BottomRight : Anchor::TopRight, {ButtonSize, 3 * 164}, {-Edge, wide ? Edge : -Edge}));
    const auto add = [this](const char* name, const char* picture, int place, std::function<void()> act) {
        auto& button = GameUi::Button(
            *zoom, name,
            {.place = At(Anchor::Top, Vec2(ButtonSize), {0, -164.0f * float(place)}), .icon = MatchUi::Art(picture)});
        button.AddSibling<QuickTaps>();
        button.Clicked.Add(this, std::move(act));
    };
    add("Approcher", "Home/plus", 0, [this] { view->Zoom(0.8f); });
    add("Eloigner", "Adventure/zoom_out", 1, [this] { view->Zoom(1.25f); });
    add("Centrer", "Adventure/centre", 2, [this] { view->ResetView(); });
}

// --- the selected kingdom or continent ---

bool WorldMapWindow::Back() {
    if (!selected) return false;
    Deselect();
    return true;
}

void WorldMapWindow::ShowContinent(WorldMap::Continent to) {
    continent = to;
    Deselect();
    view->ShowContinent(to);
    if (to != WorldMap::Whole) Select(WorldMap::FirstRegion(to));
}

void WorldMapWindow::Select(const WorldMap::Region& region) {
    if (selected == &region) return;
    if (panel) panel->Get<AventureCampaignUI>()->Close();
    selected = &region;
    auto& page = AventureCampaignUI::Add(*title->ParentRect(), region);
    page.Closed.Add(this, &WorldMapWindow::Deselect);
    panel = page.Get<Rect>();
    view->Focus(&region, AventureCampaignUI::Size.x + AventureCampaignUI::Margin);
    ShowSelection();
}

void WorldMapWindow::Deselect() {
    if (panel) panel->Get<AventureCampaignUI>()->Close();
    panel = {};
    selected = nullptr;
    view->Focus(nullptr);
    ShowSelection();
}

void WorldMapWindow::HandleDrag() {
    if (!selected) return;
    view->KeepView();
    Deselect();
}

void WorldMapWindow::ShowSelection() {
    title->Object().SetActive(!selected);
    zoom->Object().SetActive(!selected);
    ring->Object().SetActive(selected != nullptr);
    if (selected)
        ring->Set(Place{{0, 1},
                        {0, 1},
                        Vec2(0.5f),
                        {selected->foot.x, -selected->foot.y + 26},
                        {1.2f * selected->size, 0.42f * selected->size}});
    for (const Marker& marker : markers) {
        marker.plate->SetLook(NameLook(marker.region == selected));
        marker.name->SetColor(marker.region == selected ? GameUi::DarkText : Color::White);
    }
    for (const NavigationButton& button : navigationButtons) {
        button.plate->SetLook(NavigationLook(button.continent == continent));
        button.name->SetColor(button.continent == continent ? GameUi::Gold : Color::White);
    }
}

}  // namespace Vorlane
