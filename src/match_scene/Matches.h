#pragma once
#include "match_scene/MatchPlan.h"

namespace Vorlane::Match::Runtime {

/// The one way into a match, and what is known of the running one. Each world has its own.
///
///     MatchPlan plan;
///     plan.sides = {PlayerSides::Own(), PlayerSides::OfClub(opponent)};
///     Matches::Start(std::move(plan));
class Matches {
public:
    /// Poster, loading, pitch. A match that is still being loaded gives way.
    static void Start(MatchPlan plan);
    /// The same plan once more.
    static void Again();
    /// To where the plan says: out of the running match, or out of one that was still to come.
    static void Leave();

    /// Of the match that is loading or being played; on a pitch that was opened by itself, a plain one.
    static const MatchPlan& Plan();
    /// Never missing: without one of its own, the plan has a lead that leaves everything to the rules.
    static MatchLead& Lead();
};

}  // namespace Vorlane::Match::Runtime
