/*
 * Takes the smaller of both limits: with the defaults, a 1000-wide parent gives 860.
 */
#include "ui/MaxWidthFitter.h"

#include <algorithm>

namespace Vorlane {

void MaxWidthFitter::Fit() {
    auto* rect = Get<Rect>();
    if (!rect || !rect->ParentRect()) return;
    rect->SetWidth(std::min(maxWidth, parentShare * rect->ParentRect()->Size().x));
}

}  // namespace Vorlane
