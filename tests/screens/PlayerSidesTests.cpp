/*
 * Checks with a signed-in player that a saved win reaches the profile's counters, and that a photo
 * is shown only when its file lies in the game's own folder.
 */
#include "ScreenFixture.h"
#include "match_setup/MatchSetup.h"
#include "match_setup/PlayerSides.h"

using namespace Vorlane;

namespace {

class PlayersMatches : public ScreenTest {
protected:
    PlayersMatches() { SignIn(); }
    ProfileData& Mine() { return *The<DataManager>().ProfilActu(); }
};

}  // namespace

TEST_F(PlayersMatches, AreCountedInTheProfile) {
    SaveMatchResult({.result = Match::MatchResult::Win});
    EXPECT_EQ(Mine().stats.NbrPlayerGames, 1);
    EXPECT_EQ(Mine().stats.NbrWin, 1);
}

TEST_F(PlayersMatches, UseOnlyPhotosInTheGamesFolder) {
    const auto outside = std::filesystem::temp_directory_path() / ("avatar-" + NewGuid() + ".png");
    const auto inside = folder / "avatar.png";
    // The third path climbs out of the folder to the same file as the first, so comparing only the
    // beginnings of paths would wrongly accept it.
    for (const auto& [path, shown] :
         {std::pair{outside, false}, {inside, true}, {folder / ".." / outside.filename(), false}}) {
        if (!std::filesystem::exists(path)) Display::SavePng(path.string(), Image32(8, 8, {250, 240, 90, 255}));
        Mine().avatarPath = path.string();
        EXPECT_EQ(PlayerSides::Own().photo != nullptr, shown) << path;
    }
    std::filesystem::remove(outside);
}
