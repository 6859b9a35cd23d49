/*
 * Sets the server's minimum version to 9.0.0 and tries five ways into an online match: searching,
 * the search window opened directly, a cup match, sending a challenge and accepting one. Each must
 * end at the update window, with its message shown. The attempts share one fixture, so the check
 * closes all windows before the next begins.
 */
#include "PeopleFixture.h"
#include "cups/CupsRoom.h"
#include "online/OnlineRoom.h"
#include "online/UpdateWindow.h"
#include "player/TournamentService.h"

using namespace Vorlane;

namespace {

class OldVersion : public People {
protected:
    OldVersion() {
        InstallOnlinePlay();
        RegisterCupWindows();
        Arrive();
        server->Hook("settings", R"({"versions":{"minimum":"9.0.0"}})");
    }
    void Open(const char* window, const std::string& about = "") {
        Windows::Open(window, about);
        Wait(1);
    }
    void ExpectUpdateDemanded(const std::string& way) {
        SCOPED_TRACE(way);
        Wait(0.6f);
        const Window* update = Windows::Top();
        ASSERT_TRUE(update && update->Name() == UpdateWindow::Name);
        EXPECT_TRUE(Shows("Mise à jour obligatoire pour jouer en ligne.")) << "no other error may be shown";
        // The window has to cover even toasts, or another error could hide it.
        EXPECT_GT(update->Get<Canvas>()->Order(), Layers::Toast);
        Picture("update-" + way);
        Windows::CloseAll();
        Wait(4);
    }
};

}  // namespace

TEST_F(OldVersion, MustUpdateBeforeEveryOnlineMatch) {
    Open("ranked");
    Press("Bouton Chercher");
    ExpectUpdateDemanded("search");

    Windows::Open("search");
    ExpectUpdateDemanded("next-match");

    auto& tournaments = The<TournamentService>();
    ASSERT_TRUE(Finish(tournaments.Refresh()));
    // A cup against the computer alone must ask for the update too.
    const std::string cup = std::ranges::find_if(tournaments.Current().tournaments, &Tournament::cpu_only)->id;
    ASSERT_TRUE(Finish(tournaments.Join(cup)));
    Open("cup", cup);
    Tap("MATCH SUIVANT");
    ExpectUpdateDemanded("cup");

    Add("Kofi");
    Befriend("Kofi", FriendState::Friends, true);
    Open("friends");
    Tap("DÉFIER");
    ExpectUpdateDemanded("challenge");

    Challenge("Kofi");
    Wait(2);
    Tap("ACCEPTER");
    ExpectUpdateDemanded("challenged");
}
