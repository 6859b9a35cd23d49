/*
 * Tests how the profile and a match exchange data, without loading a match scene: the bridge
 * builds its context from the profile, then writes the result back.
 */
#include "ScreenFixture.h"
#include "match_scene/MatchLaunchRequest.h"
#include "match_setup/ProfileMatchBridge.h"

using namespace Vorlane;

namespace {

class MatchBridge : public ScreenTest {
protected:
    MatchBridge() {
        // The request is static and could remain from an earlier test.
        Match::Runtime::MatchLaunchRequest::CancelPending();
        SignIn();
    }
    ProfileData& Mine() { return *The<DataManager>().ProfilActu(); }
    ProfileMatchBridge bridge;
};

}  // namespace

TEST_F(MatchBridge, CountsOnlyMatchesAgainstSomebody) {
    // An opponent id of 0 means nobody. Both rounds share one profile, so the count must stay 0
    // and then become 1.
    for (int opponent : {0, 7}) {
        Mine().rencontresActuel = {.team1Id = 2, .team2Id = opponent};
        ASSERT_TRUE(bridge.BuildContext());
        bridge.OnMatchCompleted({.result = Match::MatchResult::Win});
        EXPECT_EQ(Mine().stats.NbrPlayerGames, opponent ? 1 : 0);
    }
}

TEST_F(MatchBridge, ShowsOnlyPicturesOfThisGameAsAvatar) {
    const auto outside = std::filesystem::temp_directory_path() / ("avatar-" + NewGuid() + ".png");
    const auto inside = folder / "avatar.png";
    // The third path begins with the game's folder but leaves it through "..", so comparing only
    // the beginning of a path would wrongly accept it.
    for (const auto& [path, shown] :
         {std::pair{outside, false}, {inside, true}, {folder / ".." / outside.filename(), false}}) {
        if (!std::filesystem::exists(path)) Display::SavePng(path.string(), Image32(8, 8, {250, 240, 90, 255}));
        Mine().avatarPath = path.string();
        EXPECT_EQ(bridge.TryGetAvatar(0, {}) != nullptr, shown) << path;
    }
    std::filesystem::remove(outside);
}
