/*
 * Builds the drill interface once, on a canvas of its own, and then switches its parts on and off.
 * The objective bar stays up throughout, while ShowPanel brings up the veil and the panel and
 * HidePanel takes them away. ShowReady and ShowResult both go through ShowPanel, and the delay
 * they pass decides which buttons appear and whether OpenPanel waits. A click only raises an
 * event; what follows from it is up to the listeners.
 */
#include "match_hud/TrainingOverlay.h"

#include "base/Texts.h"
#include "engine/World.h"
#include "match_hud/ScorerPanel.h"
#include "match_hud/TrainingSession.h"
#include "match_hud/TrainingUi.h"
#include "match_hud/TurnTimerBars.h"
#include "ui/GameUi.h"
#include "ui/PopIn.h"
#include "ui/SafeAreaFitter.h"

namespace Vorlane::Match::Runtime {

static constexpr float Darkness = 0.5f;  // of the veil behind the panel

TrainingOverlay& TrainingOverlay::Build() {
    Canvas& canvas = Ui::Root("Interface entraînement", Order);
    auto& overlay = canvas.AddSibling<TrainingOverlay>();
    Image& veil = Ui::Box(canvas, "Écran modal", {.color = {0, 0, 0, Darkness}, .catchesTouches = true});
    overlay.scrim = veil;
    Rect& safeZone = Ui::Group(canvas, "Zone sûre");
    safeZone.AddSibling<SafeAreaFitter>();
    overlay.BuildObjective(safeZone);
    overlay.BuildPanel(safeZone);
    // A child of the safe zone and not of the panel, so HidePanel leaves it on screen and the
    // player can quit in the middle of an attempt.
    GameUi::CloseButton(safeZone, At(Anchor::TopRight, {112, 112}, {-28, -20})).Clicked.Add(&overlay, [&overlay] {
        overlay.Leave();
    });
    return overlay;
}

/// A turn timer, as drills hide the scoreboard's: the opponent attacks when the turn runs out.
static TurnTimerBars::Bar AddTurnRing(Component& bar, const char* name) {
    Image& ground =
        Ui::Box(bar, name, {.place = At(Anchor::Left, {66, 66}, {26, 4}), .color = GameUi::Line, .sprite = Ui::Disc()});
    TurnTimerBars::Bar turn;
    turn.root = ground.GetRect();
    turn.fill = Ui::Box(ground, "Remplissage", {.place = Fill(5), .sprite = Ui::Disc(), .mode = ImageMode::FillRadial});
    return turn;
}

void TrainingOverlay::BuildObjective(Component& safeZone) {
    Plate& bar = GameUi::Panel(safeZone, "Objectif du défi", At(Anchor::Top, {900, 92}, {0, -14}),
                               {.radius = 46, .depth = 8, .golden = true});
    // The margins keep the text clear of its neighbours: the turn ring ends at 26 + 66 = 92, left
    // of 110, and the clock takes 160 plus 30 from the right edge, which makes 190.
    objective = GameUi::Title(bar, "Objectif", {.size = 46, .smallest = 32, .place = Fill(110, 14, 190, 6)});
    seconds = GameUi::Title(bar, "Temps",
                            {.size = 46,
                             .place = {{1, 0}, {1, 1}, {1, 0.5f}, {-30, 3}, {160, -16}},
                             .color = MatchUi::Gold,
                             .align = Align::Right});
    // Both rings lie on the same spot, as at most one side is aiming at a time. The component sits
    // on the overlay's object and not on a ring, because it deactivates the rings and would switch
    // itself off with them.
    auto& turn = AddSibling<TurnTimerBars>();
    turn.homeBar = AddTurnRing(bar, "Temps du joueur");
    turn.awayBar = AddTurnRing(bar, "Temps adverse");
}

void TrainingOverlay::BuildPanel(Component& safeZone) {
    Plate& plate = GameUi::Panel(safeZone, "Présentation du défi", At(Anchor::Centre, {1320, 640}, {0, -24}),
                                 {.radius = 48, .depth = 14});
    plate.SetCatchesTouches(true);
    plate.AddSibling<CanvasGroup>();
    plate.AddSibling<PanelPop>();
    panel = plate.Object();
    GameUi::Fabric(plate);
    title = GameUi::Ribbon(plate, "", 1000);
    description =
        GameUi::Text(plate, "Consigne", {.size = 52, .smallest = 38, .place = Fill(90, 280, 90, 80), .wrap = true});
    result = GameUi::Text(
        plate, "Résultat",
        {.size = 44, .place = {{0, 0}, {1, 0}, {0.5f, 0}, {0, 200}, {-140, 70}}, .color = MatchUi::Selection});
    // The lambda may keep `asked` after this call: it refers to an event that is a member of the
    // overlay, not to a local.
    const auto add = [&](const char* name, std::string text, Tone tone, float width, float x, Event<>& asked) {
        Button& button = GameUi::Button(
            plate, name,
            {.text = std::move(text), .size = 58, .tone = tone, .place = At(Anchor::Bottom, {width, 136}, {x, 44})});
        button.Clicked.Add(this, [&asked] { asked(); });
        return Ref<Button>(button);
    };
    // Start stands alone in the middle. The other two are shown together: 560 wide at -300 and
    // 300, they span -580 to -20 and 20 to 580.
    start = add("Commencer défi", Texts::Get("Training_Start", "COMMENCER"), Tone::Gold, 640, 0, Start);
    retry = add("Réessayer défi", Texts::Get("Training_Retry", "RÉESSAYER"), Tone::Teal, 560, -300, Retry);
    next = add("Défi suivant", Texts::Get("Training_Next", "DÉFI SUIVANT"), Tone::Gold, 560, 300, Next);
}

void TrainingOverlay::ShowReady(TrainingDrill drill) {
    objective->SetText(TrainingUi::Title(drill));
    ShowPanel(TrainingUi::Title(drill), drill,
              Texts::Get("Training_Ready", "{0} SECONDES · ESSAIS ILLIMITÉS", {int(TrainingSession::SecondsAnAttempt)}),
              0);
}

void TrainingOverlay::ShowResult(TrainingDrill drill, bool success, int secondsLeft) {
    // Gold goes to the likelier next step: moving on after a success, trying again after a
    // failure.
    retry->Get<Plate>()->SetLook(GameUi::Look(success ? Tone::Teal : Tone::Gold));
    next->Get<Plate>()->SetLook(GameUi::Look(success ? Tone::Gold : Tone::Teal));
    if (success)
        ShowPanel(Texts::Get("Training_Success", "DÉFI RÉUSSI !"), drill,
                  Texts::Get("Training_Completed", "OBJECTIF VALIDÉ · {0} S RESTANTES", {secondsLeft}), 1.5f);
    else
        ShowPanel(Texts::Get("Training_Again", "ENCORE UN ESSAI ?"), drill,
                  Texts::Get("Training_NoCost", "Réessaie immédiatement, sans aucun coût."), 0.6f);
}

/// A `delay` means that an attempt is over: the panel then offers to retry or go on.
void TrainingOverlay::ShowPanel(const std::string& heading, TrainingDrill drill, const std::string& note, float delay) {
    const bool finished = delay > 0;
    title->SetText(heading);
    description->SetText(TrainingUi::Hint(drill));
    result->SetText(note);
    start->Object().SetActive(!finished);
    retry->Object().SetActive(finished);
    next->Object().SetActive(finished);
    // The veil goes up before the panel, since it has to catch touches during the delay as well.
    scrim->Object().SetActive(true);
    panel->SetActive(false);
    opening = OpenPanel(delay);
}

/// Opens the panel after a delay, so that the player sees the shot's outcome first.
Routine TrainingOverlay::OpenPanel(float delay) {
    // The dimming is the last part of the delay: 1.5 s means 1 s of clear view, then 0.5 s of
    // darkening. A delay above 0 must therefore not be shorter than this.
    constexpr float Dimming = 0.5f;
    if (delay > 0) {
        scrim->SetAlpha(0);
        // Real time, because TrainingSession holds the game's time at 0 when an attempt ends.
        co_await RealSeconds(delay - Dimming);
        co_await Animate(Dimming, [this](float k) { scrim->SetAlpha(Darkness * k); });
    }
    if (auto* scorer = Scenes::FindFirst<ScorerPanel>()) scorer->Leave();  // it would stick out from behind the panel
    panel->SetActive(true);
}

void TrainingOverlay::HidePanel() {
    // Stopped first, or a routine still waiting would open the panel again later.
    opening.Stop();
    scrim->Object().SetActive(false);
    panel->SetActive(false);
}

void TrainingOverlay::ShowTime(int secondsLeft) {
    seconds->SetText(std::to_string(secondsLeft) + " s");
}

}  // namespace Vorlane::Match::Runtime
