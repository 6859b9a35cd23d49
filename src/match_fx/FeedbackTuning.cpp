/*
 * Turns a contact speed into a strength from 0 to 1; the root lifts weak hits, so a quarter of the
 * reference speed gives 0.5.
 */
#include "match_fx/FeedbackTuning.h"

namespace Vorlane::Match::Runtime {

float FeedbackTuning::Strength(float contactSpeed, float referenceSpeed) {
    return referenceSpeed > 0 ? std::sqrt(Clamp01(contactSpeed / referenceSpeed)) : 0;
}

}  // namespace Vorlane::Match::Runtime
