/*
 * Puts a signed-in player among other accounts, whose requests, notices and challenges are made on
 * the test server, and checks what the friends list, the notifications and the challenge window
 * show. Tests with windows call Arrive first, then change the server's data and wait until the
 * phone has noticed. Many waits are chosen around a time limit, such as the expiry of a
 * confirmation or a challenge, so changing one can make a test check something else.
 */
#include "PeopleFixture.h"
#include "online/OnlinePlay.h"
#include "player/Wallet.h"
#include "server/Challenges.h"
#include "server/Wallets.h"
#include "social/FriendsWindow.h"
#include "social/NoticeText.h"
#include "ui/Badges.h"
#include "ui/SoundManager.h"

using namespace Vorlane;

namespace {

class Friends : public People {
protected:
    // Reads the player's own side of the relation from the database, whatever the window shows; -1
    // means that there is no row.
    int StateOf(const std::string& other) {
        int state = -1;
        server->Get()->Do([&](Work& work) {
            state = work.store.Value<int>("SELECT state FROM friends WHERE account = ? AND other = ?", me, other)
                        .value_or(-1);
        });
        return state;
    }
    // Finds a button in the row of one friend, or null if the row or the button doesn't exist. The
    // callers click at once, so the list must have been built before.
    static Button* ButtonOf(const std::string& name, const char* which) {
        SceneObject* row = Windows::Top()->Object().FindDeep("Ami " + name);
        SceneObject* button = row ? row->FindDeep(which) : nullptr;
        return button ? button->Get<Button>() : nullptr;
    }
};

using Notifications = People;

}  // namespace

TEST_F(Friends, AreSortedByStateThenName) {
    Arrive();
    Windows::Open("friends");
    Wait(0.5f);
    EXPECT_TRUE(Shows("Aucun ami pour le moment. Ajoute un joueur par son pseudo."));
    Picture("friends-empty");
    for (const char* name : {"bob", "Alice", "carl", "dan", "eve", "adam", "<b>Zoe"}) Add(name);
    Befriend("bob", FriendState::Friends, true);
    Befriend("Alice", FriendState::Friends);
    Befriend("carl", FriendState::AskedBy);
    Befriend("dan", FriendState::Asked);
    Befriend("eve", FriendState::Blocked);
    Befriend("<b>Zoe", FriendState::Friends, true);
    Befriend("adam", FriendState::Friends, true);
    Wait(11);  // an open list is refreshed every few seconds
    std::vector<std::string> names;
    for (const FriendEntry& entry : FriendsWindow::Sorted(The<FriendsService>().Current().friends))
        names.push_back(entry.username);
    // Carl's request comes first, then the friends set with true, then Alice, then Dan, whose
    // answer is pending; Eve is blocked and left out. Names are sorted within a group, and "<"
    // comes before the letters, so "<b>Zoe" precedes "adam".
    EXPECT_EQ(names, (std::vector<std::string>{"carl", "<b>Zoe", "adam", "bob", "Alice", "dan"}));
    EXPECT_TRUE(Shows("<b>Zoe")) << "names are text, never tags";
    EXPECT_FALSE(Shows("eve"));
    Picture("friends");
}

