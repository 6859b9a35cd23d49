#pragma once
#include <string>

#include "match/TrainingAttempt.h"

namespace Vorlane::Match::Runtime {

/// What the drills are called and what they ask for, in the menu and on the pitch.
class TrainingUi {
public:
    static constexpr int Drills = 5;

    static std::string Title(TrainingDrill drill);
    static std::string Overview(TrainingDrill drill);  // a few words
    static std::string Hint(TrainingDrill drill);      // what to do, step by step
};

}  // namespace Vorlane::Match::Runtime
