#pragma once
#include <string>

#include "protocol/Tournaments.h"
#include "ui/Window.h"

namespace Vorlane {

/// One of the player's cups: its stages, the group table and the next match. `Subject` is the cup's id.
class CupWindow : public Window {
private:
    Frame GetFrame() const override { return {.form = Form::Screen}; }
    void Build(Rect& page) override;
    void OnStarted() override;
    void OnFrame() override { RebuildOnResize(); }

    void ShowAll();
    void ShowTitle(const Tournament& cup);
    void AddStages(const Tournament& cup, Rect& page);
    void AddStage(const Tournament& cup, Rect& path, size_t index);
    void AddGroup(const Tournament& cup, Rect& panel);
    void AddTeam(const TournamentStanding& team, Rect& row);
    void AddNext(const Tournament& cup, Rect& panel);
    void AddOpponent(const Tournament& cup, Rect& panel, bool wide);
    void AddEnd(const Tournament& cup, Rect& page, Place place);
    void AddEndButtons(const Tournament& cup, Rect& buttons);
    void AddBracketButton(Component& parent, Place place);

    Task<> Play();
    Task<> Restart();

    Ref<Label> title;
    Ref<Rect> content;       // everything but the frame
    Ref<Button> mainButton;  // plays the next match or starts the cup again
    std::string shownState;  // the data that the page was built from
};

}  // namespace Vorlane
