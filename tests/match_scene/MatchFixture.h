#pragma once
// A whole match without a window: real pieces and a real ball on the game's own pitch, simulated frame by frame.
//
//     Phone phone;
//     phone.StartPlay();
//     phone.PutBall({1, 0});
//     phone.Shoot(2, {1, 0}, 0.5f);
//     EXPECT_TRUE(phone.Settle().passReceived);
//
// Slot 0 has the pieces 0 to 4 and plays from left to right, slot 1 has 5 to 9. 0 and 5 are the keepers. All cards
// shoot with perfect accuracy.

#include <gtest/gtest.h>

#include <array>
#include <functional>
#include <string>
#include <vector>

#include "engine/World.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"
#include "match_scene/PionView.h"

namespace Vorlane::Match::Runtime {

/// A match lead whose decisions are set by the test.
struct TestLead : MatchLead {
    std::function<bool(int slot)> mayAct = [](int) { return true; };
    std::function<void()> leave;  // if empty, the match is left in the default way
    std::optional<NextMatch> next = NextMatch();
    ReturnButton home;
    int shownAfterEndScreen = 0;
    TaskCompletion<> afterEndScreen;

    bool MayAct(int slot) const override { return mayAct(slot); }
    bool Pauses() const override { return !leave; }
    void Leave(MatchRunner& match) override { leave ? leave() : MatchLead::Leave(match); }
    std::optional<NextMatch> Next() const override { return next; }
    ReturnButton Return() const override { return home; }
    Task<> ShowAfterEndScreen() override { return ++shownAfterEndScreen, afterEndScreen.GetTask(); }
};

class Phone {
public:
    static constexpr float Frame = 1 / 60.0f;
    static constexpr int Pieces = 10;

    struct Setup {
        OpponentKind opponent = OpponentKind::LocalHotSeat;
        int localSlot = 0;
        std::array<PowerId, Pieces> powers{};      // one for each piece
        MatchPlan plan{};                          // all other settings
        std::function<void(MatchRunner&)> tune{};  // called before the runner is created
    };

    Phone();
    explicit Phone(const Setup& setup);

    std::vector<std::string> feedback;                              // messages shown to the player since the last shot
    std::vector<TurnResult> results;                                // of the shots made on this phone
    std::shared_ptr<TestLead> lead = std::make_shared<TestLead>();  // used unless the plan has its own
    World world;

    // --- access ---
    MatchRunner& Runner() const { return *runner; }
    MatchSimulation& Rules() const { return runner->Simulation(); }
    const MatchState& State() const { return runner->State(); }
    ArenaSetup& Arena() const { return *runner->arena; }
    PionView& Piece(int pionId) const { return *Arena().FindPion(pionId); }
    BallView& Ball() const { return *Arena().Ball(); }
    Vec2 At(int pionId) const;  // -1 is the ball

    // --- play ---
    void Step(float seconds = Frame);
    void Run(float seconds);
    bool RunUntil(const std::function<bool()>& done, float seconds);
    /// Starts the match if necessary, and waits for the first turn.
    void StartPlay();
    void Put(int pionId, Vec2 place);
    void PutBall(Vec2 place);
    /// Moves all other pieces to the side lines.
    void ClearPitch(std::initializer_list<int> staying);
    bool Shoot(int pionId, Vec2 direction, float power);
    /// Runs until the shot is over. The result is empty after a goal.
    TurnResult Settle();
    /// Passes turns until this side is aiming.
    void GiveTurnTo(int slot);

private:
    void Build(const Setup& setup);

    Ref<MatchRunner> runner;
};

}  // namespace Vorlane::Match::Runtime
