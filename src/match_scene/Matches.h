#pragma once
#include "match_scene/MatchPlan.h"
#include "ui/TeamVisuals.h"

namespace Vorlane::Match::Runtime {

/// Starts and leaves matches, and gives access to the current plan. Each game world has its own.
///
///     MatchPlan plan;
///     plan.sides = {PlayerSides::Own(), PlayerSides::OfClub(opponent)};
///     Matches::Start(std::move(plan));
class Matches {
public:
    /// Shows the poster, loads the pitch and plays. Replaces a match that is still loading.
    static void Start(MatchPlan plan);
    /// The next match of the same kind, by default the same plan once more.
    static void Again();
    /// Goes where the plan's `back` says, from a running match or one that is still loading.
    static void Leave();

    static void Leave(const Destination& back);

    /// The plan of the loading or running match; a default one if the pitch scene was opened directly.
    static const MatchPlan& Plan();
    /// Always exists: a plan without a lead gets a plain MatchLead.
    static MatchLead& Lead();

    /// Name, kit and crest of a side.
    static TeamVisual LookOf(int slot, const MatchContext& context);

    // ---- For pitch and curtain

    /// Sets the plan for the next pitch scene.
    static void Expect(MatchPlan plan);
    static bool Expected();
    /// Cancels the expected match.
    static void Forget();
    /// Frees the poster's pictures once the curtain is open.
    static void TakeDownPoster();

    /// The pitch's runner calls Enter when it is created, Prepare when the scene has started, and Ended after the
    /// match.
    static const MatchPlan& Enter();
    static void Prepare(MatchRunner& match);
    static const Task<>& Preparation();
    static void Ended(MatchRunner& match, const MatchOutcome& outcome);
};

}  // namespace Vorlane::Match::Runtime
