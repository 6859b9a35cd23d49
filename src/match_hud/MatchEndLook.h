#pragma once
#include <array>
#include <string>
#include <string_view>

#include "engine/ui/Ui.h"
#include "ui/Plate.h"

namespace Vorlane::Match::Runtime {

/// Builds and arranges the end screen's window; MatchEndScreen fills and animates it.
struct MatchEndLook {
    struct Side {
        Ref<Plate> panel;  // golden for the winner
        Ref<Rect> hero;    // the top scorer's card
        Ref<Rect> badge;   // pulses for the winner; contains ring and crest
        Ref<Image> ring, crest;
        Ref<Rect> scorers;  // one line each
        Ref<Label> name, shots, accuracy;
    };

    Ref<SceneObject> window;  // inactive until it is shown
    Ref<CanvasGroup> group;
    Ref<Rect> frame;  // parent of the elements below
    Ref<Rect> banner, card, buttons;
    Ref<Image> ribbon;
    Ref<Rays> rays;  // visible behind a victory
    Ref<Label> result, score, turns, rewardText;
    /// If it is too wide for one line, it gets more space and is split at `Separator`.
    std::string rewardLine;
    std::string competition;  // put before the reward line on narrow screens
    static constexpr std::string_view Separator = "  ·  ";
    std::array<Side, 2> sides;
    Ref<Rect> reward;
    Ref<Button> replayButton, menuButton;

    /// Creates the window as a child of `parent`; `order` is its canvas order.
    static MatchEndLook Build(SceneObject& parent, int order);
    /// Lays the window out for a screen of that size.
    void Arrange(Vec2 screen);
    void AddScorer(int slot, const std::string& name, int goals);
    /// Replaces all buttons by a single golden one.
    Button& OfferOnly(const std::string& caption, std::shared_ptr<Sprite> picture);

private:
    void ArrangeSide(int slot, float wide, float high);
};

}  // namespace Vorlane::Match::Runtime
