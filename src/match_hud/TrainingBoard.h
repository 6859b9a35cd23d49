#pragma once
#include <vector>

#include "engine/Renderers.h"
#include "match/TrainingAttempt.h"

namespace Vorlane::Match::Runtime {

class ArenaSetup;
class BallView;
class MatchRunner;
class PionView;

/// Sets up a drill on the pitch: a few pieces of each side, all equally good, at the places that make the drill's idea
/// obvious. A ring on the ground shows what it is about: the spot to hit, or who is under a shield.
class TrainingBoard : public Component {
public:
    static constexpr size_t HomePieces = 3, AwayPieces = 2;  // a keeper and field players

    /// Where a drill begins, in shares of the pitch's half length and half width.
    struct Spots {
        Vec2 home[HomePieces], away[AwayPieces], ball;
    };
    static Spots SpotsOf(TrainingDrill drill);

    /// To be called right after the match was started. False when the scene has too few pieces.
    bool Prepare(MatchRunner& match, TrainingDrill practised, const std::string& shieldCard);
    /// Whether the ball has crossed the target since the last question.
    bool TargetReached();

    PionView& OpposingPlayer() const { return *away[1]; }
    bool ShieldStands() const;  // the opposing player's

private:
    void OnFrame() override;

    std::vector<Ref<PionView>> Call(int slot, size_t count);
    void GiveCards(const std::string& shieldCard);
    void RaiseShield();
    void Arrange();
    const PionView* Protected() const;

    Ref<MatchRunner> runner;
    Ref<ArenaSetup> arena;
    Ref<BallView> ball;
    TrainingDrill drill{};
    std::vector<Ref<PionView>> home, away;  // the keeper first
    Ref<LineRenderer> ring;
    Vec3 target{0}, lastBall{0};
};

}  // namespace Vorlane::Match::Runtime