TEST_F(Friends, AreAddedAndRemoved) {
    Arrive();
    Add("Zola");
    Add("Kofi");
    Befriend("Zola", FriendState::AskedBy);
    Windows::Open("friends");
    Wait(0.5f);
    ButtonOf("Zola", "Bouton principal")->Click();
    Wait(0.5f);
    EXPECT_EQ(StateOf("Zola"), int(FriendState::Friends));

    Button* remove = ButtonOf("Zola", "Bouton second");
    remove->Click();
    remove->Click();  // a double tap must not confirm
    Wait(0.5f);
    EXPECT_TRUE(Shows("CONFIRMER ?"));
    Picture("friends-confirm");
    Wait(3);
    EXPECT_TRUE(Shows("Retirer")) << "the confirmation has expired";
    EXPECT_EQ(StateOf("Zola"), int(FriendState::Friends));
    // The first tap only asks for confirmation, as the earlier one has expired. The tap half a
    // second later is no longer taken for a double tap and confirms.
    ButtonOf("Zola", "Bouton second")->Click();
    Wait(0.5f);
    // The answer takes 1 s: after 0.5 s the spinner is still there, after 1.5 s the removal is
    // done.
    server->Hook("delay", R"({"procedure":"friend_remove","seconds":1})");
    ButtonOf("Zola", "Bouton second")->Click();
    Wait(0.5f);
    EXPECT_FALSE(Shows("CONFIRMER ?")) << "a spinner replaces the text";
    Wait(1);
    EXPECT_EQ(StateOf("Zola"), int(FriendState::Blocked)) << "who was removed can't ask again";

    auto* field = Windows::Top()->Object().FindDeep("Pseudo")->Get<InputField>();
    // The order matters: " kofi " finds Kofi despite the spaces and the small letter, and only
    // thereby is "Kofi" already in the list in the last round.
    for (const auto& [typed, answer] : {std::pair{"   ", "Entre le pseudo de ton ami."},
                                        {"nobody", "Aucun joueur ne porte ce pseudo."},
                                        {" kofi ", "Invitation envoyée."},
                                        {"Kofi", "Ce joueur est déjà dans ta liste."}}) {
        field->SetText(typed);
        Press("Ajouter");
        Wait(0.5f);
        EXPECT_TRUE(Shows(answer)) << typed;
    }
    EXPECT_EQ(StateOf("Kofi"), int(FriendState::Asked));
}

TEST_F(Friends, ShowWhyARequestIsRefused) {
    Arrive();
    Windows::Open("friends");
    Wait(0.5f);
    const auto ask = [&](const std::string& name) {
        Windows::Top()->Object().FindDeep("Pseudo")->Get<InputField>()->SetText(name);
        Press("Ajouter");
        Wait(0.5f);
    };
    Add("Kofi");
    // Removing Kofi each time makes the next invitation a new one. The message is checked after
    // the loop, so the limit must be reached by the fourth round.
    for (int time = 0; time < 4; ++time) {
        The<FriendsService>().Remove("Kofi");
        Wait(0.5f);
        ask("Kofi");
    }
    EXPECT_TRUE(Shows("Trop d'invitations. Réessaie plus tard."));
    // A hundred friends fill the list. Tiko was never invited, so the answer must name the full
    // list and not the number of invitations.
    for (int i = 0; i < 100; ++i) {
        Add("Ami" + std::to_string(i));
        Befriend("Ami" + std::to_string(i), FriendState::Friends);
    }
    Add("Tiko");
    ask("Tiko");
    EXPECT_TRUE(Shows("Ta liste d'amis est pleine."));
}

TEST_F(Friends, ArentBlamedForALostConnection) {
    Arrive();
    Add("Zola");
    Befriend("Zola", FriendState::Friends, true);
    Windows::Open("friends");
    Wait(0.5f);
    server->Hook("down", R"({"seconds":20})");
    ButtonOf("Zola", "Bouton principal")->Click();
    // Looks once a second instead of after a fixed time, because the message comes only when the
    // attempts to connect have ended.
    for (int second = 0; second < 20 && !Shows("Connexion impossible."); ++second) Wait(1);
    EXPECT_TRUE(Shows("Connexion impossible."));
}

TEST_F(Notifications, ShowNewNotices) {
    Arrive();
    EXPECT_EQ(Badges::Of("notifications"), "");
    // The prize is booked before its notice is sent, so the wallet must already show the coins
    // when the player reads of them.
    server->Get()->Do([&](Work& work) { Wallets::Earn(work, me, {.pieces = 1200, .billets = 3}, "league", "dunes"); });
    Send(NoticeCode::TournamentEnded, "", R"({"title":"Coupe des Dunes","rank":4,"billets":3,"pieces":1200})");
    EXPECT_EQ(The<Wallet>().BalanceOf(Pay::Pieces), 1200) << "the prize isn't there yet";
    // 7400 s are 2 h 3 min 20 s, which the first notice must show as 2 h.
    Wait(7400);
    Send(NoticeCode::RewardReady, "Coupe des Dunes", R"({"billets":3,"pieces":1200})");
    Send(NoticeCode::FriendRequest, "", R"({"username":"<size=900%>Zola","from_id":"z","from":"<size=900%>Zola"})");
    EXPECT_EQ(Badges::Of("notifications"), "3");
    Windows::Open("notifications");
    Wait(0.5f);
    // Opening the window is enough to mark all three as seen.
    EXPECT_EQ(Badges::Of("notifications"), "");
    EXPECT_TRUE(Shows("<size=900%>Zola veut devenir ton ami."));
    EXPECT_TRUE(Shows("Tournoi « Coupe des Dunes » : tu finis 4e et gagnes 3 billets + 1 200 pièces !"));
    EXPECT_TRUE(Shows("Il y a 2 h"));
    Picture("notifications");
    Press("Bouton Fermer");
    Wait(0.5f);
    EXPECT_FALSE(Windows::Top());
}

