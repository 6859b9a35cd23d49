/*
 * Animates a label by moving the letters of its finished text. Play wakes the object, writes text
 * and style, shades the foot and captures the letters, in that order; OnFrame then advances
 * elapsed, from which Animate works out every letter anew. A run ends in Complete, or in
 * OnDisabled if the object is switched off midway, and both raise Finished, while Stop ends it
 * silently.
 */
#include "match_hud/GoalAnnouncement.h"

#include <algorithm>
#include <cmath>

#include "engine/Time.h"
#include "ui/MatchUi.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

void GoalAnnouncement::OnCreated() {
    if (!label) label = Object().GetInChildren<Label>(Include::Inactive);
    if (label) label->SetEnabled(false);
}

bool GoalAnnouncement::Play(int scoringSlot) {
    if (!Prepare()) return false;
    Write(scoringSlot);
    if (foot) ShadeFoot();
    letters.Capture(label);
    letterCount = letters.CharacterCount();
    elapsed = 0;
    if (letterCount > 0) return true;
    Stop();
    return false;
}

bool GoalAnnouncement::Prepare() {
    Object().SetActive(true);
    // Still inactive if a parent is: then no frame would come and the run would never finish, so
    // Play reports false.
    if (!Object().Active()) return false;
    SetEnabled(true);
    if (!label) label = Object().GetInChildren<Label>(Include::Inactive);
    if (!label) return false;
    label->Object().SetActive(true);
    label->SetEnabled(true);
    return true;
}

void GoalAnnouncement::Write(int scoringSlot) {
    label->SetText(message);
    if (tintWithScoringTeam) label->SetColor(MatchUi::SideLight(scoringSlot));
    label->Restyle([this](TextStyle& style) {
        style.outline = outline ? outlineWidth : 0;
        style.outlineColor = Color32(outlineColor);
        style.dilate = outline ? faceDilate : 0;
    });
}

void GoalAnnouncement::ShadeFoot() {
    const auto corners = label->Vertices();
    for (const Label::Letter& letter : label->Letters()) {
        // Skips letters that aren't drawn and those whose four corners would reach past the
        // vertices.
        if (!letter.visible || size_t(letter.first) + 4 > corners.size()) continue;
        const auto quad = corners.subspan(size_t(letter.first), 4);
        // Corners 0 and 2 lie diagonally opposite, so their mean is the letter's middle. Colouring
        // just the corners below it lets the mesh blend into a gradient.
        const float middle = (quad[0].position.y + quad[2].position.y) / 2;
        for (UiVertex& corner : quad)
            if (corner.position.y < middle) corner.color = Color32(*foot);
    }
}

bool GoalAnnouncement::IsPlaying() const {
    return elapsed >= 0 && letterCount > 0 && ActiveAndEnabled() && label && label->ActiveAndEnabled();
}

void GoalAnnouncement::Dismiss() {
    if (IsPlaying()) Complete();
}

void GoalAnnouncement::Complete() {
    Stop();  // first, or OnDisabled() would raise Finished a second time
    Object().SetActive(false);
    Finished();
}

void GoalAnnouncement::Stop() {
    elapsed = -1;
    letters.Release();
    if (label) label->SetEnabled(false);
}

void GoalAnnouncement::OnDisabled() {
    // Nothing was playing, or Stop has already run. Otherwise listeners still hear that the run is
    // over.
    if (elapsed < 0) return;
    Stop();
    Finished();
}

float GoalAnnouncement::EntryDuration() const {
    // The last letter starts latest: five letters take 0.32 + 4 * 0.055 = 0.54 seconds with the
    // default values.
    return delay + letterDuration + letterStagger * float(std::max(0, letterCount - 1));
}

void GoalAnnouncement::OnFrame() {
    if (elapsed < 0) return;
    elapsed += Time::RealDelta();
    if (elapsed >= TotalDuration())
        Complete();
    else
        Animate();
}

void GoalAnnouncement::Animate() {
    // Negative until the hold is over, which the clamp below turns into an exit of 0.
    const float leaving = elapsed - EntryDuration() - holdDuration;
    const float exit = exitDuration > 0 ? Clamp01(leaving / exitDuration) : 0;
    for (int i = 0; i < letterCount; ++i) {
        const Letter letter = ResolveLetter(i, exit);
        letters.Deform(i, Vec2(letter.scale), {0, letter.rise}, letter.angle);
        letters.Fade(i, letter.alpha);
    }
    letters.Commit();
}

GoalAnnouncement::Letter GoalAnnouncement::ResolveLetter(int index, float exit) const {
    // Reduced motion fades all letters together, without stagger, drop or spin.
    if (UiExperiencePreferences::ReducedMotion())
        return {1, 0, 0, Clamp01((elapsed - delay) / letterDuration) * (1 - exit)};
    const float local = elapsed - delay - letterStagger * float(index);
    if (local <= 0) return {0, dropHeight, 0, 0};
    const float entered = letterDuration > 0 ? Clamp01(local / letterDuration) : 1;
    // What remains of drop and spin: halfway through the entry it is 0.125, so 8.75 of 70 units
    // and 2.75 of 22 degrees.
    const float left = std::pow(1 - entered, 3.0f);
    constexpr float Peak = 0.6f;  // share of the entry at which the letter is largest
    float scale = entered < Peak ? overshoot * SmoothStep(entered / Peak)
                                 : Lerp(overshoot, 1.0f, SmoothStep((entered - Peak) / (1 - Peak)));
    // The pulse waits until the letter has landed. All letters share one clock, each 0.12 of a
    // wave behind its neighbour, so the pulse travels along the word.
    if (entered >= 1) scale += idleAmplitude * std::sin(2 * Pi * (elapsed * idleSpeed - idleRipple * float(index)));
    return {scale * (1 - exit), dropHeight * left - exitRise * exit, (index % 2 ? -spinDegrees : spinDegrees) * left,
            Clamp01(2 * entered) * (1 - exit)};
}

}  // namespace Vorlane::Match::Runtime
