#pragma once
#include "engine/ui/Rect.h"

namespace Vorlane {

/// Keeps its rectangle at a share of its parent's width, up to a limit.
class MaxWidthFitter : public Component {
public:
    explicit MaxWidthFitter(float maxWidth = 1000, float parentShare = 0.86f)
        : maxWidth(maxWidth), parentShare(parentShare) {}
    float maxWidth, parentShare;

private:
    void OnCreated() override { Fit(); }
    void OnFrame() override { Fit(); }
    void Fit();
};

}  // namespace Vorlane