TEST_F(Notifications, CanBePressedWhileAnotherOneAges) {
    Arrive();
    Send(NoticeCode::FriendRequest, "", R"({"from":"Zola"})");
    Wait(40);
    Send(NoticeCode::FriendRequest, "", R"({"from":"Kofi"})");
    Windows::Open("notifications");
    Wait(1);
    const Vec2 button = Middle(Find("VOIR")->GetRect());  // Kofi's, since the newest comes first
    InputSource::Touch(1, TouchPhase::Began, button);
    Wait(0.1f);
    // Moves the clock without drawing 30 s of frames. Zola's notice is now about 71 s old and
    // changes to "1 min", while Kofi's, at about 31 s, keeps its text.
    now += 30;
    Finish(The<NoticeService>().Refresh());
    Wait(0.1f);
    ASSERT_TRUE(Shows("Il y a 1 min") && Shows("À l'instant"));
    // The finger is lifted where it went down. If the refresh had replaced Kofi's row, the press
    // would be lost and the friends window wouldn't open.
    InputSource::Touch(1, TouchPhase::Ended, button);
    Wait(0.5f);
    EXPECT_TRUE(Windows::Find("friends"));
}

TEST_F(Notifications, ChallengesWaitUntilARevealIsOver) {
    class Reveal : public Window {
        Frame GetFrame() const override { return {.form = Form::Screen}; }
        // This is the only difference from Board that matters here: it holds challenges back until
        // the window has closed.
        bool DelaysNotices() const override { return true; }
        void Build(Rect&) override {}
    };
    class Board : public Window {
        Frame GetFrame() const override { return {.form = Form::Screen}; }
        void Build(Rect&) override {}
    };
    Windows::Register<Reveal>("reveal");
    Windows::Register<Board>("board");
    Arrive();
    std::vector<std::string> heard;
    SoundManager::Here().Played.Add([&](std::string_view sound) { heard.emplace_back(sound); });
    Windows::Open("board");
    Wait(0.5f);
    Challenge("Abeni");
    Wait(0.5f);
    EXPECT_EQ(Windows::Top()->Name(), "challenge") << "such a window doesn't delay it";
    EXPECT_EQ(heard, std::vector<std::string>{"ClickButtonsExceptGame"});
    Windows::CloseAll();
    Wait(0.5f);

    Windows::Open("reveal");
    Wait(0.5f);
    Challenge("Kofi_10");
    // Four times as long as the challenge needed above the board, so it is being held back and not
    // just late.
    Wait(2);
    EXPECT_EQ(Windows::Top()->Name(), "reveal");
    Windows::Top()->Close();
    Wait(1);
    ASSERT_TRUE(Windows::Top());
    EXPECT_EQ(Windows::Top()->Name(), "challenge");
    EXPECT_TRUE(Shows("Kofi_10 te défie !"));
    Picture("challenge");
    // Longer than a challenge is valid: the window must close by itself and leave a notice of the
    // missed challenge.
    Wait(80);
    EXPECT_FALSE(Windows::Top()) << "it has expired";
    Windows::Open("notifications");
    Wait(0.5f);
    EXPECT_TRUE(Shows("Défi manqué de Kofi_10."));
}

TEST_F(Notifications, LateChallengesAreOld) {
    Arrive();
    // Only the live messages are late. The challenge reaches the phone after 100 s, when it has
    // expired, and must appear as missed.
    server->Hook("delay", R"({"procedure":"live","seconds":100})");  // the phone sleeps
    Challenge("Kofi_10");
    Wait(101);
    Windows::Open("notifications");
    Wait(0.5f);
    EXPECT_TRUE(Shows("Défi manqué de Kofi_10."));
}

