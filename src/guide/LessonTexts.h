#pragma once
#include <string>

#include "player/TutorialLessons.h"

namespace Vorlane {

/// The lessons' texts in the current language.
struct LessonTexts {
    static std::string Title(TutorialLesson lesson);
    static std::string Body(TutorialLesson lesson);
    static std::string ChapterTitle(TutorialChapter chapter);
};

}  // namespace Vorlane
