#pragma once
#include "cards/Teams.h"
#include "ui/GameUi.h"

namespace Vorlane {

/// A selectable club: crest and name on its kingdom's colours.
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
    Ref<SceneObject> selectionMark;  // shown on the selected card only
    PlateLook idle;
    float sinceSelected = -1;  // seconds; below 0: no animation
};

}  // namespace Vorlane
