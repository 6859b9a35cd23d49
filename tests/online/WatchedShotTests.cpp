// What a phone shows and tells of the other phone's shots.

#include "MatchOnPhones.h"
#include "match_scene/MatchImpact.h"
#include "match_scene/PitchQueries.h"

namespace Vorlane {
namespace {

using namespace Match;
using namespace Match::Runtime;

// Plays single shots on one phone and checks what the other one shows of them: when the ball
// moves, how it rolls on after a goal, which impacts are heard and how long powers act. LineUp
// comes first in each test, and again before each further shot. It waits until the phones agree,
// notes whose turn it is and sets up the same pitch on both; the shooting piece and the watching
// phone follow from that side.
class WatchedShot : public MatchOnPhones {
protected:
    WatchedShot() { transport->terms.config = LongMatch; }

    /// Waits for the next turn and puts the ball and one piece of the side that plays there, on both phones. Everybody
    /// else leaves the way.
    void LineUp(Vec2 piece, Vec2 ball) {
        // Tests call this once per shot, but the match begins only once.
        if (!phones[0]) Begin();
        ASSERT_TRUE(StepUntil([this] { return AreInSync(); }, 30));
        // Has to be set before the pieces are placed, because Pion depends on it.
        shooter = Of(0).State().activeSlot;
        for (auto& phone : phones) {
            phone->ClearPitch({});
            phone->Put(Pion(), piece);
            phone->PutBall(ball);
        }
    }
    int Pion() const { return shooter ? 8 : 4; }  // with the fern veil and the rattan weave
    Phone& Watching() { return Of(1 - shooter); }

    int shooter = 0;
};

TEST_F(WatchedShot, MovesTheBallOnlyWhenItIsHit) {
    for (const float way : {1.5f, 1.8f, 2.1f, 2.4f, 2.7f, 3.0f}) {
        LineUp({0, -way}, {0, 0});
        // The distance between the two centres at contact. As the ball lies at the origin, the
        // piece's distance to it is simply the length of its position.
        const float touching = FlatRadius(Watching().Piece(Pion()).Bounds()) + Watching().Ball().Radius();
        float nearest = way;
        ASSERT_TRUE(Of(shooter).Shoot(Pion(), {0, 1}, 0.8f));
        ASSERT_TRUE(StepUntil(
            [&] {
                nearest = std::min(nearest, Length(Watching().At(Pion())));
                return Length(Watching().At(-1)) > 0.1f;
            },
            3));
        // If the watched ball left too early, the piece would still be further away than this.
        EXPECT_LT(nearest, touching + 0.25f) << way;
    }
}

TEST_F(WatchedShot, RollsOnIntoTheNet) {
    LineUp({6, 0}, {7.5f, 0});
    // The shot goes towards positive x, which is a goal for side 0 only.
    ASSERT_EQ(shooter, 0);
    ASSERT_TRUE(Of(0).Shoot(Pion(), {1, 0}, 0.7f));
    ASSERT_TRUE(StepUntil([this] { return Of(1).State().phase == MatchPhase::Goal; }, 3));
    EXPECT_TRUE(StepUntil([this] { return Of(1).At(-1).x > 10.5f; }, 1)) << Of(1).At(-1).x;
}

TEST_F(WatchedShot, SoundsLikeAnOwnOne) {
    LineUp({0, -2}, {0, 0});
    struct Heard {
        int boards = 0, balls = 0;
        bool operator==(const Heard&) const = default;
    };
    std::array<Heard, 2> heard;
    for (int slot : {0, 1})
        Of(slot).Runner().Shot().Impacted.Add([&heard = heard[size_t(slot)]](const MatchImpact& impact) {
            // Touches between pieces are left out. The rest is split into the ball against scenery
            // and the ball against pieces.
            if (impact.involvesBall) ++(impact.involvesScenery ? heard.boards : heard.balls);
        });
    ASSERT_TRUE(Of(shooter).Shoot(Pion(), {0, 1}, 0.8f));
    // The phones could still count as in sync from before the shot, so it gets time to start.
    Wait(0.5);
    ASSERT_TRUE(StepUntil([this] { return AreInSync(); }, 10));
    // Without these two checks, two silent phones would count as equal.
    EXPECT_GT(heard[size_t(shooter)].boards, 0);
    EXPECT_GT(heard[size_t(shooter)].balls, 0);
    EXPECT_EQ(heard[0], heard[1]);
}

TEST_F(WatchedShot, EndsPowersWhenTheBallIsTouched) {
    for (const PowerId power : {PowerId::RattanWeave, PowerId::FernVeil}) {
        LineUp({0, -2.5f}, {0, 0});
        // An opponent stands behind the ball on the line of the shot, at (0, 2), so that the ball
        // runs into it.
        for (auto& phone : phones) phone->Put(shooter ? 1 : 6, {0, 2});
        // LineUp takes whichever side is next, so the order of the powers must match the order of
        // the turns.
        ASSERT_EQ(Of(shooter).Piece(Pion()).Power(), power);
        {
            World::Use here(Of(shooter).world);
            ASSERT_TRUE(Of(shooter).Runner().Powers().Use(Pion()));
        }
        ASSERT_TRUE(
            StepUntil([this] { return AreInSync() && !Of(0).State().Frozen() && !Of(1).State().Frozen(); }, 10));
        ASSERT_TRUE(Of(shooter).Shoot(Pion(), {0, 1}, 0.8f));
        std::array<float, 2> acts{};  // seconds
        // Also does the counting: each call adds one frame to a phone on which the shot rolls and
        // a power still acts. It must therefore run once per frame.
        const auto over = [&] {
            for (const int slot : {0, 1}) {
                MatchRunner& runner = Of(slot).Runner();
                const bool rolls = runner.State().phase == MatchPhase::Resolving && !runner.Remote().ShotRests();
                if (rolls && (runner.Shot().VeilIsUp() || runner.Shot().RattanLive()))
                    acts[size_t(slot)] += Phone::Frame;
            }
            // Being in sync isn't enough, as that may hold before the shot has begun. Both phones
            // must have shown the power first.
            return acts[0] > 0 && acts[1] > 0 && AreInSync();
        };
        ASSERT_TRUE(StepUntil(over, 10));
        EXPECT_NEAR(acts[0], acts[1], 0.1f) << int(power);
    }
}

}  // namespace
}  // namespace Vorlane
