#pragma once
#include "engine/Routine.h"
#include "engine/ui/Ui.h"
#include "world_map/WorldMap.h"

namespace Vorlane {

/// One kingdom's panel: a description, and the stages that will come with the campaign.
class AventureCampaignUI : public Component {
public:
    static constexpr Vec2 Size{830, 1000};
    static constexpr float Margin = 44;

    static AventureCampaignUI& Add(Component& page, const WorldMap::Region& region);
    Event<> Closed;
    /// Fades out, then destroys itself.
    Routine Close();

private:
    void Build(const WorldMap::Region& region);
    void AddHead(const WorldMap::Region& region);
    void AddStage(const WorldMap::Region& region, int kind);
    Routine Appear();

    Ref<CanvasGroup> group;
    Routine appearing;
};

}  // namespace Vorlane
