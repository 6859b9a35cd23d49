/*
 * Changes the vertices of a laid-out label letter by letter, always computing from a copy taken by
 * Capture. Deform and DeformGroup write positions through Apply; Fade and Tint write colours.
 * These calls alter the label's vertices directly, and Commit then tells the label about it.
 * Release drops the copy and has the label laid out again, while Restore writes the copy back and
 * keeps it for further use.
 */
#include "ui/TextVertexAnimator.h"

#include <algorithm>
#include <cmath>

namespace Vorlane {

void TextVertexAnimator::Capture(Label* target) {
    Release();
    label = target;
    // A null target just lets go of the previous label.
    if (!label) return;
    const auto vertices = label->Vertices();
    resting.assign(vertices.begin(), vertices.end());
}

void TextVertexAnimator::Release() {
    if (label) label->LayOutAgain();  // or the next Capture would record deformed letters
    label = nullptr;
    resting.clear();
}

int TextVertexAnimator::CharacterCount() const {
    return Ready() ? int(label->Letters().size()) : 0;
}

const Label::Letter* TextVertexAnimator::TryCharacter(int index) const {
    if (index < 0 || index >= CharacterCount()) return nullptr;
    // Each letter owns four vertices from `first` on. With `first` at 40, both the copy and the
    // label must have at least 44, or the letter is skipped.
    const Label::Letter& letter = label->Letters()[size_t(index)];
    // The text may have changed since Capture.
    const size_t end = size_t(letter.first) + 4;
    return letter.visible && end <= resting.size() && end <= label->Vertices().size() ? &letter : nullptr;
}

void TextVertexAnimator::Apply(int index, Vec2 pivot, Vec2 scale, Vec2 offset, float angle) {
    const Label::Letter* letter = TryCharacter(index);
    if (!letter) return;
    const float c = std::cos(angle * DegToRad), s = std::sin(angle * DegToRad);
    const auto vertices = label->Vertices();
    for (size_t i = size_t(letter->first), end = i + 4; i < end; ++i) {
        // Scales around the pivot first, then turns, then moves, so the offset is neither scaled
        // nor turned.
        const Vec2 from = (resting[i].position - pivot) * scale;
        vertices[i].position = pivot + Vec2(from.x * c - from.y * s, from.x * s + from.y * c) + offset;
    }
}

void TextVertexAnimator::Deform(int index, Vec2 scale, Vec2 offset, float angle) {
    const Label::Letter* letter = TryCharacter(index);
    if (!letter) return;
    const auto* corner = &resting[size_t(letter->first)];
    // Corners 0 and 2 lie diagonally opposite, so their midpoint is the letter's centre.
    Apply(index, (corner[0].position + corner[2].position) * 0.5f, scale, offset, angle);
}

bool TextVertexAnimator::TryGroupPivot(int start, int count, Vec2& pivot) const {
    Vec2 low(1e9f), high(-1e9f);
    for (int i = start; i < start + count; ++i)
        if (const Label::Letter* letter = TryCharacter(i)) {
            const auto* corner = &resting[size_t(letter->first)];
            low = glm::min(low, corner[0].position);
            high = glm::max(high, corner[2].position);
        }
    pivot = (low + high) * 0.5f;
    // If no letter in the range was usable, low is still above high and the result is false;
    // `pivot` then means nothing.
    return low.x <= high.x;
}

void TextVertexAnimator::DeformGroup(int start, int count, Vec2 scale, Vec2 offset, float angle) {
    Vec2 pivot;
    if (!TryGroupPivot(start, count, pivot)) return;
    for (int i = start; i < start + count; ++i) Apply(i, pivot, scale, offset, angle);
}

void TextVertexAnimator::Fade(int index, float alpha) {
    const Label::Letter* letter = TryCharacter(index);
    if (!letter) return;
    // The letter's own alpha is scaled, not replaced: 0.5 gives a share of 128, which turns a
    // captured alpha of 200 into 100.
    const int share = int(std::nearbyint(Clamp01(alpha) * 255));
    const auto vertices = label->Vertices();
    for (size_t i = size_t(letter->first), end = i + 4; i < end; ++i) {
        // Starts from the captured colour, so this undoes an earlier Tint of the letter. Tint
        // likewise undoes a Fade: the last call wins.
        vertices[i].color = resting[i].color;
        vertices[i].color.a = uint8_t(resting[i].color.a * share / 255);
    }
}

void TextVertexAnimator::Tint(int start, int count, Color target, float amount) {
    const Color32 to(target);
    const float share = Clamp01(amount);
    // The difference is an int and may be negative. Going from 100 to 200 with a share of 0.25
    // gives 125. Alpha is mixed in the same way as the colours.
    const auto mix = [share](uint8_t from, uint8_t to) { return uint8_t(float(from) + float(to - from) * share); };
    for (int index = start; index < start + count; ++index) {
        const Label::Letter* letter = TryCharacter(index);
        if (!letter) continue;
        const auto vertices = label->Vertices();
        for (size_t i = size_t(letter->first), end = i + 4; i < end; ++i) {
            const Color32 from = resting[i].color;
            vertices[i].color = {mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b), mix(from.a, to.a)};
        }
    }
}

void TextVertexAnimator::Commit() {
    if (Ready()) label->VerticesChanged();
}

void TextVertexAnimator::Restore() {
    if (!Ready()) return;
    const auto vertices = label->Vertices();
    // The text may have grown or shrunk since Capture, so only vertices present in both are
    // written.
    for (size_t i = 0; i < std::min(vertices.size(), resting.size()); ++i) {
        vertices[i].position = resting[i].position;
        vertices[i].color = resting[i].color;
    }
    Commit();
}

}  // namespace Vorlane
