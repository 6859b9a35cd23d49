#pragma once
#include <vector>

#include "engine/ui/Label.h"

namespace Vorlane {

/// Moves, fades and tints single letters of a text that is already laid out. All changes are relative to the letters as
/// captured, so repeated calls don't add up. Call Commit at the end of each frame's changes.
///
///     letters.Capture(label);                 // again whenever the text or its place changes
///     letters.Deform(0, {1.4f, 1.4f}, {0, 20}, 15);
///     letters.Commit();
///
/// Invisible or missing letters are skipped.
class TextVertexAnimator {
public:
    bool Ready() const { return label && !resting.empty(); }
    int CharacterCount() const;

    void Capture(Label* target);
    void Release();

    /// Turns and scales around the letter's centre; degrees, anticlockwise.
    void Deform(int index, Vec2 scale, Vec2 offset, float angle);
    /// Like Deform, but around the centre of the whole group.
    void DeformGroup(int start, int count, Vec2 scale, Vec2 offset, float angle);
    void Fade(int index, float alpha);
    void Tint(int start, int count, Color target, float amount);
    void Commit();
    void Restore();

private:
    const Label::Letter* TryCharacter(int index) const;
    bool TryGroupPivot(int start, int count, Vec2& pivot) const;
    void Apply(int index, Vec2 pivot, Vec2 scale, Vec2 offset, float angle);

    Ref<Label> label;
    std::vector<UiVertex> resting;
};

}  // namespace Vorlane
