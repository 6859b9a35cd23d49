/*
 * Draws one card and stages its reveal. Build starts the request to the wallet and the animation
 * side by side: the card rises, waits for the reply, climbs through the rarity colours, turns over
 * and makes room for the buttons. The request leaves its result in `drawn` or `error`, which the
 * waiting animation polls each frame. A tap or the back action sets `hurried`, which cuts the
 * suspense short but can't replace the reply. Once `revealed` is set, a rebuild goes straight to
 * the face and the buttons.
 */
#include "shop/RevealWindow.h"

#include <algorithm>
#include <cmath>

#include "base/Easing.h"
#include "base/Texts.h"
#include "engine/Time.h"
#include "engine/ui/QuickTaps.h"
#include "shop/DrawWindow.h"
#include "shop/DrawnCardLook.h"
#include "shop/Money.h"
#include "ui/CollectibleCardView.h"
#include "ui/GameUi.h"
#include "ui/MotionAndSound.h"
#include "ui/Sparks.h"
#include "ui/Toast.h"
#include "ui/TreasureLight.h"

namespace Vorlane {
namespace {

constexpr Vec2 CardSize{520, 780};
constexpr float RestScale = 0.86f, RestHeight = 128;  // after the reveal, with the buttons below
constexpr float LeastSuspense = 0.9f;                 // minimum seconds before the reveal

// This table and the next are indexed by rarity, from common 0 to legendary 3, so a further rarity
// needs an entry in both.
constexpr int SparkCounts[] = {24, 44, 80, 140};
constexpr float RestingRays[] = {0, 0.25f, 0.8f, 0.8f};
constexpr Color WhiteHot{1, 0.98f, 0.9f};
constexpr float NameFlight = 0.18f;  // timed to land on the fanfare's second drum beat

}  // namespace

void RevealWindow::Build(Rect& page) {
    // The running animation works on parts of the old page, so it has to stop before they are
    // replaced.
    playing.Stop();
    TreasureLight::AddDarkBackground(page, 0.14f);
    // An invisible button over the page. A tap doesn't skip anything itself; the animations check
    // the flag between frames and between steps.
    auto& hurry = Ui::Box(page, "Presser", {.color = Color::Clear, .catchesTouches = true}).AddSibling<Button>();
    hurry.Clicked.Add(this, [this] { hurried = true; });
    light = TreasureLight::Add(page, 1700);
    // Enlarges the card on tall pages: a height of 1080 or less gives 1, 1200 gives about 1.11,
    // and 1350 or more gives 1.25.
    const float larger = std::clamp(page.Size().y / 1080, 1.0f, 1.25f);
    stage = Ui::Group(light->Middle(), "Scene", At(Anchor::Centre, CardSize * larger));
    aura = Ui::Box(*stage, "Aura",
                   {.place = Fill(-230, -260, -230, -260), .color = Color::Clear, .sprite = Ui::SoftGlow()});
    card = Ui::Group(*stage, "Carte");
    below = Ui::Group(page, "Issue");
    if (revealed) {  // rebuilt after a change of size or language
        ShowFace();
        playing = Settle();
        return;
    }
    CollectibleCardView::CreateBack(*card);
    waiting = GameUi::Title(page, "Attente",
                            {.text = Texts::Get("Draw_Waiting", "TIRAGE EN COURS…"),
                             .size = 54,
                             .place = At(Anchor::Bottom, {1100, 80}, {0, 24}),
                             .color = GameUi::Muted});
    waiting->Object().SetActive(false);
    // The request outlives a rebuild. Without this check, a change of size during the wait would
    // draw and pay for a second card.
    if (!request.Valid()) request = RequestCard();
    playing = Play();
}

// Sets exactly one of `drawn` and `error`. It touches nothing on the page, so it can finish at any
// point of the animation.
Task<> RevealWindow::RequestCard() {
    const Pay pay = Wallet::PayOf(Subject());
    const auto reply = co_await The<Wallet>().Draw(pay, 1);
    if (reply)
        drawn = reply->front();
    else
        error = reply.outcome;
}

// Needs `drawn`, so this and Ink() may be used only after a successful reply.
CollectionRarity RevealWindow::Rarity() const {
    return DrawnCardLook::RarityOf(*drawn);
}
Color RevealWindow::Ink() const {
    return CollectibleCardView::Tone(int(Rarity()));
}

// --- animation ---

Routine RevealWindow::Play() {
    co_await Rise();
    waiting->Object().SetActive(true);  // not earlier: the card would move across it
    co_await Wait();
    waiting->Object().SetActive(false);
    // Wait returns with an error or with a card, so everything after this block can rely on
    // `drawn`.
    if (error) {
        co_await Fall();
        Toast::Show(Wallet::Explain(*error));
        Close();
        co_return;
    }
    // Held in this routine until the end, so the picture is still loaded when Turn shows the face.
    const auto picture = DrawnCardLook::LoadPicture(*drawn);
    co_await Tease();
    if (Rarity() == CollectionRarity::Legendary && !hurried && !ReducedMotion()) co_await HoldBreath();
    co_await Turn();
    co_await Settle();
}

Routine RevealWindow::Rise() {
    PlaySound("card_rise");
    if (ReducedMotion()) co_return;
    co_await Animate(0.35f, [this](float k) {
        // The card starts 900 below its place, tilted by 14 degrees. Both shrink with the same
        // eased value, so it straightens as it arrives.
        const float eased = Overshoot(k, 1.7f);
        card->SetPosition({0, -900 * (1 - eased)});
        card->Object().SetLocalRotation(Euler(0, 0, 14 * (1 - eased)));
    });
}

Routine RevealWindow::Wait() {
    float nextTick = 0;
    // `waited` is a member because Climb carries on the shaking from it. An error ends the loop at
    // once; a card also has to wait for the minimum suspense, unless the player hurries or motion
    // is reduced.
    for (waited = 0; !error; waited += Time::RealDelta()) {
        if (drawn && (waited >= LeastSuspense || hurried || ReducedMotion())) break;
        Shine(Color::White, ReducedMotion() ? 0.12f : 0.14f + 0.05f * std::sin(3 * waited), 0);
        if (waited > 6) waiting->SetText(Texts::Get("Draw_WaitingServer", "LE SERVEUR PRÉPARE TA CARTE…"));
        if (!ReducedMotion()) {
            Shake(0.35f, waited);
            if (waited >= nextTick) Tick(0.8f), nextTick = waited + 0.65f;
        }
        co_await NextFrame();
    }
}

Routine RevealWindow::Fall() {
    PlaySound("ui_error");
    if (ReducedMotion()) co_return;
    // Squaring k makes the card speed up as it falls.
    co_await Animate(0.25f, [this](float k) { card->SetPosition({0, -1000 * k * k}); });
}

/// The light climbs from common up to the card's rarity, so that the player can't tell where it will stop.
Routine RevealWindow::Tease() {
    for (int rung = 0; rung <= int(Rarity()) && !hurried && !ReducedMotion(); ++rung) co_await Climb(rung);
}

Routine RevealWindow::Climb(int rung) {
    const int rarity = int(Rarity());
    // The last rung takes longer the rarer the card is. An epic card (2) takes 0.35 + 0.35 + 0.61
    // = 1.31 seconds in all, a legendary one 3 × 0.35 + 0.74 = 1.79.
    const float seconds = rung < rarity ? 0.35f : 0.35f + 0.13f * float(rarity);
    const Color before = rung == 0 ? Color::White : CollectibleCardView::Tone(rung - 1);
    const Color ink = CollectibleCardView::Tone(rung);
    if (rung > 0) PlaySound("coin", 0.8f + 0.2f * float(rung), 0.6f), light->Specks().Burst(8 * rung, ink, 2600);
    float nextTick = 0.2f;
    for (float t = 0; t < seconds && !hurried; t += Time::RealDelta()) {
        // `way` runs from 0 to 1 within this rung, `whole` over the entire climb. Halfway through
        // rung 1 of an epic card, `whole` is 1.5 / 3 = 0.5.
        const float way = t / seconds, whole = (float(rung) + way) / float(rarity + 1);
        // On each new colour the card jumps by 9 % and swings back quickly. The first rung has no
        // jump, as nothing has been gained yet.
        const float leap = rung > 0 ? 1 + 0.09f * std::exp(-9 * way) * std::cos(12 * way) : 1;
        card->Object().SetLocalScale({leap, leap, 1});
        Shake(0.35f + 0.4f * float(rung) + 0.35f * way, waited + t);
        // The colour changes within the first fifth of the rung. The rays stay at 0 during rung 0
        // and start to grow in rung 1.
        Shine(Lerp(before, ink, Clamp01(5 * way)), 0.16f + 0.6f * whole, 0.25f * std::max(0.0f, float(rung) - 1 + way));
        light->Swell(1 + 0.25f * whole);
        light->Specks().Drift(rung >= 2 ? way : 0, ink);
        // The pause between ticks shrinks from 0.3 towards 0.12 seconds as the climb nears its
        // end.
        if (t >= nextTick) Tick(0.8f + 0.5f * whole), nextTick = t + 0.3f - 0.18f * whole;
        co_await NextFrame();
    }
    // A tap can end the loop in mid-jump, so the size is reset here.
    card->Object().SetLocalScale(1);
}

/// A short silence before a legendary card turns.
Routine RevealWindow::HoldBreath() {
    SoundManager::Here().HushMusic(1.5f);
    light->Specks().Drift(0, Ink());
    card->SetPosition({0, 0});
    card->Object().SetLocalRotation(NoTurn);
    // Starts from the values where the legendary climb ended, so the light doesn't jump: glow 0.16
    // + 0.6 = 0.76, rays 0.25 × 3 = 0.75, swell 1.25.
    co_await Animate(0.4f, [this](float k) {
        Shine(Ink(), 0.76f * (1 - 0.7f * k), 0.75f * (1 - k));
        light->Swell(1.25f - 0.5f * k);
        const float drawnIn = 1 - 0.05f * k;
        card->Object().SetLocalScale({drawnIn, drawnIn, 1});
    });
}

// Turns the card without a real rotation: it narrows to nothing, the back is exchanged for the
// face, and it widens again. With reduced motion, the exchange happens at once.
Routine RevealWindow::Turn() {
    const int rarity = int(Rarity());
    const bool precious = rarity >= 2;
    // Removes the offset and tilt that the last Shake left behind.
    card->SetPosition({0, 0});
    card->Object().SetLocalRotation(NoTurn);
    PlaySound("card_turn");
    if (!ReducedMotion())
        co_await Animate(0.14f, [this, precious](float k) {
            card->Object().SetLocalScale({1 - k, 1 + 0.08f * k, 1});
            if (precious) ShineWhite(k);
            light->Swell(1.25f + 0.5f * k);
        });
    // Must come between the two animations, while the card has no width and the exchange can't be
    // seen.
    ShowFace();
    // Hidden until Stamp brings it in. A face without a part of this name skips the stamp.
    const Ref<SceneObject> name = ReducedMotion() ? nullptr : card->Object().FindDeep("Nom");
    if (name) name->SetLocalScale(0);
    if (rarity == 2) PlaySound("card_epic");
    if (rarity == 3) PlaySound("card_legendary");
    light->Specks().Burst(SparkCounts[rarity], Ink(), precious ? 4200 : 2600);
    light->Specks().Drift(precious ? 0.5f : 0, Ink());
    // Not awaited, so the flash fades while the card unfolds.
    if (UiExperiencePreferences::ScreenFlashes()) Flash();
    if (!ReducedMotion())
        co_await Animate(0.3f, [this, precious](float k) {
            if (precious) ShineWhite(1 - k);
            const float bounce = 1 + 0.14f * std::sin(Pi * k);
            // The width is complete after 1 / 1.8, about 56 % of the time. The bounce peaks at 14
            // % halfway and is gone at the end.
            card->Object().SetLocalScale({std::min(1.0f, 1.8f * k) * bounce, bounce, 1});
        });
    card->Object().SetLocalScale(1);
    if (name) co_await Stamp(*name);
    if (precious && !hurried && !ReducedMotion()) co_await RealSeconds(0.45f);
}

/// The name lands on the card last.
Routine RevealWindow::Stamp(Ref<SceneObject> name) {
    const int place = name->SiblingIndex();
    name->MoveLast();  // drawn on top while it flies
    co_await Animate(NameFlight, [name](float k) {
        // Falls from 2.6 times its size to 1, faster towards the end, like something landing.
        const float scale = 2.6f - 1.6f * k * k;
        name->SetLocalScale({scale, scale, 1});
    });
    name->SetSiblingIndex(place);  // below the rarity, whose accents reach into it
    PlaySound("hit_cap", 0.8f, 0.5f);
    light->Specks().Burst(10, Ink(), 1800);
    co_await Animate(0.12f, [this](float k) {
        // The card gives way by 4 % under the impact and springs back.
        const float jolt = 1 - 0.04f * std::sin(Pi * k);
        card->Object().SetLocalScale({jolt, jolt, 1});
    });
}

/// Flashes the light white. With flashes turned off, it keeps the card's own colour and final brightness.
void RevealWindow::ShineWhite(float heat) {
    if (!UiExperiencePreferences::ScreenFlashes()) heat = 0;
    Shine(Lerp(Ink(), WhiteHot, heat), 0.75f + 0.25f * heat, 0.8f);
}

Routine RevealWindow::Flash() {
    Ref<Image> flash = Ui::Box(*this, "Eclair", {.color = Color(1, 1, 1, 0)});
    co_await Animate(0.4f, [flash](float k) { flash->SetAlpha(0.18f * (1 - k)); });
    flash->Object().Destroy();
}

void RevealWindow::ShowFace() {
    // Removes the back, which would otherwise stay under the face.
    GameUi::Clear(*card);
    DrawnCardLook::AddFace(*card, *drawn).AddSibling<CardHoloTilt>();
}

/// Moves the card up to make room for the buttons.
Routine RevealWindow::Settle() {
    // The first call reports the card to the draw window; a later one, after a rebuild, must not
    // repeat that and moves everything into place without an animation.
    const bool again = std::exchange(revealed, true);
    // Restarts the clock of OnFrame, so that the floating begins at height 0 and the card doesn't
    // jump.
    shownAt = Time::RealNow();
    if (!again)
        if (auto* window = dynamic_cast<DrawWindow*>(Windows::Find("draw"))) window->ShowLast(*drawn);
    AddOutcome();
    auto& group = below->AddSibling<CanvasGroup>();
    const float rays = RestingRays[int(Rarity())];
    co_await Animate(ReducedMotion() || again ? 0 : 0.3f, [this, &group, rays](float k) {
        const float eased = EaseOut(k), scale = 1 + (RestScale - 1) * eased;
        stage->Object().SetLocalScale({scale, scale, 1});
        stage->SetPosition({0, RestHeight * eased});
        Shine(Ink(), 0.75f - 0.25f * k, rays * (1 - 0.4f * k));
        // The buttons stay invisible for the first half and fade in during the second.
        group.SetAlpha(Clamp01(2 * k - 1));  // not while the card still lies there
    });
}

void RevealWindow::OnFrame() {
    // A new size is ignored until the card is revealed, since a rebuild would start the animation
    // over. The rebuild may replace `card`, so it is checked afterwards.
    if (revealed) RebuildOnResize();
    if (!revealed || ReducedMotion() || !card) return;
    const float t = float(Time::RealNow() - shownAt);
    // Moves the card inside the stage, whereas Settle moves the stage itself, so the two don't
    // overwrite each other.
    card->SetPosition({0, 8 * std::sin(1.8f * t)});
    light->Swell(1.25f + 0.05f * std::sin(2.4f * t));
}

void RevealWindow::Shine(Color tone, float glow, float rays) {
    light->Shine(tone, glow, rays);
    // The aura follows the light a little more strongly: a glow of 0.5 gives an opacity of 0.65,
    // and from about 0.77 it is capped at 1.
    aura->SetColor(tone.WithAlpha(std::min(1.0f, 1.3f * glow)));
}

void RevealWindow::Shake(float strength, float time) {
    // Rotation and the two directions use different frequencies, so the shaking doesn't look like
    // a regular swing. Overwrites the card's position and rotation, so whoever shakes it has to
    // reset them.
    card->Object().SetLocalRotation(Euler(0, 0, 2.2f * strength * std::sin(38 * time)));
    card->SetPosition({5 * strength * std::sin(53 * time), 3 * strength * std::cos(47 * time)});
}

void RevealWindow::Tick(float pitch) const {
    PlaySound("coin", pitch, 0.25f);
}

// --- after the reveal ---

void RevealWindow::AddOutcome() {
    const std::string text = DrawnCardLook::ResultText(*drawn, false);
    const Place line = At(Anchor::Bottom, {1700, 90}, {0, 196});
    if (!DrawnCardLook::WasConverted(*drawn)) {
        GameUi::Title(*below, "Effet", {.text = text, .size = 72, .place = line, .color = GameUi::Gold});
    } else {
        GameUi::Text(*below, "Effet",
                     {.text = Texts::Get("Draw_ConvertedExact", "DOUBLON CONVERTI : {0}", {text}),
                      .size = 50,
                      .place = line,
                      .color = GameUi::Gold,
                      .tags = true});
        PlaySound("level_up", 1, 0.7f);
    }

    const Pay pay = Wallet::PayOf(Subject());
    // A draw paid with an ad isn't offered again here. Without a second button, "continue" moves
    // to the centre and turns gold.
    const bool more = pay != Pay::Ads && The<Wallet>().CanDraw(pay, 1);
    auto& enough = GameUi::Button(*below, "Continuer",
                                  {.text = Texts::Get("Draw_Continue", "CONTINUER"),
                                   .tone = more ? Tone::Teal : Tone::Gold,
                                   .place = At(Anchor::Bottom, {600, 144}, {more ? -330.0f : 0.0f, 30})});
    enough.Clicked.Add(this, &Window::Close);
    if (!more) return;
    const std::string price = GameUi::GroupDigits(The<Wallet>().PriceOf(pay));
    auto& again = GameUi::Button(*below, "Retirer",
                                 {.text = Texts::Get("Draw_Again", "ENCORE UNE · {0}", {price}),
                                  .tone = Tone::Gold,
                                  .place = At(Anchor::Bottom, {600, 144}, {330, 30}),
                                  .icon = Amount::Icon(CurrencyOf(pay))});
    again.AddSibling<DeliberateTaps>();
    again.Clicked.Add(this, &RevealWindow::DrawAgain);
}

/// Does nothing if another button has already closed the window.
void RevealWindow::DrawAgain() {
    if (Closing()) return;
    Close();
    // The new window has the same payment as its subject and no card yet, so it makes its own
    // request.
    Windows::Open(Name(), Subject());
}

bool RevealWindow::Back() {
    hurried = true;
    // While the animation runs, the back action just hurries it and the window stays open.
    return playing.Running();
}

}  // namespace Vorlane
