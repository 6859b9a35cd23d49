/*
 * Tests the computer opponent inside a running scene: when and with which piece it shoots, what
 * board it hands to its planner and which emotes it answers with. Each test first calls Play,
 * which builds the phone, attaches the opponent's two components and records accepted shots and
 * delivered emotes. The tests then change the rules or the pitch directly, let simulated time pass
 * and read those records. The opponent is slot 1, with pieces 5 to 9.
 */
#include "engine/Texture.h"
#include "match_scene/AiEmoteReactions.h"
#include "match_scene/AiShotSource.h"
#include "match_scene/MatchFixture.h"
#include "match_scene/PitchModel.h"

namespace Vorlane::Match::Runtime {
namespace {

class Opponent : public testing::Test {
protected:
    // Has to come first in each test: phone is empty and both component pointers are null until
    // then. The tune callback runs during the setup, while the runner can still be extended. The
    // pointers refer to components of that runner, so they are of use only as long as phone lives.
    void Play(std::array<PowerId, Phone::Pieces> powers = {}) {
        phone.emplace(Phone::Setup{.opponent = OpponentKind::Ai, .powers = powers, .tune = [this](MatchRunner& runner) {
                                       ai = &runner.AddSibling<AiShotSource>();
                                       runner.aiSource = ai;
                                       reactions = &runner.AddSibling<AiEmoteReactions>();
                                       reactions->catalog = Catalog();
                                   }});
        phone->StartPlay();
        phone->Rules().ShotAccepted.Add([this](const ShotCommand& shot) { shots.push_back(shot); });
        phone->Runner().Emotes().Delivered.Add([this](const Emotes::EmoteMessage& m) { emotes.push_back(m); });
    }
    // One emote for each mood, so the id of a delivered emote tells which mood was chosen. The
    // pack is free, so no purchase has to be set up.
    static std::shared_ptr<const Emotes::EmoteCatalog> Catalog() {
        auto emote = [](const char* id, Emotes::EmoteMood moods) {
            auto made = std::make_shared<Emotes::EmoteDefinition>();
            made->id = id;
            made->moods = moods;
            made->frames = {Sprite::Make(id, Texture::FromImage(id, Image32(4, 4)))};
            return made;
        };
        auto pack = std::make_shared<Emotes::EmotePack>();
        pack->id = "pack";
        pack->freeByDefault = true;
        using enum Emotes::EmoteMood;
        pack->emotes = {emote("joy", Joie), emote("sorrow", Tristesse), emote("hello", Salut),
                        emote("hurry", Impatience)};
        auto catalog = std::make_shared<Emotes::EmoteCatalog>();
        catalog->packs = {pack};
        return catalog;
    }
    bool WaitForShot(float seconds) {
        // Only a new shot counts, not one from before the call. The result is false if the time
        // runs out.
        const size_t before = shots.size();
        return phone->RunUntil([&] { return shots.size() > before; }, seconds);
    }

