#include "ui/MaxWidthFitter.h"

#include <algorithm>

namespace Vorlane {

void MaxWidthFitter::Fit() {
    auto* rect = Get<Rect>();
    if (!rect || !rect->ParentRect()) return;
    const float width = std::min(maxWidth, parentShare * rect->ParentRect()->Size().x);
    if (rect->Size().x != width) rect->SetWidth(width);
}

}  // namespace Vorlane
