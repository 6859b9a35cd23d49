#pragma once
// The player's say over the turn: a button to pass it, which asks twice, or to cut a goal's celebration short; and a
// word to whoever touches the pitch while the opponent plays.

#include "engine/Routine.h"
#include "engine/ui/Ui.h"
#include "ui/Plate.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

class TurnHud : public Component {
public:
    static constexpr float ConfirmSeconds = 2;  // for the second tap
    static constexpr float WarnCooldown = 1.2f;

    Ref<MatchRunner> runner;  // looked up when missing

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
    Ref<Label> passLabel, warnText;
    Offer shown = Offer::None;
    float confirmUntil = -1;
    float lastWarn = -10;
    Routine warning;
};

}  // namespace Vorlane::Match::Runtime
