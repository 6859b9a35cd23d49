#pragma once
#include <array>

#include "engine/ui/Ui.h"
#include "ui/Plate.h"

namespace Vorlane::Match::Runtime {

/// The end screen's window as it is drawn; MatchEndScreen fills and moves it.
struct MatchEndLook {
    struct Side {
        Ref<Plate> panel;  // golden for the winner
        Ref<Rect> hero;    // the card of whoever scored most
        Ref<Rect> badge;   // beats for the winner; holds the next two
        Ref<Image> ring, crest;
        Ref<Label> name, scorers, shots, accuracy;
    };

    Ref<SceneObject> window;  // switched off at first
    Ref<CanvasGroup> group;
    Ref<Rect> frame;  // around the card, as high as the card needs; banner and buttons hold on to it
    Ref<Rect> banner, card;
    Ref<Image> ribbon;
    Ref<Rays> rays;  // behind a victory
    Ref<Label> result, score, turns, rewardText;
    Ref<Rect> offer;  // none: nobody has anything to offer
    std::array<Side, 2> sides;
    Ref<Rect> reward;
    Ref<Button> replayButton, menuButton;

    /// Below `parent`, on a canvas of that order.
    static MatchEndLook Build(SceneObject& parent, int order);
};

}  // namespace Vorlane::Match::Runtime