TEST_F(Notifications, ChallengeStaysOpenIfAcceptingFails) {
    Arrive();
    Challenge("Kofi_10");
    Wait(1);
    ASSERT_TRUE(Shows("Kofi_10 te défie !"));
    server->Hook("down", R"({"seconds":20})");
    Press("Accepter");
    // The server stays down for 20 s, so after 14 s the acceptance has failed for want of a
    // connection. That must not be reported as an invalid challenge, and the button must work
    // again.
    Wait(14);
    EXPECT_TRUE(Shows("Kofi_10 te défie !"));
    EXPECT_FALSE(Shows("Ce défi n'est plus valable."));
    EXPECT_TRUE(Windows::Top()->Object().FindDeep("Accepter")->Get<Button>()->Interactable());
}

/// Two friends challenge each other at the same moment: one match answers both challenges.
TEST_F(Notifications, ChallengesDontOpenAfterTheirMatch) {
    Arrive();
    Add("Kofi_10");
    Befriend("Kofi_10", FriendState::Friends, true);
    std::string match;
    // Kofi's challenge is sent on the server first and its match id kept; the player's own
    // challenge follows before the phone has had a frame to react.
    server->Get()->Do([&](Work& work) { match = Challenges::Send(work, "Kofi_10", me); });
    The<OnlinePlay>().Challenge("Kofi_10", "Kofi_10");
    Wait(1);
    // Lets Kofi enter that very match, so both challenges end in it. After leaving, neither may
    // open a window.
    server->Hook("play", R"({"user":"Kofi_10","match":")" + match + R"(","script":"idle"})");
    Wait(1);
    ASSERT_TRUE(The<OnlinePlay>().InMatch());
    The<OnlinePlay>().Leave();
    Wait(2);
    EXPECT_FALSE(Windows::Top());
}

TEST_F(Notifications, AChallengeClosesWhenItsMatchIsCancelled) {
    Arrive();
    Add("Kofi_10");
    Befriend("Kofi_10", FriendState::Friends, true);
    std::string match;
    server->Get()->Do([&](Work& work) { match = Challenges::Send(work, "Kofi_10", me); });
    Wait(1);
    Press("Accepter");
    server->Hook("play", R"({"user":"Kofi_10","match":")" + match + R"(","script":"idle"})");
    while (!The<OnlinePlay>().InMatch()) Wait(0.1f);
    // The match has begun, but the challenge window must still be there, so that the page below
    // doesn't show through for a moment.
    Wait(0.2f);
    EXPECT_TRUE(Windows::Top()) << "until the loading screen covers it";
    The<OnlinePlay>().Leave();
    Wait(0.5f);
    EXPECT_FALSE(Windows::Top());
}

TEST_F(Notifications, ChallengesAreNeverAnsweredUnread) {
    Arrive();
    Challenge("Kofi_10");
    while (!Windows::Top()) Wait(0.02f);
    for (const char* button :
         {"Accepter", "Refuser", "Accepter"}) {  // taps and keys that were meant for the page below
        InputSource::Back();
        Wait(0.2f);
        // Taps at the button's place instead of calling Click, so the touch takes the same way as
        // a real finger.
        TapAt(Middle(*Windows::Top()->Object().FindDeep(button)->Get<Rect>()));
        Wait(0.2f);
        ASSERT_TRUE(Shows("Kofi_10 te défie !"));
        EXPECT_TRUE(Windows::Top()->Object().FindDeep("Accepter")->Get<Button>()->Interactable());
    }
    // The last tap came 1 s after the window was first seen and was still ignored. Back is pressed
    // after a further second without input and must now close it.
    Wait(0.8f);
    InputSource::Back();
    Wait(0.5f);
    EXPECT_FALSE(Windows::Top());
}

TEST(NoticeAge, IsRoundedDown) {
    // This test has no fixture to choose a language, so it sets the one its texts are written in.
    Texts::SetLanguage("FR");
    // The values lie at the edges of the units: 59.9 s isn't a minute yet, 3599 s are 59 min and
    // 86399 s are 23 h.
    for (const auto& [seconds, text] : {std::pair{59.9, "À l'instant"},
                                        {60.0, "Il y a 1 min"},
                                        {3599.0, "Il y a 59 min"},
                                        {86399.0, "Il y a 23 h"},
                                        {7 * 86400.0, "Il y a 7 j"}})
        EXPECT_EQ(NoticeText::Ago(seconds), text);
}
