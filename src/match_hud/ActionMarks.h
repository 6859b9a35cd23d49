#pragma once
// Small feedback during a match: a ring that grows with the pull, a flash under the shooter, a glow around a passed
// ball, each side's pass counter, the scorer's card, countered powers, and vibration on hard contacts. It only listens
// to the match. All timing is real time.

#include <array>

#include "engine/Routine.h"
#include "engine/ui/Ui.h"
#include "match/MatchSimulation.h"
#include "match_scene/looks/PowerMark.h"

namespace Vorlane::Match::Runtime {

class CounterDebris;
class MatchRunner;
class PionView;
class ScorerPanel;
struct MatchImpact;
struct PowerCounter;

class ActionMarks : public Component {
private:
    struct PassChain {
        Ref<Image> box;
        Ref<Label> text;
        int passes = -1;  // the number shown
        bool bonus = false;
    };

    void OnStarted() override;
    void OnLateFrame() override;

    void BuildPassChains();
    void BuildHalo();

    void ShowPull(PionView* pion, float power);
    Routine FlareUnderShooter(ShotCommand shot);
    void PlayActionSound(int kind);
    void ShowCounter(const PowerCounter& counter);
    void ShowScorer(int scoringSlot);
    void TidyUp(MatchPhase phase);
    void HideScorer();
    void VibrateOnImpact(const MatchImpact& impact);
    void Vibrate(float strength);

    void AnimatePassChains();
    void AnimateRings();
    void AnimateHalo();

    Ref<MatchRunner> runner;
    PowerMark charge, strike;  // rings under the pulled piece and under the shooter
    Ref<PionView> preparing;
    float preparation = 0;  // the pull's power, 0 to 1
    float strikeAge = -1;   // real seconds, -1 for none
    std::array<PassChain, 2> chains;
    Ref<LineRenderer> halo;
    Ref<ScorerPanel> scorer;
    Ref<CounterDebris> debris;
    Ref<Image> counterNotice;
    Ref<Label> counterText;
    double counterUntil = 0, lastVibration = -10;  // real time
};

}  // namespace Vorlane::Match::Runtime
