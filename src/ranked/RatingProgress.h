#pragma once
#include "protocol/MatchEnd.h"
#include "ranked/Progressing.h"
#include "ui/Plate.h"

namespace Vorlane {

class BallRail;

/// The rating on its way: within its division, up to the next emblem, which then shines, or back into the one before.
class RatingProgress : public Progressing {
public:
    static RatingProgress& Add(Component& parent, const OnlineRatingChange& change, Place place);

    void Show(float share) override;

    /// Where the rail stands at a rating. It stays in the division that the match began in until a lower one is
    /// reached: the way on after a promotion belongs to the ceremony.
    struct Stand {
        std::string division, next;  // `next` is empty in the last one
        int floor = 0, ceiling = 0;
        float before = 0, now = 0;  // shares of the way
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
