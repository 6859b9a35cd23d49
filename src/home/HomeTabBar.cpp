/*
 * Builds a row of tabs from a fixed table and animates it towards the state of the open windows.
 * HandleWindowsChanged only sets the targets `current` and `visible`; OnFrame then moves each
 * tab's `raisedBy` and the bar's `visibility` towards them. Press changes neither target itself:
 * it opens or closes a window, and the resulting window event does the rest. A language change
 * rebuilds the widgets but keeps the targets.
 */
#include "home/HomeTabBar.h"

#include <algorithm>
#include <string>

#include "base/Texts.h"
#include "engine/Time.h"
#include "home/HomeScreen.h"
#include "telemetry/GameAnalytics.h"
#include "ui/GameUi.h"
#include "ui/Landmarks.h"
#include "ui/UiExperiencePreferences.h"
#include "ui/Window.h"

namespace Vorlane {
namespace {

// One row per tab from left to right; the header's Count must match the number of rows. The first
// row stands for the home itself and has no window, so the code treats index 0 separately. `name`
// also selects the picture: "cartes" gives "Home/tab_cartes".
constexpr struct {
    const char *window, *name, *key, *french;  // the statistics use the name
} Pages[] = {{"", "jouer", "Home_Tab_Play", "JOUER"},
             {"draw", "cartes", "Home_Tab_Cards", "CARTES"},
             {"ranking", "classement", "Home_Tab_Ranking", "CLASSEMENT"},
             {"formation", "tactique", "Home_Tab_Tactics", "TACTIQUE"},
             {"collection", "collection", "Home_Tab_Collection", "COLLECTION"},
             {"shop", "boutique", "Home_Tab_Shop", "BOUTIQUE"}};

// Six tabs of 288 take 1728 of the 1760, which leaves 16 at either end.
constexpr float Width = 1760, Height = 188, RaisedHeight = 35, TabWidth = 288;

}  // namespace

void HomeTabBar::OnCreated() {
    Build();
    Texts::LanguageChanged().Add(this, &HomeTabBar::Build);
    Windows::Changed().Add(this, &HomeTabBar::HandleWindowsChanged);
}

void HomeTabBar::Build() {
    GameUi::Clear(*this);
    bar = Ui::Group(*this, "Barre", Place{{0.5f, 0}, {0.5f, 0}, {0.5f, 0}, {0, 0}, {Width, Height}});
    group = bar->AddSibling<CanvasGroup>();
    // Reaches 60 below the bar, more than the corner radius of 40, so the rounded lower corners
    // lie beneath the bar's bottom edge.
    GameUi::Panel(*bar, "Fond", Fill(0, -60, 0, 0), {.radius = 40}).SetCatchesTouches(true);
    // Resets every `raisedBy` to -1. Otherwise Raise could find its value unchanged and leave the
    // new widgets undrawn.
    tabs = {};
    for (int i = 0; i < Count; ++i) AddTab(i);
    Landmarks::Set("tabs", {bar, tabs[0].raised->GetRect()});  // a raised tab extends beyond the bar
    ApplyVisibility();
}

void HomeTabBar::AddTab(int index) {
    const auto& page = Pages[index];
    Tab& tab = tabs[size_t(index)];
    // Centres the row: index 0 gives -720 and index 5 gives 720.
    const float x = (float(index) - 2.5f) * TabWidth;
    const Place place{{0.5f, 0}, {0.5f, 0}, {0.5f, 0}, {x, 0}, {TabWidth, Height}};
    Image& ground = Ui::Box(*bar, "Onglet " + std::string(page.french),
                            {.place = place, .color = Color::Clear, .catchesTouches = true});
    auto& button = ground.AddSibling<Button>();
    button.transition = Selectable::Transition::None;
    button.AlwaysClicked.Add(this, [this, index] { Press(index); });
    GameUi::AddPressFeedback(button);

    PlateLook look = GameUi::Look(Tone::Teal);
    look.golden = true, look.radius = 36, look.gloss = 0;
    tab.raised = GameUi::Panel(ground, "Plaque", Fill(8, -60, 8, -RaisedHeight), look);
    tab.icon = Ui::Box(ground, "Icone",
                       {.place = Place{{0.5f, 0}, {0.5f, 0}, {0.5f, 0.5f}, {0, 126}, {124, 124}},
                        .sprite = MatchUi::Art("Home/tab_" + std::string(page.name)),
                        .keepAspect = true})
                   .GetRect();
    tab.label = GameUi::Title(ground, "Texte",
                              {.text = Texts::Get(page.key, page.french),
                               .size = 38,
                               .smallest = 24,
                               .place = Place{{0, 0}, {1, 0}, {0.5f, 0.5f}, {0, 34}, {-30, 50}}});
    if (index > 0) Landmarks::Set(std::string("tab ") + page.window, {ground.GetRect()});
    // Drawn in its final state at once, so a rebuild doesn't replay the animation.
    Raise(tab, index == current ? 1 : 0);
}

// Every tap is counted in the statistics. The first tab and the tab already open both lead back to
// the home by closing the page, if there is one.
void HomeTabBar::Press(int index) {
    The<GameAnalytics>().Screen(Pages[index].name);
    if (index != 0 && index != current) return HomeScreen::Open(Pages[index].window);
    if (Window* page = Windows::Page()) page->Close();
}

void HomeTabBar::HandleWindowsChanged() {
    const Window* top = Windows::Top();
    // Visibility follows the top window, while `current` follows the page, which may be a
    // different window. A page that isn't in the table leaves the first tab raised.
    visible = !top || top->GetForm() == Window::Form::Page;
    const Window* page = Windows::Page();
    current = 0;
    for (int i = 1; i < Count; ++i)
        if (page && page->Name() == Pages[i].window) current = i;
}

void HomeTabBar::OnFrame() {
    constexpr float riseSeconds = 0.18f, fadeSeconds = 0.25f;
    const bool atOnce = UiExperiencePreferences::ReducedMotion();
    // Moves at constant speed: a frame of 0.018 s with a duration of 0.18 s gives a step of 0.1.
    // The clamp prevents overshooting the target. With reduced motion the step is 1, the whole
    // range, so the target is reached in one frame.
    const auto towards = [atOnce](float from, float to, float seconds) {
        const float step = atOnce ? 1 : Time::RealDelta() / seconds;
        return from + std::clamp(to - from, -step, step);
    };
    for (int i = 0; i < Count; ++i) {
        Tab& tab = tabs[size_t(i)];
        Raise(tab, towards(tab.raisedBy, i == current, riseSeconds));
    }
    const float now = towards(visibility, visible, fadeSeconds);
    if (now == visibility) return;
    visibility = now;
    ApplyVisibility();
}

/// Moves and fades the bar by `visibility`.
void HomeTabBar::ApplyVisibility() {
    group->SetAlpha(visibility);
    // Uses the target, not the animated value, so the bar stops blocking touches as soon as it
    // starts to slide away.
    group->SetBlocksTouches(visible);
    // At a visibility of 0.25 the bar is 141 lower, at 0 its full height of 188.
    bar->SetPosition({0, (visibility - 1) * Height});
}

void HomeTabBar::Raise(Tab& tab, float by) {
    // OnFrame calls this for each tab in every frame; tabs at rest stop here.
    if (by == tab.raisedBy) return;
    tab.raisedBy = by;
    tab.raised->SetAlpha(by);
    // Computed from the resting place rather than the present position, so repeated calls can't
    // add up. At 0 the plate is 35 lower and transparent, at 1 it is in place.
    tab.raised->GetRect().SetPosition(Fill(8, -60, 8, -RaisedHeight).position - Vec2(0, (1 - by) * RaisedHeight));
    tab.icon->SetPosition({0, 126 + by * 16});
    tab.icon->Object().SetLocalScale({Vec2(1 + 0.18f * by), 1});
    tab.label->SetColor(Lerp(Color(0.88f, 0.92f, 0.93f), GameUi::Gold, by));
}

}  // namespace Vorlane
