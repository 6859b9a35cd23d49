#pragma once
// The button that passes the turn, after a second tap to confirm, or skips a goal's celebration; and warnings, as when
// the player touches the pitch during the opponent's turn.

#include "engine/Routine.h"
#include "engine/ui/Ui.h"
#include "ui/Plate.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;
class PitchCover;

class TurnHud : public Component {
public:
    static constexpr float ConfirmSeconds = 2;  // time for the second tap
    static constexpr float WarnCooldown = 1.2f;

    Ref<MatchRunner> runner;

    static TurnHud& Ensure(MatchRunner& runner);

private:
    enum class Offer { None, Pass, Confirm, Resume };

    void OnStarted() override;
    void OnFrame() override;
    void BuildPassButton();
    void BuildNotice();

    Offer CurrentOffer() const;
    bool CanResume() const;
    bool OpponentAims() const;
    void Show(Offer offer);
    void Press();
    void Resume();
    void Warn(const std::string& why);
    Routine Flash();

    Ref<CanvasGroup> passGroup, warnGroup;
    Ref<Plate> passPlate;
    Ref<PitchCover> passCover;
    Ref<Label> passLabel, warnText;
    Offer shown = Offer::None;
    double confirmUntil = -1;  // below 0: the first tap is still to come
    double offeredAt = 0;      // when the button last began to say "pass", with nothing over it
    bool resuming = false;     // these taps began with "resume", here or in the menu: they must not give the turn away
    double lastWarn = -10;
    Routine warning;
};

}  // namespace Vorlane::Match::Runtime
