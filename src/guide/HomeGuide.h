#pragma once
#include "guide/TutorialGuide.h"

namespace Vorlane {

/// Explains the home and its pages when the player opens them for the first time.
class HomeGuide : public TutorialGuide {
private:
    TutorialChapter Context() const override;
    std::vector<Rect*> Focus(TutorialLesson lesson) const override;
};

}  // namespace Vorlane
