/*
 * Shows a line of advice during the local player's turns until their first shot is accepted.
 * OnFrame chooses the step from the state of the match and the touch, Say changes text and place
 * when the step changes, and EndAfterShot stores the flag that makes Ensure return null from then
 * on.
 */
#include "match_hud/FirstMatchCoach.h"

#include "base/Texts.h"
#include "engine/Preferences.h"
#include "engine/Time.h"
#include "match_hud/FindOrCreateDisplay.h"
#include "match_hud/NoticeColumn.h"
#include "match_hud/PitchObstacles.h"
#include "match_scene/LocalTouchShotSource.h"
#include "ui/GameUi.h"
#include "ui/SafeAreaFitter.h"

namespace Vorlane::Match::Runtime {

static const Place AtFoot = At(Anchor::Bottom, {1080, 116}, {-120, 4});  // between the emote and pass buttons

FirstMatchCoach* FirstMatchCoach::Ensure(MatchRunner& runner) {
    if ((Suppressed && Suppressed()) || Preferences::Int(DoneKey, 0) == 1) return nullptr;
    return &FindOrCreateDisplay<FirstMatchCoach>(runner, "Guide du premier match");
}

void FirstMatchCoach::OnStarted() {
    Rect& zone = Ui::Group(MatchUi::Hud(), "Zone sure du guide");
    zone.AddSibling<SafeAreaFitter>();
    panel = zone.AddSibling<CanvasGroup>();
    panel->SetAlpha(0);
    // The advice lies over the match, so touches have to pass through it to the pieces it talks
    // about.
    panel->SetBlocksTouches(false);
    panel->SetInteractable(false);
    Plate& plate = GameUi::Panel(zone, "Conseil", AtFoot, {.radius = 36, .depth = 8, .gloss = 0, .golden = true});
    line = GameUi::Text(plate, "Texte", {.size = 32, .smallest = 30, .place = Fill(34, 14, 34, 8), .wrap = true});
    runner->Simulation().ShotAccepted.Add(this, &FirstMatchCoach::EndAfterShot);
}

void FirstMatchCoach::OnFrame() {
    constexpr float FadesASecond = 4;
    const auto* touch = runner->localSource.Get();
    // Without a local touch source nothing counts as held, and the line stays on how to shoot.
    if (runner->MyTurnToAim() && !(Interrupted && Interrupted()))
        Say(touch && touch->Selected() ? Step::Aim : Step::Shoot);
    else
        step = Step::Waiting;
    // While Powers() names a chooser, the panel fades out but the step is kept, so the same line
    // comes back without being placed again.
    const bool shown = step != Step::Waiting && runner->Powers().Chooser() < 0;
    panel->SetAlpha(MoveTowards(panel->Alpha(), shown ? 1 : 0, FadesASecond * Time::RealDelta()));
}

void FirstMatchCoach::Say(Step next) {
    // Runs on past this line only when the step changes. Waiting passes through no call here, so
    // the next turn places and writes the line afresh.
    if (std::exchange(step, next) == next) return;
    PlacePanel();
    line->SetText(next == Step::Shoot
                      ? Texts::Get("Coach_Shoot",
                                   "Touche un de tes pions, glisse ton doigt vers l'arrière, puis relâche : il part "
                                   "dans l'autre sens.")
                      : Texts::Get("Coach_Aim",
                                   "Plus tu tires loin, plus il part fort. Pour renoncer, ramène ton doigt dans le "
                                   "cercle du pion."));
}

/// The line has no time limit, so put it where it covers as little as possible.
void FirstMatchCoach::PlacePanel() {
    Rect& plate = *line->GetRect().ParentRect();
    // Back to the foot first, so that the search doesn't start from where the previous line ended
    // up.
    plate.Set(AtFoot);
    const PitchObstacles obstacles(plate.Object(), runner->State().activeSlot);
    // Leaves room for the notices above and the plate's own 116: a parent 1080 high with notices
    // 200 deep gives 764.
    const float highest = plate.ParentRect()->Size().y - NoticeColumn::Here().Depth() - AtFoot.size.y;
    MoveToClearPlace(plate, highest, [&] { return obstacles.CoveredBy(plate); });
}

void FirstMatchCoach::EndAfterShot(const ShotCommand& shot) {
    if (!runner->IsPlayedHere(shot.playerSlot)) return;
    Preferences::Set(DoneKey, 1);  // no Flush: waiting for the disk would stop the picture in the first shot
    // The panel hangs under the HUD and not under this object, so both have to go.
    panel->Object().Destroy();
    Object().Destroy();
}

}  // namespace Vorlane::Match::Runtime
