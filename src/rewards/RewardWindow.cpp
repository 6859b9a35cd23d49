/*
 * Presents rewards one after the other, then all of them added up above a button. A reward passed
 * as the window's subject is only displayed; without one, the pending rewards are taken from
 * RewardService and claimed with the button. Build() starts LoadRewards(), which fills `rewards`
 * and starts Present(); the reveal ends in Finish(), either by itself or through SkipReveal().
 * Build() can run again at any stage, so it reads the flags to see how far the window has come.
 */
#include "rewards/RewardWindow.h"

#include "base/Easing.h"
#include "base/Texts.h"
#include "player/GameContentText.h"
#include "player/RewardService.h"
#include "ui/GameUi.h"
#include "ui/MotionAndSound.h"
#include "ui/PopIn.h"
#include "ui/Sparks.h"
#include "ui/TreasureLight.h"

namespace Vorlane {

void RewardWindow::ShowReceived(const Reward& reward) {
    if (Windows::Find("rewards"))
        Windows::Offer("rewards", ToJson(reward));
    else
        Windows::Open("rewards", ToJson(reward));
}

// --- layout ---

void RewardWindow::Build(Rect& page) {
    backgroundRays = TreasureLight::AddDarkBackground(page);
    // Reaches 300 beyond the page on each side. It is added before the button, which therefore
    // lies above it and gets its own touches.
    Image& ground = Ui::Box(page, "Passer", {.place = Fill(-300), .color = Color::Clear, .catchesTouches = true});
    auto& skip = ground.AddSibling<Button>();
    skip.transition = Selectable::Transition::None;
    skip.Clicked.Add(this, &RewardWindow::SkipReveal);
    light = TreasureLight::Add(page, 1700, {0, 10});
    light->Shine(Color::Hex(0xFFC861), 0.5f, 0);
    GameUi::Ribbon(Ui::Group(page, "Tete", At(Anchor::Top, {900, 10}, {0, -84})),
                   Texts::Get("Reward_Title", "RÉCOMPENSES"), 860);
    heading = GameUi::Text(page, "Raison", {.size = 44, .place = At(Anchor::Top, {1500, 56}, {0, -128})});
    reason = GameUi::Text(page, "Explication",
                          {.size = 34, .place = At(Anchor::Top, {1500, 40}, {0, -180}), .color = GameUi::Muted});
    stage = Ui::Group(page, "Recompenses", Fill(60, 208, 60, 214)).AddSibling<RewardStage>();
    AddButton(page);

    // Both routines work on the components of the previous build, so they must not go on. With
    // lightPlaced reset, the new light jumps to its place instead of gliding there.
    reveal.Stop();
    movingLight.Stop();
    lightPlaced = false;
    // Loading starts only once. If the window is rebuilt while it still runs, SkipReveal() finds
    // no rewards and does nothing, and Present() follows later; if the reveal was running, it goes
    // straight to the final view.
    if (revealed)  // rebuilt after a change of language or size
        Finish();
    else if (!loadingRewards.Valid())
        loadingRewards = LoadRewards();
    else
        SkipReveal();
}

void RewardWindow::AddButton(Rect& page) {
    // At the first build `received` isn't known yet, so LoadRewards() corrects the caption; this
    // choice matters for later builds.
    button = GameUi::Button(
        page, "Recuperer",
        {.text = received ? Texts::Get("Draw_Continue", "CONTINUER") : Texts::Get("Reward_Claim", "RÉCUPÉRER"),
         .size = 70,
         .tone = Tone::Gold,
         .place = At(Anchor::Bottom, {680, 150}, {0, 42}),
         .sound = false});
    button->Clicked.Add(this, &RewardWindow::Press);
    button->Object().SetActive(false);
}

std::string RewardWindow::StepTitle(size_t index) const {
    std::string title = GameContentText::Translate(rewards[index].title, rewards[index].title_key);
    if (title.empty()) title = Texts::Get("Reward_Untitled", "Récompense");
    if (rewards.size() == 1) return title;
    return Texts::Get("Reward_Step", "{0}  —  {1} / {2}", {title, int(index + 1), int(rewards.size())});
}

void RewardWindow::ShowHeading() {
    // A received window holds exactly one reward, so its reason is that of the first.
    if (received) reason->SetText(GameContentText::Translate(rewards[0].reason, rewards[0].reason_key));
    // Takes back the warning colour that a failed claim leaves.
    heading->SetColor(Color::White);
    heading->SetText(rewards.size() > 1 ? Texts::Get("Reward_AllGains", "TOUS TES GAINS") : StepTitle(0));
}

void RewardWindow::ShowReward(const Reward& reward) {
    // For a received reward, cards show neither the mark for new ones nor the XP for duplicates.
    stage->Show(reward, !received);
    movingLight.Stop();
    movingLight = MoveLight(stage->BestPosition());
}

/// Moves the light behind the most valuable part: at once for the first reward, then smoothly.
Routine RewardWindow::MoveLight(Vec2 to) {
    const Vec2 from = backgroundRays->Where().position;
    const auto place = [this](Vec2 position) {
        light->Get<Rect>()->SetPosition(position);
        backgroundRays->SetPosition(position);
    };
    // The exchange marks the light as placed and tells whether it was before, so the first call
    // skips the animation.
    if (std::exchange(lightPlaced, true) && from != to && !ReducedMotion())
        co_await Animate(0.3f, [&](float k) { place(Lerp(from, to, EaseOut(k))); });
    place(to);
}

// --- animation ---

Task<> RewardWindow::LoadRewards() {
    if (const auto shown = FromJson<Reward>(Subject()); shown && !Subject().empty()) {
        received = true;
        rewards = {*shown};
        GameUi::Caption(*button).SetText(Texts::Get("Draw_Continue", "CONTINUER"));
    } else {
        auto& service = The<RewardService>();
        if (!service.Loaded()) co_await service.Refresh();
        rewards = service.OtherPending();
    }
    // Present() and ShowHeading() read rewards[0], so an empty list must never get that far.
    if (rewards.empty())
        Close();
    else
        reveal = Present();
}

Routine RewardWindow::Present() {
    ShowReward(rewards[0]);  // for the light's place
    stage->Object().SetActive(false);
    PlaySound("victory");
    if (ReducedMotion()) {
        SkipReveal();
        co_return;
    }
    co_await RealSeconds(0.3f);
    stage->Object().SetActive(true);
    for (size_t i = 0; i < rewards.size(); ++i) {
        if (i > 0) {
            co_await stage->HideAll();
            ShowReward(rewards[i]);
        }
        heading->SetText(StepTitle(i));
        co_await stage->RevealAll([this](size_t part) {
            // The pitch rises with each part: 1 for the first, 1.12 for the third.
            PlaySound("coin", 1 + 0.06f * float(part));
            light->Specks().Burst(18, Color::Hex(0xFFE08A));
        });
        if (i + 1 < rewards.size()) co_await RealSeconds(0.9f);
    }
    Finish();
}

void RewardWindow::SkipReveal() {
    // An empty list means that loading hasn't finished, so there is nothing to skip to yet.
    if (revealed || rewards.empty() || Closing()) return;
    reveal.Stop();
    Finish();
}

/// The final view: all rewards added up, and the button.
void RewardWindow::Finish() {
    // True only the first time. After a rebuild the same view appears without the sound, the
    // sparks and the button's entrance.
    const bool first = !std::exchange(revealed, true);
    ShowHeading();
    // The reveal may have been stopped during its opening pause, when the stage is still hidden.
    stage->Object().SetActive(true);
    ShowReward(RewardService::SummarizeForDisplay(rewards));
    button->Object().SetActive(true);
    if (!first) return;
    PlaySound("ui_confirm");
    if (!ReducedMotion()) light->Specks().Drift(0.5f, Color::Hex(0xFFE08A));
    button->AddSibling<CanvasGroup>();
    button->AddSibling<PopIn>();
}

// --- claiming and closing ---

bool RewardWindow::Back() {
    // True means that the step back has been dealt with here: ignored during a claim, or used to
    // skip the reveal.
    if (claiming) return true;
    if (revealed || rewards.empty()) return false;
    SkipReveal();
    return true;
}

void RewardWindow::Press() {
    if (claiming || Closing()) return;
    if (received)
        Close();
    else
        Claim();
}

Task<> RewardWindow::Claim() {
    // Set before the wait, so that Press() and Back() do nothing until the answer is there.
    claiming = true;
    button->SetInteractable(false);
    GameUi::Caption(*button).SetText(Texts::Get("Reward_ClaimingReadable", "RÉCUPÉRATION…"));
    ShowHeading();
    const auto claimed = co_await The<RewardService>().ClaimShown(rewards);
    claiming = false;
    // A stale outcome ends like a success: the window closes rather than offering another try.
    if (claimed || claimed.outcome.end == Outcome::Stale) {
        PlaySound("coins");
        Close();
        if (!The<RewardService>().OtherPending().empty()) Windows::Offer("rewards");  // new rewards arrived meanwhile
        co_return;
    }
    PlaySound("ui_error");
    // `rewards` is unchanged after a failure, so pressing again claims the same ones.
    button->SetInteractable(true);
    GameUi::Caption(*button).SetText(Texts::Get("Reward_Claim", "RÉCUPÉRER"));
    heading->SetColor(GameUi::WarningInk);
    heading->SetText(Texts::Get("Reward_Failed", "Impossible de récupérer. Vérifie ta connexion."));
}

}  // namespace Vorlane
