#pragma once
#include <vector>

#include "protocol/Tournaments.h"
#include "ui/Window.h"

namespace Vorlane {

/// A cup's knockout bracket, from the quarter finals to the champion. `Subject` is the cup's id.
class CupBracketWindow : public Window {
private:
    Frame GetFrame() const override { return {.form = Form::Screen}; }
    void Build(Rect& page) override;
    void OnFrame() override { RebuildOnResize(); }

    void AddColumn(const Tournament& cup, Rect& bracket, int column);
    void AddMatch(const Tournament& cup, Rect& place, const BracketRound* round, int match);
    static void AddTeam(Rect& place, const TournamentTeam* team, const BracketRound* round);
    static void AddChampion(Rect& place, const BracketRound* round);
    void AddConnector(Rect& bracket, int column, int match, bool golden);
};

}  // namespace Vorlane
