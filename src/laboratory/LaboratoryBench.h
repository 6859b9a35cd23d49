#pragma once
#include "engine/ui/Ui.h"
#include "laboratory/Laboratory.h"
#include "match_hud/MatchActionHud.h"
#include "match_scene/MatchRunner.h"

namespace Vorlane {

/// The laboratory's interface around the pitch: the tested card, its controls and the match's state.
class LaboratoryBench : public Component {
public:
    std::shared_ptr<Trial> trial;

    const PlayerCard* Tested() const { return trial->tested[size_t(selectedSide)]; }
    /// Each of these restarts the match.
    void Test(const PlayerCard& card);
    void SetLevel(int level);
    void Reset();

    // --- on the running match ---
    void UsePower();
    void PassTurn();
    void Refill();
    void PlaceTarget();
    const std::string& Notice() const { return notice->Text(); }

private:
    void OnStarted() override;
    void OnFrame() override;
    void OnLateFrame() override;

    void BuildBackground(Canvas& canvas);
    void BuildState(Component& canvas);
    void BuildCommands(Component& canvas);
    void AddChoice(Rect& page);
    void AddDescription(Rect& page);
    void AddActions(Rect& page);
    void ShowCard();
    void Say(const std::string& line) { notice->SetText(line); }
    bool Aiming();
    Match::Runtime::PionView* TestedPiece() const;  // the active side's

    Ref<Match::Runtime::MatchRunner> runner;
    int selectedSide = 0;  // whose card the controls change
    Ref<Canvas> canvas;
    Ref<Rect> frame, preview;
    Ref<Label> notice, turn, level, description, stones, sanctuaries;
    std::array<std::array<Ref<Image>, Match::Runtime::MatchActionHud::Units>, 2> essences;
};

}  // namespace Vorlane
