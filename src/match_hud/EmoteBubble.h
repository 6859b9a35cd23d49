#pragma once
#include <array>
#include <memory>

#include "engine/ui/Ui.h"
#include "match/EmoteCatalog.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;
class PitchCover;

/// One side's speech bubble: pops up, plays an emote and shrinks away. Real time.
class EmoteBubble : public Component {
public:
    float appearDuration = 0.3f, appearOvershoot = 1.3f, hideDuration = 0.18f;

    /// Hidden until Show(). It stands beside that side's crest, at the parent's upper edge.
    static EmoteBubble& Build(Component& parent, int slot, MatchRunner& runner);
    /// Replaces the emote being shown, if any.
    void Show(std::shared_ptr<const Emotes::EmoteDefinition> shown);

private:
    void OnFrame() override;
    void PlaceBubble();
    float ScaleNow() const;

    int side = 0;
    std::array<Ref<Rect>, 2> tail;
    Ref<Image> image;
    Ref<CanvasGroup> group;
    Ref<PitchCover> cover;
    std::shared_ptr<const Emotes::EmoteDefinition> emote;
    float elapsed = 0, showSeconds = 0;
};

}  // namespace Vorlane::Match::Runtime
