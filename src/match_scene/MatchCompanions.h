#pragma once
// What joins a match beside its rules and its pitch: displays, feedback, menus, atmosphere. A room adds its own once,
// when the game starts, and the runner calls each with itself, in the order in which they were added:
//
//     MatchCompanions::AtStart([](MatchRunner& runner) { FirstMatchCoach::Ensure(runner); });
//
// Visuals of powers need nothing more: they listen to the runner's Simulation().PowerArmed from there.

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
    static void Clear();

private:
    friend class MatchRunner;
    static void Created(MatchRunner& runner);
    static void Started(MatchRunner& runner);
};

}  // namespace Vorlane::Match::Runtime
