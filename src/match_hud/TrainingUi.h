#pragma once
#include <string>

#include "match/TrainingAttempt.h"

namespace Vorlane::Match::Runtime {

/// The drills' texts, for the menu and the pitch.
class TrainingUi {
public:
    static constexpr int Drills = 5;

    static std::string Title(TrainingDrill drill);
    static std::string Overview(TrainingDrill drill);  // a few words
    static std::string Hint(TrainingDrill drill);      // what to do, step by step
};

}  // namespace Vorlane::Match::Runtime
