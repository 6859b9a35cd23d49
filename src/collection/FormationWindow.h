#pragma once
#include <map>

#include "match/Formation.h"
#include "player/CollectionService.h"
#include "ui/Window.h"

namespace Vorlane {

class Plate;

/// The squad's formation: a list to choose from, and the players on their half of the pitch; tapping two of them swaps
/// them. Each change is saved at once.
class FormationWindow : public Window {
private:
    Frame GetFrame() const override { return {.form = Form::Page}; }
    void Build(Rect& page) override;
    void OnCreated() override;
    void OnFrame() override { RebuildOnResize(); }

    void AddFormations(Rect& page);
    void AddFormation(Component& place, const Match::Formation& formation);
    void AddPitch(Rect& page);
    void Load();
    void ShowAll();
    void Draw();
    void DrawSquad();
    void AddPlayer(int index);
    Routine Slide(std::map<std::string, Vec2> from);

    void Choose(const Match::Formation& formation);
    void Pick(int index);
    Task<> Save();

    struct Choice {
        Match::Formation formation;
        Ref<Plate> plate;
    };
    std::vector<Choice> choices;
    Ref<ScrollView> list;
    Ref<Rect> pitch;
    Ref<Label> hint;
    std::vector<std::string> squad;  // keeper, defenders, attackers, each line from top to bottom
    Match::Formation formation;
    std::map<std::string, Ref<Rect>> players;  // by card id
    Routine sliding;
    int picked = -1;
    int saving = 0;  // changes that the server hasn't answered yet
};

}  // namespace Vorlane
