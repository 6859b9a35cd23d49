#pragma once
#include "protocol/MatchEnd.h"
#include "ranked/ProgressAnimation.h"

namespace Vorlane {

class BallRail;

/// Animates the experience that a card has gained, also across levels.
class CardProgress : public ProgressAnimation {
public:
    /// `beside`: the gains are right of the card, otherwise below it.
    static CardProgress& Add(Component& parent, const OnlineCardProgress& change, Place place, bool beside);

    void Show(float share) override;

private:
    void Build(bool beside);
    void AddCard(Place place);
    void AddGains(bool beside, float cardEnd);

    OnlineCardProgress change;
    Ref<BallRail> rail;
    Ref<Label> value, level;
    Ref<Image> light;
    Ref<Rect> badge;
    int shownLevel = 0;
};

}  // namespace Vorlane
