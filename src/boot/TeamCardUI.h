#pragma once
#include "cards/Teams.h"
#include "ui/GameUi.h"

namespace Vorlane {

/// A club to choose: its crest and its name on its kingdom's colours.
class TeamCardUI : public Component {
public:
    static TeamCardUI& Add(Component& parent, const EquipeData& team, Place place);

    int TeamId() const { return teamId; }
    Event<> Clicked;
    void SetSelected(bool on);
    Image& Crest() const { return *crest; }

private:
    void Build(const EquipeData& team);
    void OnFrame() override;

    int teamId = 0;
    Ref<Plate> frame;
    Ref<Image> crest;
    Ref<SceneObject> mark;  // what only the chosen one has
    PlateLook idle;
    float sinceChosen = -1;  // below 0: it stands still
};

}  // namespace Vorlane
