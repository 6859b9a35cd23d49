/*
 * Opens, animates, stacks and closes windows. Windows::Open finds the registered builder, creates
 * an object with its own canvas and lets Window::Open fill it; only then does the window join the
 * shared list. Close marks a window before it fades, so Here() drops it from that list while it is
 * still on screen. Each opening or closing goes through RaiseChanged, which settles what is
 * covered before it tells the listeners. Offers wait in a queue of their own until OpenOffered
 * takes the oldest.
 */
#include "ui/Window.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <vector>

#include "base/Easing.h"
#include "base/Failure.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "engine/Input.h"
#include "engine/TaskTools.h"
#include "ui/GameUi.h"
#include "ui/ListPlaces.h"
#include "ui/SafeAreaFitter.h"
#include "ui/UiExperiencePreferences.h"
#include "ui/UiWindowFit.h"

namespace Vorlane {

namespace {

using Builders = std::map<std::string, std::function<Window&(SceneObject&)>, std::less<>>;

// As a local static, the map exists from the first call on, whatever the order in which
// registrations run.
Builders& Known() {
    static Builders known;
    return known;
}

// Defaults of a form. In Window::Open a frame's own layer replaces `layer` unless it is 0, and its
// own veil replaces `veil` unless it is negative.
struct FormRules {
    int layer;
    float veil;
    Place place;  // in the safe area
};

FormRules RulesOf(Window::Form form) {
    switch (form) {
        case Window::Form::Panel: return {Layers::Window, 0.78f, Fill()};
        case Window::Form::Page: return {Layers::Page, 0, Fill(36, 216, 36, 148)};
        case Window::Form::Screen: return {Layers::Window, 1, Fill()};
    }
    return {};
}

}  // namespace

struct Windows::Stack {
    std::vector<Ref<Window>> open;  // frontmost last
    std::vector<std::pair<std::string, std::string>> offered;
    Event<> changed;
};

// --- one window ---

void Window::Open(std::string windowName, std::string subject, int above) {
    name = std::move(windowName);
    about = std::move(subject);
    if (InputField* field = InputField::Current()) field->Unfocus();  // the soft keyboard would cover this window
    const Frame frame = GetFrame();
    const FormRules rules = RulesOf(form = frame.form);
    // `above` is one more than the order of the window in front, so a second panel over one at
    // 4060 gets 4061. A higher layer of its own still wins.
    const int order = std::max(frame.layer ? frame.layer : rules.layer, above);
    Get<Canvas>()->SetOrder(order);
    // The window grows out of the touch that opened it. Without one, `origin` stays 0 and it grows
    // from the centre.
    if (const Touch* touch = Input::Handled())
        if (const auto local = Get<Rect>()->ToLocal(touch->position)) origin = *local;

    veilAlpha = frame.veil < 0 ? rules.veil : frame.veil;
    grows = frame.grows;
    // A page's veil lets touches through, so what lies around the page can still be used.
    veil = Ui::Box(*this, "Voile", {.color = GameUi::Veil.WithAlpha(0), .catchesTouches = form != Form::Page});
    if (frame.veilCloses) {
        auto& outside = veil->AddSibling<Button>();
        outside.transition = Selectable::Transition::None;
        outside.Clicked.Add(this, [this] {
            if (!Back()) Close();
        });
    }
    Rect& safe = Ui::Group(*this, "Zone sure");
    safe.AddSibling<SafeAreaFitter>();
    shown = safe.AddSibling<CanvasGroup>();
    // Two nested groups, because two things scale: RebuildOnResize shrinks the outer one and
    // SetPresence animates the inner one, so neither overwrites the other.
    body = Ui::Group(Ui::Group(safe, "Place", rules.place), "Fenêtre");
    body->AddSibling<CanvasGroup>();
    Rebuild();
    Texts::LanguageChanged().Add(this, &Window::Rebuild);
    Input::ListenToBack(this, order, [this] { return AnswerBack(); });
    moving = Appear();
}

// The scroll places must be taken before the content is cleared and restored after Build has made
// the new lists.
void Window::Rebuild() {
    const ListPlaces places(body->Object());
    GameUi::Clear(*body);
    // Undoes the fixed size and the shrinking that RebuildOnResize may have left, so that
    // `builtFor` measures the full room.
    body->Set(Fill());
    body->ParentRect()->Object().SetLocalScale(1);
    builtFor = body->Size();
    const Frame frame = GetFrame();
    Build(form == Form::Panel ? AddPanel(frame) : *body);
    places.Restore(body->Object());
}

void Window::RebuildOnResize(bool mayRebuild) {
    Rect& room = *body->ParentRect();
    // The scale is checked too: a room that is back at its old size may still be shrunk.
    if (room.Size() == builtFor && room.Object().LocalScale().x == 1) return;
    if (mayRebuild) return Rebuild();
    // Content built for 2000 x 1000 in a room of 1600 x 1000 gives shares of 0.8 and 1, so it is
    // drawn at 0.8.
    const Vec2 share = room.Size() / builtFor;
    body->Set(At(Anchor::Centre, builtFor));
    room.Object().SetLocalScale(std::min({share.x, share.y, 1.0f}));
}

Rect& Window::AddPanel(const Frame& frame) {
    Plate& panel = GameUi::Panel(*body, "Panneau", At(Anchor::Centre, frame.size, frame.middle), {.radius = 54});
    // Without this, a tap on the panel would reach the veil behind it, which may close the window.
    panel.SetCatchesTouches(true);
    panel.AddSibling<UiWindowFit>();
    GameUi::Fabric(panel);
    Rect& page = Ui::Group(panel, "Page", Fill(52, 52, 52, frame.title.empty() ? 44 : 92));
    if (!frame.title.empty()) GameUi::Ribbon(panel, frame.title, std::min(930.0f, 0.55f * frame.size.x));
    if (frame.cross) {
        auto& cross = GameUi::CloseButton(panel, Place{{1, 1}, {1, 1}, {0.5f, 0.5f}, {-12, -12}, {116, 116}});
        cross.Clicked.Add(this, &Window::Close);
    }
    return page;
}

// A text field gets the key first, then the window's own Back(), and only then does the window
// close. False means that this window didn't use the key.
bool Window::AnswerBack() {
    if (closing || !Object().Active()) return false;
    if (!InputField::TakeBackKey() && !Back()) Close();
    return true;
}

void Window::Close() {
    // Set before anything else: SetPresence reads it to fade linearly, Here() to drop the window,
    // and a second call ends here.
    if (std::exchange(closing, true)) return;
    moving.Stop();
    moving = Leave();
    if (!moving.Running()) Object().Destroy();  // inactive objects run no animation
    Windows::RaiseChanged();
}

Routine Window::Appear() {
    co_await Animate(0.25f, [this](float k) { SetPresence(k); });
    // Only now may a full screen hide what is behind it; during the animation that still shows
    // through.
    opened = true;
    if (HidesAllBehind()) Windows::HideCovered();
}

Routine Window::Leave() {
    Get<Canvas>()->receivesTouches = false;
    // A window closed while it is still opening fades from the opacity it has reached, without a
    // flash.
    const float from = body->Get<CanvasGroup>()->Alpha();
    co_await Animate(0.12f, [this, from](float k) { SetPresence(from * (1 - k)); });
    Object().Destroy();
}

void Window::SetPresence(float share) {
    // Opening starts at 0.3 and is opaque from a share of about 0.23, long before the growth ends.
    // Closing follows the share directly.
    const float alpha = closing ? share : Clamp01(0.3f + share * 3);
    body->Get<CanvasGroup>()->SetAlpha(alpha);
    veil->SetAlpha(veilAlpha * alpha);
    if (UiExperiencePreferences::ReducedMotion() || !grows) return;
    const float scale = 0.86f + 0.14f * (closing ? share : Overshoot(share, 0.6f));
    body->Object().SetLocalScale({scale, scale, 1});
    // Keeps the point at `origin` in place while the rest grows around it: with x = 400 and a
    // scale of 0.86, the body moves by 56.
    body->SetPosition(origin * (1 - scale));
}

// --- all of them ---

Windows::Stack& Windows::Here() {
    Stack& stack = The<Stack>();
    // Pruning at each access means that callers find neither destroyed nor closing windows in the
    // list.
    std::erase_if(stack.open, [](const Ref<Window>& window) { return !window || window->Closing(); });
    return stack;
}

/// Hides what is covered: pages behind a panel that leaves the header visible, and everything behind a window that
/// fills the screen.
void Windows::HideCovered() {
    const auto open = Here().open;
    // A panel's default layer, 4060, is above the header at 4050, so this holds only for a panel
    // whose frame asks for a lower layer, such as 4047.
    const bool headerVisible = !open.empty() && open.back()->form == Window::Form::Panel &&
                               open.back()->Get<Canvas>()->Order() < Layers::Header;
    bool screenFilled = false;
    for (const Ref<Window>& window : open | std::views::reverse) {
        const bool covered = screenFilled || (headerVisible && window->form == Window::Form::Page);
        window->shown->SetAlpha(covered ? 0 : 1);
        window->shown->SetBlocksTouches(!covered);
        // Updated after the window itself was handled, so a window that fills the screen hides
        // those behind it but not itself.
        screenFilled = screenFilled || window->HidesAllBehind();
    }
}

void Windows::RaiseChanged() {
    HideCovered();
    Changed()();
}

Event<>& Windows::Changed() {
    return The<Stack>().changed;
}

void Windows::Register(std::string name, std::function<Window&(SceneObject&)> add) {
    Known()[std::move(name)] = std::move(add);
}

bool Windows::Exists(std::string_view name) {
    return Known().contains(name);
}

void Windows::Clear() {
    Known().clear();
}

std::vector<std::string> Windows::Names() {
    std::vector<std::string> names;
    for (const auto& [name, builder] : Known()) names.push_back(name);
    return names;
}

Window* Windows::Find(std::string_view name) {
    for (const Ref<Window>& window : Here().open)
        if (window->Name() == name) return window;
    return nullptr;
}

Window* Windows::Top() {
    const auto& open = Here().open;
    return open.empty() ? nullptr : open.back().Get();
}

Window* Windows::Page() {
    for (const Ref<Window>& window : Here().open)
        if (window->GetForm() == Window::Form::Page) return window;
    return nullptr;
}

void Windows::CloseAll() {
    const auto open = Here().open;  // copied: closing one changes the list
    // Each Close runs listeners, which may already have destroyed a later window of the copy.
    for (const Ref<Window>& window : open)
        if (window) window->Close();
}

// Also returns null when building the window throws.
Window* Windows::Open(std::string_view name, std::string about) {
    const auto builder = Known().find(name);
    if (builder == Known().end()) {
        LogError("[Windows] No window is called " + std::string(name));
        return nullptr;
    }
    // Reused only when it is in front. One that lies under another window is closed and built anew
    // on top.
    if (Window* open = Find(name); open && open->Subject() == about && open == Top()) return open;
    if (Window* open = Find(name)) open->Close();

    SceneObject& object = Scenes::NewObject("Fenetre " + std::string(name));
    object.Add<Rect>();
    object.Add<Canvas>();
    Window& window = builder->second(object);
    // Must come before Top() is read, so that a page starts at its own layer rather than above a
    // window that is leaving.
    if (window.GetFrame().form == Window::Form::Page) CloseAll();
    const Window* top = Top();
    try {
        window.Open(std::string(name), std::move(about), top ? top->Get<Canvas>()->Order() + 1 : 0);
    } catch (...) {  // a half-built window would block the screen
        ReportFailure("Windows " + std::string(name), std::current_exception());
        object.Destroy();
        return nullptr;
    }
    // Until here Find and Top don't know the new window, so its Build can't look itself up through
    // them.
    Here().open.push_back(window);
    RaiseChanged();
    return &window;
}

// Checks once a frame and completes when the fade begins, not when it ends. If the window can't be
// opened, it completes at once. A window that is gone without having been seen closing cancels the
// task.
Task<> Windows::OpenAndWait(std::string name, std::string about) {
    const Ref<Window> window = Open(name, std::move(about));
    if (!window) co_return;
    while (window && !window->Closing()) co_await Delay(0);
    if (!window) throw TaskCancelled();
}

void Windows::Offer(std::string name, std::string about) {
    auto& offered = The<Stack>().offered;
    const std::pair offer(std::move(name), std::move(about));
    // Name and subject must both match to count as a duplicate, so two rewards of one kind with
    // different subjects both wait.
    if (std::ranges::find(offered, offer) == offered.end()) offered.push_back(offer);
}

void Windows::Withdraw(std::string_view name, std::string_view about) {
    std::erase_if(The<Stack>().offered,
                  [&](const auto& offer) { return offer.first == name && offer.second == about; });
}

void Windows::WithdrawAll() {
    The<Stack>().offered.clear();
}

void Windows::OpenOffered() {
    auto& offered = The<Stack>().offered;
    if (offered.empty()) return;
    // Copied and removed before opening, because opening runs code that may change the queue.
    const auto [name, about] = offered.front();
    offered.erase(offered.begin());
    Open(name, about);
}

}  // namespace Vorlane
