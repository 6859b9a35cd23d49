#pragma once
// The player's powers. Touching an own piece that carries one brings its card in from the right, with its price and
// what to do; a tap on the card arms the power and sends the card flying to its piece. Rings on the grass show whose
// power is ready and whom the one on offer would hit. A long press tells what the power does.

#include <array>

#include "engine/Routine.h"
#include "engine/ui/Ui.h"
#include "ui/Plate.h"

namespace Vorlane::Match {
struct PowerCommand;
}

namespace Vorlane::Match::Runtime {

class MatchRunner;
class PionView;

class PowerHud : public Component {
public:
    static constexpr int MostUnits = 10;

    Ref<MatchRunner> runner;  // looked up when missing

    static PowerHud& Ensure(MatchRunner& runner);

private:
    /// What marks and card depend on; they are worked out anew only when this changes.
    struct Moment {
        int turn = -1, shot = -1, energy = -1, chooser = -1;
        bool aims = false, busy = false;
        const PionView* offered = nullptr;
        bool operator==(const Moment&) const = default;
    };

    void OnStarted() override;
    void OnFrame() override;
    void OnDisabled() override;
    void Build();
    void BuildPanel(Component& parent);

    /// Its power may be used in this turn, now or once its side has saved up enough.
    bool Offers(const PionView& pion) const;
    bool Ready(const PionView& pion) const;
    void FollowSelection();
    void Offer(PionView* pion);
    void Dress(const PionView& pion);
    void Arrange(bool small, Vec2 corner);
    void MakeRoom();
    void Slide();
    void Write();
    std::string Advice(const PionView& pion) const;

    void RefreshMarks();
    void HideMarks();

    void ListenForLongPress();
    void PlaceStory(Rect& told) const;
    void Press();
    void SendCard(const PowerCommand& command);
    Routine TurnOver();
    Routine Refuse();
    Routine Activate();
    Routine Shout(std::string name);
    std::optional<Vec2> PieceOnCard() const;  // from the card's place

    Ref<CanvasGroup> group;
    Ref<Rect> tray, card, face;  // what slides; what turns and flies; the card's picture
    Ref<Button> cardButton, panelButton;
    Ref<Plate> panel;
    Ref<Label> powerName, advice, story, shout;
    std::array<Ref<Image>, MostUnits> price;

    Ref<PionView> offered, lastSelected;
    Ref<PionView> early;  // touched before the server had given the turn
    Vec2 cardAtRest{0};
    Moment written;
    float presence = 0;    // 0 away, 1 in its place
    float heldFor = 0;     // real seconds that a finger rests on the card
    bool pulling = false;  // a finger draws a shot
    bool activating = false;
    Routine moving, shouting;
};

}  // namespace Vorlane::Match::Runtime
