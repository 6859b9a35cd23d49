/*
 * Runs the start screen as one page on which a single panel is active at a time. Show finds or
 * makes a panel and passes it to Enter, which hides the previous one, activates the new one and
 * slides it in or puts it straight into place. The page must exist before the first Show, so
 * OnStarted makes it first.
 */
#include "boot/StartScreenUI.h"

#include "boot/AccountPanels.h"
#include "engine/Input.h"
#include "player/DataManager.h"
#include "ui/Busy.h"
#include "ui/SafeAreaFitter.h"
#include "ui/StadiumGround.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane {
namespace {
constexpr float TransitionSeconds = 0.24f, SlideDistance = 70;
}

void StartScreenUI::OnStarted() {
    StadiumGround::Add(*this);
    page = Ui::Group(*this, "Zone sure");
    page->AddSibling<SafeAreaFitter>();
    Input::ListenToBack(this, Get<Canvas>()->Order(), [this] {
        // An input field gets the Back key first; the panel goes back only if no field took it.
        if (!InputField::TakeBackKey()) GoBack();
        return true;  // otherwise the Back key would close the game
    });
    if (The<DataManager>().HasClub())
        Show<LoginPanel>(0);
    else
        Show<ChoicePanel>(0);
}

Rect& StartScreenUI::AddPage() {
    Rect& added = Ui::Group(*page, "Panneau");
    added.AddSibling<CanvasGroup>();
    return added;
}

void StartScreenUI::GoBack() {
    if (const Busy busy(*current); busy) current->GoBack();
}

void StartScreenUI::Enter(StartPanel& next, int direction) {
    if (current == &next) return;
    // An unfinished slide would go on moving its panel during the new transition.
    sliding.Stop();
    if (current) current->Object().SetActive(false);
    current = next;
    next.Object().SetActive(true);
    next.Opened();
    const bool slides = direction != 0 && !UiExperiencePreferences::ReducedMotion();
    if (slides)
        sliding = Slide(next, SlideDistance * float(direction));
    else
        next.SlideTo(0, 1);
}

Routine StartScreenUI::Slide(Ref<StartPanel> panel, float from) {
    panel->SlideTo(from, 0);
    co_await Animate(TransitionSeconds, [panel, from](float k) {
        // Cubic ease-out: at k = 0.5, 0.125 is left, so a slide from 70 stands at 8.75.
        const float left = (1 - k) * (1 - k) * (1 - k);
        // The panel may disappear while the routine waits between frames.
        if (panel) panel->SlideTo(from * left, 1 - left);
    });
}

}  // namespace Vorlane
