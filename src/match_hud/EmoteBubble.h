#pragma once
#include <array>
#include <memory>

#include "engine/ui/Ui.h"
#include "match/EmoteCatalog.h"

namespace Vorlane::Match::Runtime {

/// What one side is saying: a speech bubble that pops up with an emote, plays it, and shrinks away again. Real time.
class EmoteBubble : public Component {
public:
    float appearDuration = 0.3f, appearOvershoot = 1.3f, hideDuration = 0.18f;

    /// Hidden at first. It speaks for the crest of that side, at the upper edge of the parent.
    static EmoteBubble& Build(Component& parent, int slot);
    /// At once, whatever it is showing.
    void Show(std::shared_ptr<const Emotes::EmoteDefinition> shown);

private:
    void OnFrame() override;
    void StandBesideCrest();
    void HangBelowName(bool hangs);
    float ScaleNow() const;

    int side = 0;
    bool hanging = false;
    std::array<Ref<Rect>, 2> tail;
    Ref<Image> image;
    std::shared_ptr<const Emotes::EmoteDefinition> emote;
    float elapsed = 0, showSeconds = 0;
};

}  // namespace Vorlane::Match::Runtime
