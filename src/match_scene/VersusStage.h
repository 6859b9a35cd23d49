#pragma once
#include <array>
#include <string>
#include <vector>

#include "engine/ui/Ui.h"
#include "match_scene/MatchPlan.h"

namespace Vorlane {
class Plate;
}

namespace Vorlane::Match::Runtime {

/// The poster of the coming match: both sides with crests, names and cards. The search for an opponent shows its own;
/// the loading curtain's replaces it without a visible change.
class VersusStage : public Component {
public:
    enum class Moment {
        Waiting,  // the right half is dark: no opponent yet, or an invited one
        Found,    // their cards still lie face down
        Loading
    };
    static VersusStage& Build(Component& parent);

    void Show(Poster what, int localSlot, Moment moment);
    /// Whether it replaces one that was already visible: then it needn't fade in.
    bool Continues() const { return continues; }
    void Retitle(const std::string& title);
    /// Shows the waiting time where "VS" appears later.
    void SetClock(const std::string& time);

private:
    /// Where everything lies: x is the distance from the middle, y and single numbers that from the upper edge.
    struct Measures {
        float title, versus;
        Vec2 disc;
        float name;
        Vec2 cards;        // middle and upper edge of a side's cards
        float card, step;  // a card's width, and the distance to the next
        int inRow = 5;
    };
    /// A card on its way into its place, or turning over.
    struct AnimatedCard {
        Ref<SceneObject> face, back;
        float turnsAt = -1;  // seconds after `shownAt`
    };

    void OnFrame() override;
    void OnDisabled() override;
    void OnRectChanged() override;
    void Arrange();
    void BuildGround();
    void BuildTitle();
    void BuildSide(int half);
    void BuildDisc(Rect& side, int half);
    void BuildCards(Rect& side, int half);
    void BuildCentre();
    void BuildStage();
    void AnimateCentre(float now);
    void AnimateSides(float now);
    void AnimateSearch();
    void TurnCards(float now);

    const Poster::Half& Who(int half) const { return poster.sides[size_t(half)]; }
    bool Unknown(int half) const { return moment == Moment::Waiting && half == 1; }
    Measures Measure() const;

    Poster poster;
    int localSlot = 0;
    Moment moment = Moment::Waiting;
    bool continues = false;
    bool slidesIn = false;   // sides and cards slide in
    bool sidesSwap = false;  // the sides change places: the player's is the right one from now on
    double shownAt = 0;
    std::string clockText;
    Vec2 builtSize{0};
    Measures measures{};

    Ref<Rect> content, versus, ball, ribbon;
    std::array<Ref<Rect>, 2> sides;
    Ref<Rect> unknown;
    Ref<Label> clock;
    Ref<CanvasGroup> dark;  // over the opponent's half until one is found
    std::vector<AnimatedCard> cards;
};

}  // namespace Vorlane::Match::Runtime
