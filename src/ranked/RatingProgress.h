#pragma once
#include "protocol/MatchEnd.h"
#include "ranked/Progressing.h"
#include "ui/Plate.h"

namespace Vorlane {

class BallRail;

/// Animates the rating on a bar that ends at the next division; also shows promotion and relegation.
class RatingProgress : public Progressing {
public:
    static RatingProgress& Add(Component& parent, const OnlineRatingChange& change, Place place);

    void Show(float share) override;

    /// The bar's state at a rating. After a promotion it stays full, in the old division: the ceremony shows the new
    /// one. After a relegation it shows the lower division.
    struct Stand {
        std::string division, next;  // `next` is empty in the last one
        int floor = 0, ceiling = 0;
        float before = 0, now = 0;  // 0 to 1, of the bar
        bool promoted = false, relegated = false;
    };
    static Stand At(const OnlineRatingChange& change, int rating);

private:
    void Build();
    void ShowDivisions(const Stand& stand);

    OnlineRatingChange change;
    Ref<Label> elo, low, high, news;
    Ref<Image> own, next;
    Ref<Rays> rays;
    Ref<Image> light;
    Ref<BallRail> rail;
    bool wasNews = false;
};

}  // namespace Vorlane
