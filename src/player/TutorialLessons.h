#pragma once
#include <span>

namespace Vorlane {

/// The guide's lessons. Profiles store these numbers, so never change them.
enum class TutorialLesson {
    Welcome,
    Home,
    Rewards,
    Collection,
    Card,
    Formation,
    Draw,
    Shop,
    Friends,
    Modes,
    Practice,
    Select,
    Shoot,
    Pass,
    Essence,
    Powers,
    Defence,
    Rules,
    Finish,
    Ranking
};

/// The screen that a lesson belongs to.
enum class TutorialChapter {
    None,
    Navigation,
    Collection,
    Card,
    Formation,
    Draw,
    Shop,
    Friends,
    Local,
    Match,
    Ranking
};

struct TutorialLessons {
    /// In the order in which they are taught.
    static std::span<const TutorialLesson> For(TutorialChapter chapter);
    /// The player tries a gesture on the pitch instead of reading a text.
    static bool Interactive(TutorialLesson lesson);
};

}  // namespace Vorlane
