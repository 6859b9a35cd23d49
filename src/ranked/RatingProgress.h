#pragma once
#include "protocol/MatchEnd.h"
#include "ranked/ProgressAnimation.h"
#include "ui/Plate.h"

namespace Vorlane {

class BallRail;

/// Animates the rating on a bar that ends at the next division; also shows promotion and relegation.
class RatingProgress : public ProgressAnimation {
public:
    static RatingProgress& Add(Component& parent, const OnlineRatingChange& change, Place place);

    void Show(float share) override;

    /// The bar's state at a rating. After a promotion it stays full, in the old division: the promotion window shows
    /// the new one. After a relegation it shows the lower division.
    struct BarState {
        std::string division, next;  // `next` is empty in the last one
        int floor = 0, ceiling = 0;
        float before = 0, now = 0;  // 0 to 1, of the bar
        bool promoted = false, relegated = false;
    };
    static BarState StateAt(const OnlineRatingChange& change, int rating);

private:
    void Build();
    void ShowDivisions(const BarState& state);

    OnlineRatingChange change;
    Ref<Label> elo, low, high, divisionNews;
    Ref<Image> own, next;
    Ref<Rays> rays;
    Ref<Image> light;
    Ref<BallRail> rail;
    bool changedDivision = false;
};

}  // namespace Vorlane
