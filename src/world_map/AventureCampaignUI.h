#pragma once
#include "engine/Routine.h"
#include "engine/ui/Ui.h"
#include "world_map/Atlas.h"

namespace Vorlane {

/// One kingdom's panel: a description, and the stages that will come with the campaign.
class AventureCampaignUI : public Component {
public:
    static constexpr Vec2 Size{830, 1000};
    static constexpr float Margin = 44;

    static AventureCampaignUI& Add(Component& page, const Atlas::Region& region);
    Event<> Closed;
    /// Fades out, then destroys itself.
    void Leave();

private:
    void Build(const Atlas::Region& region);
    void AddHead(const Atlas::Region& region);
    void AddStage(const Atlas::Region& region, int kind);
    Routine Reveal();
    Routine Vanish();

    Ref<CanvasGroup> group;
    Routine moving;
};

}  // namespace Vorlane
