/*
 * Prepares the home screen for tests with other players by writing accounts, ratings, friendships
 * and notices straight into the server's store. Arrive has to run first where the player is
 * involved, because it fills me, which Rate, Befriend and Send use. Befriend and Challenge refer
 * to others by name, which is also their id when Add created them.
 */
#pragma once
#include "ScreenFixture.h"
#include "base/Text.h"
#include "home/HomeRoom.h"
#include "player/CollectionService.h"
#include "protocol/MatchSearch.h"
#include "protocol/Social.h"
#include "ranked/RankedRoom.h"
#include "server/Notices.h"
#include "server/Ratings.h"
#include "social/SocialRoom.h"

namespace Vorlane {

/// The home screen, with other players on the server.
class People : public ScreenTest {
protected:
    People() {
        Scenes::Register("Navigation", BuildNavigation);
        RegisterHomeWindows();
        RegisterSocialWindows();
        RegisterRankedWindows();
    }
    void Arrive() {
        SignIn();
        me = The<BackendSession>().UserId();
        Scenes::Load("Navigation");
        Wait(1);
    }

    /// Adds a player whose id is the name.
    void Add(const std::string& name, int club = 1, int rating = 0) {
        server->Get()->Do([&](Work& work) {
            work.store.Run(
                "INSERT INTO accounts (id, name, name_folded, team_id, created, seen) VALUES (?, ?, ?, ?, 0, 0)", name,
                name, ToLower(name), club);
            // A rating of 0 writes none at all, so the account remains a player without ranked
            // games.
            if (rating > 0) Ratings::Set(work, name, {.rating = rating, .games = 9});
        });
    }
    void Rate(int rating) {
        server->Get()->Do([&](Work& work) {
            Ratings::Set(work, me, {.rating = rating, .games = 41, .wins = 24, .draws = 6, .losses = 11});
        });
    }
    void AddLadder() {
        const char* names[] = {"Nkwenti",  "Fatou_D", "Baobab77", "Kwame.XI", "Imani",  "Sekou_9",
                               "Ayo_Star", "Makeda",  "Tiko",     "Lindiwe",  "Zuri-K", "Abeni"};
        int rating = 1912, club = 3;
        for (const char* name : names) {
            // Ratings fall by 37 while above 1800 and by 22 afterwards: 1912, 1875, 1838, 1801,
            // 1764, 1742 and so on. The remainder keeps clubs between 1 and 12, starting with 4
            // and going on with 1 after 12.
            Add(name, club++ % 12 + 1, rating);
            rating -= rating > 1800 ? 37 : 22;
        }
    }
    void Befriend(const std::string& name, FriendState state, bool online = false) {
        // A friendship is stored once from each side. A request has to be mirrored, so Asked here
        // is AskedBy there; other states are the same for both.
        const int theirs = state == FriendState::Asked     ? int(FriendState::AskedBy)
                           : state == FriendState::AskedBy ? int(FriendState::Asked)
                                                           : int(state);
        server->Get()->Do([&](Work& work) {
            work.store.Run("INSERT INTO friends VALUES (?, ?, ?, NULL)", me, name, int(state));
            work.store.Run("INSERT INTO friends VALUES (?, ?, ?, NULL)", name, me, theirs);
        });
        // An open live connection makes the friend count as online; its two callbacks ignore
        // whatever the server sends.
        if (online) server->Get()->Live().Open(name, name, {[](std::string) {}, [](std::string) {}});
    }
    void Challenge(const std::string& from) {
        Send(NoticeCode::Challenge, "", ToJson(FriendInviteMessage{"match-" + from, from, from, 4}));
    }
    void Send(NoticeCode code, const std::string& subject, const std::string& content) {
        server->Get()->Do([&](Work& work) { SendNotice(work, me, code, subject, content); });
        // Gives the notice a moment to reach the game before the test looks at the screen.
        Wait(0.1f);
    }

    std::string me;
};

}  // namespace Vorlane
