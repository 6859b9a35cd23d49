#pragma once
// The player's powers. Touching an own piece that has one slides in its card, with the cost and a hint; a tap on the
// card activates the power, and the card flies to its piece. Rings on the grass mark the pieces whose power is ready
// and those that the offered power would hit. A long press on the card explains the power.

#include <array>

#include "engine/Routine.h"
#include "engine/ui/Ui.h"
#include "match_hud/MatchActionHud.h"
#include "ui/Plate.h"

namespace Vorlane::Match {
struct PowerCommand;
}

namespace Vorlane::Match::Runtime {

class MatchRunner;
class PionView;
class PitchCover;

class PowerHud : public Component {
public:
    Ref<MatchRunner> runner;

    static PowerHud& Ensure(MatchRunner& runner);

private:
    /// The state that rings and card depend on; they are updated only when it changes.
    struct ShownState {
        int turn = -1, shot = -1, energy = -1, chooser = -1;
        bool mayAim = false, activating = false;
        const PionView* offered = nullptr;
        bool operator==(const ShownState&) const = default;
    };

    void OnStarted() override;
    void OnFrame() override;
    void Build();
    void BuildPanel(Component& parent);

    /// True if its power can be used in this turn, now or once the side has enough energy.
    bool CanOffer(const PionView& pion) const;
    bool Ready(const PionView& pion) const;
    void FollowSelection();
    void Offer(PionView* pion);  // null withdraws the card
    void FillCard(const PionView& pion);
    Vec2 CardPlace() const;
    void Slide();
    void FillPanel();
    std::string Advice(const PionView& pion) const;

    void RefreshMarks();

    void CheckLongPress();
    void HandleTap();
    void HandlePowerUsed(const PowerCommand& command);
    Routine TurnOver();
    Routine ShakeCard();
    Routine FlyToPiece();
    Routine ShowPowerName(std::string name);
    std::optional<Vec2> PieceOnCard() const;  // relative to the card's position

    Ref<CanvasGroup> group;
    Ref<Rect> tray, card, face;  // slides in; turns and flies; shows the card's picture
    Ref<Button> cardButton, panelButton;
    Ref<Plate> panel;
    Ref<PitchCover> cardCover;
    Ref<Label> powerName, advice, explanation, largeName;
    std::array<Ref<Image>, MatchActionHud::Units> price;  // one per essence

    Ref<PionView> offered, lastSelected;
    Ref<PionView> early;  // selected before the server confirmed the turn
    ShownState shown;
    double offeredAt = 0;  // real time
    float presence = 0;    // 0 off screen, 1 in place
    float heldFor = 0;     // real seconds that the card has been held, to read it
    bool pulling = false;  // the player is pulling back a shot
    bool activating = false;
    Routine moving, naming;
};

}  // namespace Vorlane::Match::Runtime
