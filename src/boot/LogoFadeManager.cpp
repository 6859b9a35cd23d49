/*
 * Plays the splash as one coroutine: UpdateLogo runs the entrance and the hold until time is up or
 * a tap comes, then the logo leaves, the background fades and the object destroys itself. The
 * loading code talks to it through static calls that look the splash up in the scene. Two flags
 * link the sides: fadesToNextScene can only be granted before logoGone is set, because the
 * sequence chooses its ending at that moment.
 */
#include "boot/LogoFadeManager.h"

#include <algorithm>
#include <cmath>

#include "base/Easing.h"
#include "engine/Input.h"
#include "engine/Time.h"
#include "ui/MatchUi.h"
#include "ui/SafeAreaFitter.h"
#include "ui/UiExperiencePreferences.h"
#include "ui/Window.h"

namespace Vorlane {
namespace {

// Real seconds.
constexpr float Intro = 0.9f, Hold = 1.1f, Exit = 0.3f, BackgroundFade = 0.35f;
constexpr float FirstSkip = 0.3f;  // earlier taps are ignored: they were meant for the launcher
constexpr float IntroScale = 0.55f, ExitScale = 1.12f;
constexpr Color Background = Color::Hex(0x06141A);
constexpr Color GlowColor{1, 0.93f, 0.75f};

// With reduced motion the scale stays untouched, while the alpha changes still run. The splash
// then fades without moving.
void Scale(Graphic& what, float scale) {
    if (!UiExperiencePreferences::ReducedMotion()) what.Object().SetLocalScale({scale, scale, 1});
}

}  // namespace

void LogoFadeManager::Show() {
    Ui::Root("Splash", Layers::Curtain).AddSibling<LogoFadeManager>();
}

// Once the fade has been granted, this turns false as soon as the logo is gone, although the
// background still covers the screen: the next scene opens beneath it. Otherwise it stays true
// until the splash is destroyed.
bool LogoFadeManager::IsPlaying() {
    const auto* splash = Scenes::FindFirst<LogoFadeManager>();
    return splash && !(splash->fadesToNextScene && splash->logoGone);
}

bool LogoFadeManager::FadeToNextScene() {
    auto* splash = Scenes::FindFirst<LogoFadeManager>();
    // The single `=` is intended: it stores the answer and returns it. Without a splash the result
    // is false.
    return splash && (splash->fadesToNextScene = !splash->logoGone);
}

void LogoFadeManager::OnStarted() {
    background = Ui::Box(*this, "Fond", {.color = Background, .catchesTouches = true});
    Rect& safe = Ui::Group(*this, "Zone sure");
    safe.AddSibling<SafeAreaFitter>();
    glow = Ui::Box(safe, "Eclat",
                   {.place = At(Anchor::Centre, {1000, 1000}), .color = Color::Clear, .sprite = Ui::SoftGlow()});
    logo = Ui::Box(safe, "Logo",
                   {.place = At(Anchor::Centre, {560, 560}),
                    .color = Color(1, 1, 1, 0),
                    .sprite = MatchUi::Art("game_mark"),
                    .keepAspect = true});
    LogoSequence();
}

Routine LogoFadeManager::LogoSequence() {
    const double start = Time::RealNow();
    UpdateLogo(0);
    co_await Until([this, start] { return UpdateLogo(float(Time::RealNow() - start)); });
    glow->Object().SetActive(false);
    // A tap can end the entrance at any size, so the exit starts from the current scale to avoid a
    // jump.
    const float scale = logo->Object().LocalScale().x;
    co_await Animate(Exit, [this, scale](float k) {
        Scale(*logo, scale + (ExitScale - scale) * EaseOut(k));
        logo->SetAlpha(1 - k * k);
    });
    background->SetCatchesTouches(fadesToNextScene);  // whose buttons can't be seen yet
    // No wait lies between this and the reads of fadesToNextScene around it, so FadeToNextScene
    // can't change the answer halfway.
    logoGone = true;
    if (fadesToNextScene) {
        // The scene changes during the fade. Without this, the background would go with the old
        // scene.
        Object().KeepAcrossScenes();
        for (int frame = 0; frame < 3; ++frame) co_await NextFrame();  // the first picture of a scene takes longer
    }
    co_await Animate(BackgroundFade, [this](float k) { background->SetAlpha(1 - SmoothStep(k)); });
    Object().Destroy();
}

/// Shows the logo as it looks at that time. Returns true when it may fade out.
bool LogoFadeManager::UpdateLogo(float sinceStart) {
    const bool entering = sinceStart < Intro;
    logo->SetAlpha(SmoothStep(sinceStart / (0.3f * Intro)));
    // The idle sway starts at sin(0), so it adds nothing at the moment it takes over. It then
    // stays within 1.5 % of full size.
    Scale(*logo, entering ? 1 - (1 - IntroScale) * Spring(sinceStart, 2.2f, 6)
                          : 1 + 0.015f * std::sin(2 * Pi * 0.8f * (sinceStart - Intro)));
    UpdateGlow(sinceStart);
    // Counts only touches that begin in this frame; a finger already resting on the screen doesn't
    // skip.
    const bool touched = std::ranges::count(Input::Touches(), TouchPhase::Began, &Touch::phase) > 0;
    const bool skipped = sinceStart >= FirstSkip && touched;
    if (skipped) logo->SetAlpha(1);
    return skipped || sinceStart >= Intro + Hold;
}

void LogoFadeManager::UpdateGlow(float sinceStart) {
    // The glow lives from 0.15 s to 0.75 s after the start; share runs from 0 to 1 in that time.
    const float share = (sinceStart - 0.15f) / 0.6f;
    const bool visible = share > 0 && share < 1;
    // The last factor brings the glow in during the first tenth, then the square lets it die away.
    // Halfway through, alpha is 0.85 * 0.25, about 0.21.
    glow->SetColor(GlowColor.WithAlpha(visible ? 0.85f * (1 - share) * (1 - share) * Clamp01(10 * share) : 0));
    Scale(*glow, 0.8f + 1.1f * (1 - std::pow(1 - Clamp01(share), 3.0f)));
}

}  // namespace Vorlane
