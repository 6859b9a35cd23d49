#pragma once
#include "match_scene/MatchPlan.h"
#include "ui/TeamVisuals.h"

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

    static void Leave(const WayBack& back);

    /// Of the match that is loading or being played; on a pitch that was opened by itself, a plain one.
    static const MatchPlan& Plan();
    /// Never missing: without one of its own, the plan has a lead that leaves everything to the rules.
    static MatchLead& Lead();

    /// Name, kit and crest of a side.
    static TeamVisual LookOf(int slot, const MatchContext& context);

    /// Writes a match that counts into the player's profile. Filled once, at the start of the game.
    static inline std::function<void(const MatchOutcome& outcome)> Record;

    // ---- For pitch and curtain

    /// The next pitch plays this.
    static void Expect(MatchPlan plan);
    static bool Expected();
    /// The expected match is off.
    static void Forget();
    /// The curtain is open: pictures of the poster may go.
    static void TakeDownPoster();

    /// Called by the new pitch's runner, for the plan that it plays; then once everybody is there; and after the end.
    static const MatchPlan& Enter();
    static void Prepare(MatchRunner& match);
    static const Task<>& Preparation();
    static void Ended(MatchRunner& match, const MatchOutcome& outcome);
};

}  // namespace Vorlane::Match::Runtime
