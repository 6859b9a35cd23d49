#pragma once

namespace Vorlane::Match {

enum class TrainingDrill { PassAndScore, BankShot, Intercept, Parry, BypassShield };

/// The player's progress in one attempt at a drill. The training mode reports the match's events; the player is always
/// slot 0, the practice opponent slot 1.
class TrainingAttempt {
public:
    explicit TrainingAttempt(TrainingDrill drill) : drill(drill) {}

    TrainingDrill Drill() const { return drill; }
    bool Complete() const { return complete; }
    bool Passed() const { return passed; }

    void Turn(int slot);
    void Shot(int slot);
    void UsefulAction(int kind, int slot);  // `kind` is one of MatchAction's
    void Rebound();
    void BankTargetReached();
    void Parry(int slot);
    /// `shieldIntact`: the opponent's sanctuary shield still stood when the goal went in.
    void Goal(int slot, bool shieldIntact);

private:
    void CompleteIf(TrainingDrill which, bool done) { complete = complete || (drill == which && done); }

    TrainingDrill drill;
    bool complete = false, passed = false, rebounded = false;
    int shooter = -1;
};

}  // namespace Vorlane::Match
