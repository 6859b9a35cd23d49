#pragma once
#include <span>

namespace Vorlane {

/// What the guide teaches. Profiles keep these numbers.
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
    /// A gesture to try on the pitch, rather than something to read.
    static bool Interactive(TutorialLesson lesson);
};

}  // namespace Vorlane
