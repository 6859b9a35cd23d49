#pragma once
#include <array>

#include "engine/ui/Ui.h"
#include "online/NetworkStats.h"

namespace Vorlane {

class OnlineDriver;
class Plate;

/// Shows the latency to the server below the menu button. Hidden while the latency is unknown and after the match.
class LatencyBadge : public Component {
public:
    struct Grade {
        int bars;
        Color color;
    };
    static Grade GradeOf(int milliseconds);

private:
    void OnFrame() override;
    void Build(Rect& menuButton);
    void Show(int milliseconds);

    Ref<Rect> strip;
    Ref<Label> text;
    std::array<Ref<Image>, 4> bars;
    float nextUpdate = 0;
};

}  // namespace Vorlane
