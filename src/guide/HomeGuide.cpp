/*
 * Decides which lessons suit the screen the player sees at home, and which parts of it they point
 * to. Context derives a chapter from the topmost window, and Focus finds a lesson's rectangles
 * through named landmarks. Both depend on names that must match those used by the windows and
 * screens.
 */
#include "guide/HomeGuide.h"

#include "engine/World.h"
#include "online/OnlinePlay.h"
#include "ui/Landmarks.h"
#include "ui/Window.h"

namespace Vorlane {

// With no window open, the navigation lessons apply. A window that isn't in the table gets no
// chapter, so no lesson starts over it.
TutorialChapter HomeGuide::Context() const {
    static constexpr std::pair<const char*, TutorialChapter> screens[] = {{"collection", TutorialChapter::Collection},
                                                                          {"card", TutorialChapter::Card},
                                                                          {"formation", TutorialChapter::Formation},
                                                                          {"draw", TutorialChapter::Draw},
                                                                          {"shop", TutorialChapter::Shop},
                                                                          {"friends", TutorialChapter::Friends},
                                                                          {"local", TutorialChapter::Local},
                                                                          {"ranking", TutorialChapter::Ranking}};
    const Window* top = Windows::Top();
    // Asked before the windows are looked at, so that entering a match silences the guide on the
    // bare home screen too.
    if (The<OnlinePlay>().EntersMatch()) return TutorialChapter::None;
    if (!top) return TutorialChapter::Navigation;
    for (const auto& [window, chapter] : screens)
        if (top->Name() == window) return chapter;
    return TutorialChapter::None;
}

std::vector<Rect*> HomeGuide::Focus(TutorialLesson lesson) const {
    // Several rectangles can belong to one landmark, hence the list. A lesson without a case has
    // nothing to point to and gets an empty one.
    switch (lesson) {
        case TutorialLesson::Welcome: return Landmarks::Find("profile");
        case TutorialLesson::Home: return Landmarks::Find("tabs");
        case TutorialLesson::Rewards: return Landmarks::Find("notifications");
        case TutorialLesson::Modes: return Landmarks::Find("mode local");
        case TutorialLesson::Practice: return Landmarks::Find("local start");
        case TutorialLesson::Collection: return Landmarks::Find("squad");
        case TutorialLesson::Card: return Landmarks::Find("upgrade");
        case TutorialLesson::Formation: return Landmarks::Find("formation pitch");
        case TutorialLesson::Draw: return Landmarks::Find("draw odds");
        case TutorialLesson::Shop: return Landmarks::Find("shop front");
        case TutorialLesson::Friends: return Landmarks::Find("add friend");
        case TutorialLesson::Ranking: return Landmarks::Find("tab ranking");
        default: return {};
    }
}

}  // namespace Vorlane
