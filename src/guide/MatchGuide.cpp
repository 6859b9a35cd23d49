#include "guide/MatchGuide.h"

#include "engine/World.h"
#include "guide/TutorialOverlay.h"
#include "match_hud/MatchHudView.h"
#include "match_hud/StepAside.h"
#include "match_scene/LocalTouchShotSource.h"
#include "match_scene/MatchRunner.h"
#include "ui/Window.h"

namespace Vorlane {

using namespace Match::Runtime;
using Match::MatchAction;
using Match::ShotCommand;

void MatchGuide::OnStarted() {
    runner = Get<MatchRunner>();
    runner->Simulation().ShotAccepted.Add(this, [this](const ShotCommand& shot) {
        if (Teaches(TutorialLesson::Shoot) && runner->IsPlayedHere(shot.playerSlot)) Advance();
    });
    runner->Powers().UsefulAction.Add(this, [this](int kind, int slot, int) {
        if (Teaches(TutorialLesson::Pass) && kind == MatchAction::Pass && runner->IsPlayedHere(slot)) Advance();
    });
    runner->Simulation().MatchEnded.Add(this, [this](auto&) { EndChapter(); });
}

/// Nobody reads while the pieces move or the menu is open.
TutorialChapter MatchGuide::Context() const {
    return runner->PresentationReady() && runner->MyTurnToAim() && !Windows::Top() ? TutorialChapter::Match
                                                                                   : TutorialChapter::None;
}

void MatchGuide::OnFrame() {
    TutorialGuide::OnFrame();
    const auto* touch = runner->localSource.Get();
    if (Teaches(TutorialLesson::Select) && touch && touch->Selected()) Advance();
}

std::vector<Rect*> MatchGuide::Focus(TutorialLesson lesson) const {
    if (lesson == TutorialLesson::Essence) {
        const auto* view = Scenes::FindFirst<MatchHudView>();
        const size_t slot = size_t(runner->State().activeSlot);
        if (!view || !view->essencePlaces[slot] || !view->crests[slot]) return {};
        Rect* disc = view->crests[slot]->GetRect().ParentRect()->ParentRect();
        return {view->essencePlaces[slot]->ParentRect(), disc};
    }
    const SceneObject* pass = lesson == TutorialLesson::Rules ? Scenes::Find("Passer mon tour") : nullptr;
    return pass ? std::vector{pass->Get<Rect>()} : std::vector<Rect*>();
}

void MatchGuide::Presented(TutorialLesson lesson) {
    if (!TutorialLessons::Interactive(lesson)) {
        pause = TimeScale::Hold(this, 0);
        return;
    }
    const int slot = runner->State().activeSlot;
    Overlay()->KeepClear([slot](const Rect& strip) { return !HidesAPiece(strip, slot); });
    if (hand) hand->Object().Destroy();
    hand = GestureHand::Show(lesson != TutorialLesson::Select);
}

void MatchGuide::Hidden() {
    pause.Release();
    if (hand) hand->Object().Destroy();
}

}  // namespace Vorlane
