#pragma once
#include <optional>
#include <string>

#include "ui/TextVertexAnimator.h"

namespace Vorlane::Match::Runtime {

/// "BUT !", letter by letter: each drops in with a spin, the word breathes, then sinks away. Real time throughout.
class GoalAnnouncement : public Component {
public:
    // --- set by the scene ---
    Ref<Label> label;  // the first one below when missing
    std::string message = "BUT !";
    bool tintWithScoringTeam = true;
    bool outline = true;
    Color outlineColor;
    float outlineWidth = 0.25f, faceDilate = 0.1f;
    std::optional<Color> foot;  // what the letters run into, from the top down

    float delay = 0;  // seconds, as all times here
    float letterStagger = 0.055f, letterDuration = 0.32f;
    float dropHeight = 70, overshoot = 1.4f, spinDegrees = 22;
    float holdDuration = 0.8f;
    float idleAmplitude = 0.06f, idleSpeed = 2.2f, idleRipple = 0.12f;  // of the scale; waves a second and a letter
    float exitDuration = 0.22f, exitRise = 40;                          // downwards

    /// False when it can't: nothing to write on, or nothing to write.
    bool Play(int scoringSlot);
    bool IsPlaying() const;
    void Dismiss();   // when it plays
    void Complete();  // in any case
    void Stop();      // without a word to anybody
    float EntryDuration() const;
    float TotalDuration() const { return EntryDuration() + holdDuration + exitDuration; }

    Event<> Finished;

private:
    struct Letter {
        float scale, rise, angle, alpha;
    };

    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override;
    bool Prepare();
    void Write(int scoringSlot);
    void ShadeFoot();
    void Animate();
    Letter ResolveLetter(int index, float exit) const;

    TextVertexAnimator letters;
    float elapsed = -1;  // not playing
    int letterCount = 0;
};

}  // namespace Vorlane::Match::Runtime
