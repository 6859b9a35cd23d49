#pragma once
#include <array>

#include "engine/ui/Ui.h"

namespace Vorlane {

/// Shows the latency to the server below the menu button. Hidden while the latency is unknown and after the match.
class LatencyBadge : public Component {
    void OnFrame() override;
    void Build(Rect& menuButton);
    void Show(int milliseconds);

    Ref<Rect> strip;
    Ref<Label> text;
    std::array<Ref<Image>, 4> bars;
    double nextUpdate = 0;
};

}  // namespace Vorlane
