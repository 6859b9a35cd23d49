#pragma once
// Displays one lesson with the trainer's picture: on a large plate, on a strip where the plate would cover what it
// explains, or on a low strip at the bottom of the pitch for gestures. It makes no decisions.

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
    /// Whether the highlighted parts were rebuilt or moved under the plate, for example by the keyboard, or the screen
    /// size has changed: show the lesson again.
    bool FrameLost() const;
    /// The plate with the lesson's text.
    const SceneObject& Body() const { return body->Object(); }
    /// Moves a gesture's strip to where it covers the least; returns true when that is in the upper half.
    bool MoveOffPieces(const std::function<int(const Rect&)>& coveredBy);

    Event<> Next, Previous, Skipped;

private:
    void Build();
    Plate& AddPlate();
    void AddTrainer(Plate& plate, float size);
    void AddSkip(Plate& plate);
    void AddLargeText(Plate& plate);
    void AddStripText(Plate& plate, float height);
    void AddProgress(Plate& plate, Vec2 position, float height);
    void AddPrevious(Plate& plate, Place place);
    void AddButton(Plate& plate, const char* name, const std::string& text, bool golden, Place place, Event<>& pressed);

    bool Gesture() const { return TutorialLessons::Interactive(speech.lesson); }
    bool InMatch() const { return speech.chapter == TutorialChapter::Match; }
    bool HasPrevious() const { return !InMatch() && speech.step > 1; }
    /// Whether a tap on the page behind could spend something at once, without another question.
    bool MaySpend() const;
    std::vector<Place> Places() const;
    float CoveredHighlight(const Place& place) const;
    std::string NextText() const;

    Speech speech;
    Ref<Spotlight> spotlight;
    Ref<Rect> safe, body, trainer;
    Vec2 builtFor{0};
    float covered = 0;       // what the plate covered of the highlight when it was placed
    ptrdiff_t standing = 0;  // which of the possible positions the plate has
};

}  // namespace Vorlane