    std::optional<Phone> phone;
    AiShotSource* ai = nullptr;
    AiEmoteReactions* reactions = nullptr;
    std::vector<ShotCommand> shots;
    std::vector<Emotes::EmoteMessage> emotes;
};

}  // namespace

TEST_F(Opponent, ThinksBeforeItShoots) {
    Play();
    reactions->onThinking.chance = 0;
    phone->GiveTurnTo(1);
    EXPECT_FALSE(WaitForShot(0.7f));
    // Time adds up over both calls: the shot falls between 0.7 and 1.1 seconds after the turn
    // began.
    EXPECT_TRUE(WaitForShot(0.4f));
    EXPECT_EQ(shots[0].playerSlot, 1);
}

TEST_F(Opponent, GivesUpATurnInWhichNobodyMayShoot) {
    Play();
    phone->GiveTurnTo(1);
    // Binds the opponent's whole side, so the turn can come back to slot 0 only by being given up.
    for (int id = 5; id < 10; ++id) phone->Rules().State().boundPions[id] = 1;
    EXPECT_TRUE(phone->RunUntil([&] { return phone->State().activeSlot == 0; }, 5));
    EXPECT_TRUE(shots.empty());
}

TEST_F(Opponent, ShootsWithThePieceWhosePowerItPaidFor) {
    Play({{{},
           {},
           {},
           {},
           {},
           PowerId::Eruption,
           PowerId::Eruption,
           PowerId::Eruption,
           PowerId::Eruption,
           PowerId::Eruption}});
    int caster = -1;
    // Remembers who paid for the power. The initial -1 fails the check below if none was armed.
    phone->Rules().PowerArmed.Add([&](const PowerCommand& command) { caster = command.pionId; });
    phone->GiveTurnTo(1);
    // Makes piece 8 a tempting shooter, so the planner's own favourite need not be the piece that
    // cast the power.
    phone->Put(8, {1.5f, 0.1f});  // right behind the ball
    ASSERT_TRUE(WaitForShot(12));
    EXPECT_GE(caster, 5);
    EXPECT_EQ(shots[0].pionId, caster);
}

TEST_F(Opponent, SeesThePitchAsItIs) {
    Play();
    phone->Rules().SetScores(2, 1);
    phone->PutBall({3, 1});
    ai->minPower = 0.01f;
    ai->maxPower = 0.03f;
    // The two boards differ in the score alone. One goal behind raises the attack weight by a
    // fifth and leaves the defence weight as it is.
    const AiBoard behind = ai->BuildBoard();
    phone->Rules().SetScores(1, 1);
    const AiBoard level = ai->BuildBoard();
    EXPECT_NEAR(behind.attackWeight, level.attackWeight * 1.2f, 1e-4f);
    EXPECT_EQ(behind.defenseWeight, level.defenseWeight);
    // Both powers were set below 0.05 and are raised to it, so the range shrinks to one value but
    // does not turn around.
    EXPECT_EQ(level.minPower, 0.05f);
    EXPECT_EQ(level.maxPower, 0.05f);
    EXPECT_EQ(level.goal, (AiPoint{-Pitch::HalfLength, 0})) << "the goal line";
    EXPECT_EQ(level.ownGoal, (AiPoint{Pitch::HalfLength, 0}));
    EXPECT_EQ(level.goalHalfWidth, Pitch::GoalHalfWidth);
    EXPECT_EQ(level.ball, (AiPoint{3, 1}));
    EXPECT_EQ(level.pieces.size(), size_t(Phone::Pieces));
}

TEST_F(Opponent, ReactsWithEmotes) {
    Play();
    for (auto* reaction : {&reactions->onScores, &reactions->onConcedes, &reactions->onPlayerOwnGoal,
                           &reactions->onPlayerEmote, &reactions->onPlayerSlow})
        reaction->chance = 1;
    // Equal limits leave no room for chance: each reaction comes after 0.2 seconds.
    reactions->shortestReaction = reactions->longestReaction = 0.2f;
    phone->GiveTurnTo(0);
    phone->Run(0.1f);
    // Waits for the opponent's next emote. Older ones are dropped first, and an empty text means
    // that none came within 4 seconds.
    auto next = [&] {
        emotes.clear();
        phone->RunUntil([&] { return !emotes.empty() && emotes.back().slot == 1; }, 4);
        return emotes.empty() ? "" : emotes.back().emoteId;
    };
    phone->Rules().SetScores(1, 0);
    EXPECT_EQ(next(), "sorrow");
    phone->Run(3);
    phone->Rules().SetScores(1, 1);  // an own goal of the player
    EXPECT_EQ(next(), "joy");
    phone->Run(3);
    // Nothing is changed before this one: the player simply has not shot, and the waiting itself
    // sets off the reaction.
    EXPECT_EQ(next(), "hurry");
}

TEST_F(Opponent, LeavesThePlayerHalfOfAShortTurnToo) {
    Play();
    reactions->onPlayerSlow.chance = 1;
    reactions->shortestReaction = reactions->longestReaction = 0;
    phone->Rules().State().matchTimeRemaining = 0;  // the last turns, which are shorter
    phone->Run(0.1f);
    phone->GiveTurnTo(0);
    const float length = phone->State().turnTimeRemaining;
    // Makes the test meaningful: half of a normal turn is longer than this whole turn, so a wait
    // measured by the normal length would never end in time.
    ASSERT_LT(length, phone->Runner().Config().turnDuration / 2);
    emotes.clear();
    phone->Run(length * 0.4f);
    EXPECT_TRUE(emotes.empty());
    // Now 60 percent of the turn has passed, after 40 percent without an emote, so the half lies
    // in between.
    phone->Run(length * 0.2f);
    EXPECT_FALSE(emotes.empty());
}

}  // namespace Vorlane::Match::Runtime
