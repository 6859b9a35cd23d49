#include "guide/MatchGuide.h"

#include "backend/GameSave.h"
#include "engine/World.h"
#include "guide/TutorialOverlay.h"
#include "match_hud/PitchObstacles.h"
#include "match_scene/LocalTouchShotSource.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PitchCameraFramer.h"
#include "player/GuideProgress.h"
#include "ui/Landmarks.h"
#include "ui/Window.h"

namespace Vorlane {

using namespace Match::Runtime;
using Match::MatchAction;
using Match::ShotCommand;

void MatchGuide::OnStarted() {
    runner = Get<MatchRunner>();
    SubscribeToMatch();
    auto& progress = The<GuideProgress>();
    // These two lessons ask the player to start a match, which has just happened.
    for (const auto lesson : {TutorialLesson::Modes, TutorialLesson::Practice}) {
        if (progress.HasSeen(lesson)) continue;
        progress.MarkSeen(lesson);
        progress.EndChapter();
    }
}

void MatchGuide::SubscribeToMatch() {
    runner->Simulation().ShotAccepted.Add(this, [this](const ShotCommand& shot) {
        if (IsCurrent(TutorialLesson::Shoot) && runner->IsPlayedHere(shot.playerSlot)) Advance();
    });
    runner->Powers().UsefulAction.Add(this, [this](int kind, int slot, int) {
        if (IsCurrent(TutorialLesson::Pass) && kind == MatchAction::Pass && runner->IsPlayedHere(slot)) Advance();
    });
    runner->Simulation().MatchEnded.Add(this, [this](auto&) { EndChapter(); });
}

/// No lesson while pieces move or a window is open.
TutorialChapter MatchGuide::Context() const {
    return runner->PresentationReady() && runner->MyTurnToAim() && !Windows::Top() ? TutorialChapter::Match
                                                                                   : TutorialChapter::None;
}

void MatchGuide::OnFrame() {
    if (std::exchange(side, runner->State().activeSlot) != runner->State().activeSlot)
        Hide();  // the lesson was for the other side
    TutorialGuide::OnFrame();
    const auto* touch = runner->localSource.Get();
    if (IsCurrent(TutorialLesson::Select) && touch && touch->Selected()) Advance();
}

/// Android may end the game in the background, and gestures aren't on disk yet.
void MatchGuide::OnFocus(bool focused) {
    if (!focused && The<GuideProgress>().Wanted()) The<GameSave>().Write();
}

std::vector<Rect*> MatchGuide::Focus(TutorialLesson lesson) const {
    if (lesson == TutorialLesson::Essence)
        return Landmarks::Find("essences " + std::to_string(runner->State().activeSlot));
    return lesson == TutorialLesson::Rules ? Landmarks::Find("pass turn") : std::vector<Rect*>();
}

void MatchGuide::OnLessonShown(TutorialLesson lesson) {
    if (!TutorialLessons::Interactive(lesson)) {
        pause = TimeScale::Hold(this, 0);
        return;
    }
    // When the phone has just been unfolded, the camera would only adapt later in this frame.
    if (auto* framer = Scenes::FindFirst<PitchCameraFramer>()) framer->FrameNow();
    const PitchObstacles obstacles(Overlay()->Body(), side);
    const bool high = Overlay()->MoveOffPieces([&](const Rect& part) { return obstacles.CoveredBy(part); });
    if (hand) hand->Object().Destroy();
    using enum GestureHand::Gesture;
    const auto gesture = lesson == TutorialLesson::Select ? Touch : lesson == TutorialLesson::Pass ? Pass : Shot;
    hand = GestureHand::Show(*runner, gesture, high);
}

void MatchGuide::OnLessonHidden() {
    pause.Release();
    if (hand) hand->Object().Destroy();
}

}  // namespace Vorlane
