#pragma once
// Callbacks that attach displays, effects, menus and reports to a match. Each room adds its own once, at start-up, and
// the runner calls them in that order:
//
//     MatchCompanions::AtStart([](MatchRunner& runner) { FirstMatchCoach::Ensure(runner); });
//
// Visuals of powers can subscribe to the runner's Simulation().PowerArmed there.

#include <functional>

namespace Vorlane::Match::Runtime {

class MatchRunner;

class MatchCompanions {
public:
    using Join = std::function<void(MatchRunner&)>;

    /// As soon as the runner exists, before the match starts.
    static void AtCreation(Join join);
    /// At every start of a match, once the sides have lined up. Not in the laboratory.
    static void AtStart(Join join);

private:
    friend class MatchRunner;
    static void Created(MatchRunner& runner);
    static void Started(MatchRunner& runner);
};

}  // namespace Vorlane::Match::Runtime
