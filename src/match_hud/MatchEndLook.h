#pragma once
#include <array>
#include <string>
#include <string_view>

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
        Ref<Rect> scorers;  // a line for each
        Ref<Label> name, shots, accuracy;
    };

    Ref<SceneObject> window;  // switched off at first
    Ref<CanvasGroup> group;
    Ref<Rect> frame;  // holds all the others
    Ref<Rect> banner, card, buttons;
    Ref<Image> ribbon;
    Ref<Rays> rays;  // behind a victory
    Ref<Label> result, score, turns, rewardText;
    /// On two lines where it has two parts and would be small print on one.
    std::string rewardLine;
    std::string competition;  // stands before that line on a squarish screen
    static constexpr std::string_view Parting = "  ·  ";
    std::array<Side, 2> sides;
    Ref<Rect> reward;
    Ref<Button> replayButton, menuButton;

    /// Below `parent`, on a canvas of that order.
    static MatchEndLook Build(SceneObject& parent, int order);
    /// For a screen of that size.
    void Arrange(Vec2 screen);
    void AddScorer(int slot, const std::string& name, int goals);
    /// One golden button in place of all: there is just one way on.
    Button& OfferOnly(const std::string& caption, std::shared_ptr<Sprite> picture);

private:
    void ArrangeSide(int slot, float wide, float high, bool tall);
};

}  // namespace Vorlane::Match::Runtime
