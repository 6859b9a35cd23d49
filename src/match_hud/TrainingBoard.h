#pragma once
#include <vector>

#include "engine/Renderers.h"
#include "match/TrainingAttempt.h"

namespace Vorlane::Match::Runtime {

class ArenaSetup;
class BallView;
class MatchRunner;
class PionView;

/// Sets up a drill: a few equally strong pieces of each side, positioned for the exercise. A ring on the ground marks
/// the spot to hit or the piece under a shield.
class TrainingBoard : public Component {
public:
    static constexpr size_t HomePieces = 3, AwayPieces = 2;  // a keeper plus field players

    /// Starting positions, as shares of the pitch's half length and half width.
    struct Spots {
        Vec2 home[HomePieces], away[AwayPieces], ball;
    };
    static Spots StartPositions(TrainingDrill drill);

    /// Call right after the match has started. False if the scene has too few pieces.
    bool Prepare(MatchRunner& match, TrainingDrill practised, const std::string& shieldCard);
    /// True if the ball has crossed the target since the last call.
    bool TargetReached();

    PionView& OpposingPlayer() const { return *away[1]; }
    bool ShieldStands() const;  // on the opposing player

private:
    void OnFrame() override;

    std::vector<Ref<PionView>> KeepPieces(int slot, size_t count);
    void GiveCards(const std::string& shieldCard);
    void RaiseShield();
    void Arrange();
    const PionView* ShieldedPiece() const;

    Ref<MatchRunner> runner;
    Ref<ArenaSetup> arena;
    Ref<BallView> ball;
    TrainingDrill drill{};
    std::vector<Ref<PionView>> home, away;  // the keeper first
    Ref<LineRenderer> ring;
    Vec3 target{0}, lastBall{0};
};

}  // namespace Vorlane::Match::Runtime
