#pragma once
#include "base/Color.h"

namespace Vorlane::Match::Runtime {

/// How a match feels: every value that pieces, ball, halos, badges and displays share. Times are seconds, frequencies
/// and speeds are per second.
struct FeedbackTuning {
    // A piece is grabbed.
    float pinchAmplitude = 0.28f, pinchFrequency = 3.2f, pinchDamping = 3.2f, pinchSquash = 0.75f;

    // A piece is hit. At the reference speed, a contact has its full strength.
    float pionReferenceSpeed = 7;
    float pionShockAmplitude = 0.35f, pionShockFrequency = 4.5f, pionShockDamping = 7;

    // The ball is hit.
    float ballReferenceSpeed = 10;
    float ballShockAmplitude = 0.32f, ballShockFrequency = 5.5f, ballShockDamping = 8, ballShockSquash = 0.5f;

    // The ball's trail, at full speed.
    float trailMaxTime = 0.24f, trailMaxWidth = 0.22f;
    float trailMinSpeedShare = 0.22f;  // slower, it leaves none
    Color trailColor{1, 0.93f, 0.7f, 0.75f};

    // The halo under the pieces that may play.
    float haloRadius = 1.1f, haloAlpha = 1, haloPulseSpeed = 0.8f, haloPulseDepth = 0.14f;

    float mascotGlowBoost = 2.4f, mascotGlowSpeed = 0.8f, mascotGlowDepth = 0.5f;
    float badgeGlowSpread = 38;  // interface units beyond the badge
    float badgeGlowAlpha = 0.95f, badgeBrighten = 0.35f, badgeFadeSpeed = 4;

    // The turn's clock.
    float timerAppearDuration = 0.35f, timerAppearOvershoot = 1.18f, timerHideDuration = 0.18f;
    float timerPulseMin = 1.5f, timerPulseMax = 6, timerThrobAmplitude = 0.08f, timerFlash = 0.6f;

    // The score changes.
    float scoreZoomFrom = 1.35f, scoreZoomDuration = 0.2f;
    float scoreImpactAmplitude = 0.28f, scoreImpactFrequency = 3.2f, scoreImpactDamping = 4.5f;
    Color scoreFlashColor;
    float scoreFlashDuration = 0.22f;

    static const FeedbackTuning& Current();

    /// From 0 to 1; weak contacts are lifted so that they can be seen.
    static float Strength(float contactSpeed, float referenceSpeed);
};

}  // namespace Vorlane::Match::Runtime
