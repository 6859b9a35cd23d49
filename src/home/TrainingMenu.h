#pragma once
#include "match/TrainingAttempt.h"
#include "ui/Window.h"

namespace Vorlane {

/// The five drills side by side, each with a small pitch that shows its starting positions. A tap starts the drill.
class TrainingMenu : public Window {
private:
    Frame GetFrame() const override;
    void Build(Rect& page) override;
    void AddCard(Rect& row, Match::TrainingDrill drill);
};

}  // namespace Vorlane
