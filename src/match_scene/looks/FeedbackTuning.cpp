/*
 * Hands out one shared, constant set of values and turns contact speeds into strengths.
 */
#include "match_scene/looks/FeedbackTuning.h"

namespace Vorlane::Match::Runtime {

const FeedbackTuning& FeedbackTuning::Current() {
    static const FeedbackTuning tuning;
    return tuning;
}

float FeedbackTuning::Strength(float contactSpeed, float referenceSpeed) {
    // A quarter of the reference speed already gives half the strength.
    return referenceSpeed > 0 ? std::sqrt(Clamp01(contactSpeed / referenceSpeed)) : 0;
}

}  // namespace Vorlane::Match::Runtime
