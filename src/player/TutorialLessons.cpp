/*
 * Gives each chapter of the guide its lessons in teaching order and tells which lessons are
 * gestures, from fixed tables without any state.
 */
#include "player/TutorialLessons.h"

namespace Vorlane {

std::span<const TutorialLesson> TutorialLessons::For(TutorialChapter chapter) {
    using enum TutorialLesson;
    // Static, so that the spans stay valid after the return; arrays local to the call would leave
    // them dangling.
    static constexpr TutorialLesson navigation[] = {Welcome, Home, Rewards, Modes}, collection[] = {Collection},
                                    card[] = {Card}, formation[] = {Formation}, draw[] = {Draw}, shop[] = {Shop},
                                    friends[] = {Friends}, local[] = {Practice}, ranking[] = {Ranking},
                                    match[] = {Select, Shoot, Pass, Essence, Powers, Defence, Rules, Finish};
    switch (chapter) {
        case TutorialChapter::Navigation: return navigation;
        case TutorialChapter::Collection: return collection;
        case TutorialChapter::Card: return card;
        case TutorialChapter::Formation: return formation;
        case TutorialChapter::Draw: return draw;
        case TutorialChapter::Shop: return shop;
        case TutorialChapter::Friends: return friends;
        case TutorialChapter::Local: return local;
        case TutorialChapter::Match: return match;
        case TutorialChapter::Ranking: return ranking;
        case TutorialChapter::None: break;
    }
    // Reached by None and by numbers outside the enum: no lessons.
    return {};
}

bool TutorialLessons::Interactive(TutorialLesson lesson) {
    // Relies on Select, Shoot and Pass being neighbours in the enum.
    return lesson >= TutorialLesson::Select && lesson <= TutorialLesson::Pass;
}

}  // namespace Vorlane
