#pragma once
// One lesson on the screen, told by the trainer. What is to be read stands on a large plate, or on a strip where that
// one would hide what it speaks of; gestures are told on a low strip at the foot of the pitch. It decides nothing.

#include <functional>
#include <string>
#include <vector>

#include "engine/ui/Ui.h"
#include "player/TutorialLessons.h"

namespace Vorlane {

class Plate;
class Spotlight;

class TutorialOverlay : public Component {
public:
    struct Speech {
        TutorialLesson lesson = TutorialLesson::Welcome;
        TutorialChapter chapter = TutorialChapter::None;
        int step = 1, count = 1;  // within the chapter
        std::vector<Rect*> focus;
    };

    static TutorialOverlay& Create();

    void Show(const Speech& speech);
    void Hide();
    /// What it framed was built anew, or the screen has another size: show the lesson again.
    bool FrameLost() const;
    /// The plate that the lesson stands on.
    const SceneObject& Body() const { return body->Object(); }
    /// Moves the strip of a gesture to where it is least in the way; true when that is in the upper half.
    bool StandAside(const std::function<int(const Rect&)>& inTheWay);

    Event<> Next, Previous, Skipped;

private:
    void Build();
    Plate& AddPlate();
    void AddTrainer(Plate& plate, float size);
    void AddSkip(Plate& plate);
    void AddLargeText(Plate& plate);
    void AddStripText(Plate& plate, float height);
    void AddProgress(Plate& plate, float left);
    void AddButton(Plate& plate, const char* name, const std::string& text, bool golden, Place place, Event<>& pressed);

    bool Gesture() const { return TutorialLessons::Interactive(speech.lesson); }
    bool InMatch() const { return speech.chapter == TutorialChapter::Match; }
    /// Whether a touch on the page behind could cost something.
    bool MaySpend() const;
    std::vector<Place> Places() const;
    float Hides(const Place& place) const;
    std::string NextText() const;

    Speech speech;
    Ref<Spotlight> spotlight;
    Ref<Rect> safe, body, figure;
    Vec2 builtFor{0};
};

}  // namespace Vorlane
