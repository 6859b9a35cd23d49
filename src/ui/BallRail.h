#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

class Plate;

/// A progress bar with a ball rolling at its tip.
///
///     rail = Ui::BallRail(card, At(Anchor::Centre, {570, 46}));
///     rail->Fill(0.92f);                 // share of the whole
///     rail->Compare(0.4f, 0.7f);         // before, now: kept in mint, gained in gold, lost in red
class BallRail : public Component {
public:
    void Build(bool withBall);
    void Fill(float share) { Compare(0, share); }
    void Compare(float before, float now);

private:
    void OnRectChanged() override { Arrange(); }
    void Arrange();
    void Stretch(Plate& part, float share) const;

    Ref<Plate> changed, kept;
    Ref<Image> glow, ball;
    float before = 0, now = 0;
};

namespace Ui {
Vorlane::BallRail& BallRail(Component& parent, Place place, bool withBall = true);
}

}  // namespace Vorlane
