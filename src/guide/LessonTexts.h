#pragma once
#include <string>

#include "player/TutorialLessons.h"

namespace Vorlane {

/// In the player's language of the moment.
struct LessonTexts {
    static std::string Title(TutorialLesson lesson);
    static std::string Body(TutorialLesson lesson);
    static std::string ChapterTitle(TutorialChapter chapter);
};

}  // namespace Vorlane
