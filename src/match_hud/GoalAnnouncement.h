#pragma once
#include <optional>
#include <string>

#include "ui/TextVertexAnimator.h"

namespace Vorlane::Match::Runtime {

/// Animates "BUT !" letter by letter: each drops in with a spin, the word pulses, then sinks away. Real time.
class GoalAnnouncement : public Component {
public:
    // --- a scene may set these ---
    Ref<Label> label;  // if unset, the first label among its children
    std::string message = "BUT !";
    bool tintWithScoringTeam = true;
    bool outline = true;
    Color outlineColor;
    float outlineWidth = 0.25f, faceDilate = 0.1f;
    std::optional<Color> foot;  // the colour of the letters' lower edge, for a gradient

    float delay = 0;  // in seconds, like all times here
    float letterStagger = 0.055f, letterDuration = 0.32f;
    float dropHeight = 70, overshoot = 1.4f, spinDegrees = 22;
    float holdDuration = 0.8f;
    float idleAmplitude = 0.06f, idleSpeed = 2.2f, idleRipple = 0.12f;  // share of the scale; waves a second, a letter
    float exitDuration = 0.22f;
    float exitRise = 40;  // despite its name: how far the letters sink at the end

    /// False if it can't play: no label, or no text.
    bool Play(int scoringSlot);
    bool IsPlaying() const;
    void Dismiss();   // completes it if it is playing
    void Complete();  // hides it and raises Finished, playing or not
    void Stop();      // hides the text without raising Finished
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
    float elapsed = -1;  // below 0: not playing
    int letterCount = 0;
};

}  // namespace Vorlane::Match::Runtime
