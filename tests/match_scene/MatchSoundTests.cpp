/*
 * Listens to the names of the sounds that a match plays and counts them. The fixture puts the
 * audio bridge next to the runner and collects each key that the sound manager reports, so a test
 * drives the match and then asks how often a key was heard. Counts grow over the whole test and
 * are not reset between steps.
 */
#include <algorithm>

#include "engine/Time.h"
#include "match_fx/MatchAudioBridge.h"
#include "match_scene/LoadingCurtain.h"
#include "match_scene/MatchFixture.h"
#include "match_scene/MatchImpact.h"
#include "ui/SoundManager.h"

namespace Vorlane::Match::Runtime {
namespace {

class MatchSoundTest : public testing::Test {
protected:
    MatchSoundTest() {
        phone.Runner().AddSibling<MatchAudioBridge>();
        SoundManager::Here().Played.Add([this](std::string_view key) { heard.emplace_back(key); });
    }
    // Whole keys are compared, so "countdown" doesn't include "countdown_go".
    long Count(std::string_view key) const { return std::ranges::count(heard, key); }
    /// Several contacts at once, as on a crowded pitch.
    void Touch(float strength, bool ball, bool scenery) {
        for (int i = 0; i < 5; ++i) phone.Runner().Shot().ReportImpact({Vec3(0), strength, nullptr, ball, scenery});
    }

    Phone phone;
    World::Use here{phone.world};
    std::vector<std::string> heard;
};

TEST_F(MatchSoundTest, AMatchIsHeardFromCountdownToShot) {
    phone.StartPlay();
    phone.Step();
    EXPECT_EQ(Count("countdown"), 2);  // one per second in 1.5 s
    EXPECT_EQ(Count("whistle_start"), 1);
    EXPECT_EQ(Count("turn"), 1);
    phone.Run(10);
    // One second of warning has begun when about 5 of the 15 are left. Two seconds later, with
    // about 3 left, the ticks for 5, 4 and 3 have been heard.
    EXPECT_EQ(Count("warning"), 1) << "of a turn of 15 s, the last 5 tick";
    phone.Run(2);
    EXPECT_EQ(Count("warning"), 3);
    phone.Shoot(2, {1, 0}, 0.2f);
    EXPECT_EQ(Count("flick"), 1);
    phone.Runner().Shot().ReportFoul(0);
    EXPECT_EQ(Count("whistle_foul"), 1);
}

TEST_F(MatchSoundTest, TheCountdownWaitsForTheCurtain) {
    // Holding the time scale at 0 stands for the curtain: frames go by but no game time, so the
    // countdown can't advance.
    auto curtain = TimeScale::Hold(&phone.Runner(), 0);
    phone.Runner().StartMatch();
    for (int frame = 0; frame < 60; ++frame) phone.Step();
    EXPECT_EQ(Count("countdown"), 0);
    curtain.Release();
    phone.Step();
    phone.Step();
    EXPECT_EQ(Count("countdown"), 1);
}

/// Behind the loading screen, the countdown is silent. It ends when the server starts the first turn.
TEST_F(MatchSoundTest, AnOnlineMatchIsCountedInOnceItIsSeen) {
    phone.Rules().externalClock = true;
    // As long as the lead lets nobody act, the turn hasn't been given, even when the countdown is
    // over.
    phone.lead->mayAct = [](int) { return false; };
    LoadingCurtain::Show();
    phone.Runner().StartMatch();
    // This is longer than the countdown of 1.5 seconds, so it would have been heard if the curtain
    // didn't silence it.
    phone.Run(2);
    EXPECT_EQ(Count("countdown"), 0);
    LoadingCurtain::Hide(0);
    ASSERT_TRUE(phone.RunUntil([&] { return Count("countdown") == 2; }, 2));
    EXPECT_EQ(Count("turn"), 0) << "the server hasn't given it";
    phone.lead->mayAct = [](int) { return true; };
    // The turn is announced first, and the whistle follows a moment later so that the two can be
    // told apart.
    phone.Run(0.2f);
    EXPECT_EQ(Count("turn"), 1);
    EXPECT_EQ(Count("whistle_start"), 0) << "both at once would be one noise";
    phone.Run(0.3f);
    EXPECT_EQ(Count("countdown_go"), 1);
    EXPECT_EQ(Count("whistle_start"), 1);
}

TEST_F(MatchSoundTest, ManyContactsMakeOneSound) {
    phone.StartPlay();
    struct Case {
        float strength;
        bool ball, scenery;
        const char* key;
        long times;
    };
    // Five contacts at 0.11 are too weak to be heard, and five at 0.5 make one sound. A ball that
    // hits scenery sounds like a wall and not like a kick.
    for (const Case& c : {Case{0.11f, true, false, "frappe_ballon", 0},
                          {0.5f, true, false, "frappe_ballon", 1},
                          {0.5f, true, true, "wall", 1},
                          {0.5f, false, false, "hit_cap", 1}}) {
        Touch(c.strength, c.ball, c.scenery);
        EXPECT_EQ(Count(c.key), c.times) << c.key << " " << c.strength;
        // This pause separates the cases, so that the sounds of one don't hold back those of the
        // next.
        phone.Run(0.1f);
    }
}

}  // namespace
}  // namespace Vorlane::Match::Runtime
