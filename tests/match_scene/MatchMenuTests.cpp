/*
 * Opens the pause menu over a running match and checks what it does to the clocks, the settings
 * and the score. Begin registers the windows, builds a phone with the wanted opponent, attaches
 * the menu to its runner and starts play. Press then clicks a button by its object name and lets
 * half a second pass. Tests that go through several matches first drop the entered world and then
 * the phone, because the first refers to the second. The kind of opponent decides most outcomes:
 * against a remote player, time goes on and a forfeit is left to the lead.
 */
#include "engine/InputSource.h"
#include "engine/Time.h"
#include "match_hud/MatchMenu.h"
#include "match_scene/MatchFixture.h"
#include "ui/SoundManager.h"
#include "ui/UiExperiencePreferences.h"
#include "ui/Window.h"

namespace Vorlane::Match::Runtime {
namespace {

class MenuTest : public testing::Test {
protected:
    void Begin(OpponentKind opponent = OpponentKind::Ai) {
        // The menu opens its windows by name, so both names must be registered before a test opens
        // one.
        Windows::Register<MatchMenuWindow>(MatchMenu::WindowName);
        Windows::Register<ForfeitWindow>(MatchMenu::ForfeitName);
        phone.emplace(Phone::Setup{.opponent = opponent});
        here.emplace(phone->world);
        menu = &MatchMenu::Ensure(phone->Runner());
        phone->StartPlay();
    }
    void Press(const char* name) {
        // The results of both lookups are used unchecked: the named button has to exist at this
        // moment, so its window must be open already.
        Scenes::Find(name)->Get<Button>()->Click();
        phone->Run(0.5f);
    }

    std::optional<Phone> phone;
    // Members are destroyed in reverse order, so this one, which refers to the phone's world, goes
    // before the phone.
    std::optional<World::Use> here;
    MatchMenu* menu = nullptr;
};

TEST_F(MenuTest, StopsTheClocksWhileItIsOpen) {
    Begin();
    const float left = phone->State().turnTimeRemaining;
    menu->Open();
    phone->Run(3);
    EXPECT_TRUE(menu->IsOpen());
    // This compares exactly: not even one frame of the three seconds may be taken from the turn.
    EXPECT_EQ(phone->State().turnTimeRemaining, left);
    Press("Bouton Abandonner");
    // Going back closes the topmost window, here the question whether to give up. With no window
    // open, the same key opens the menu, as the end of this test checks.
    InputSource::Back();
    phone->Run(0.5f);
    EXPECT_TRUE(menu->IsOpen()) << "only the question was closed";
    Press("Bouton Reprendre");
    EXPECT_FALSE(menu->IsOpen());
    EXPECT_EQ(Time::Scale(), 1);
    InputSource::Back();
    phone->Step();
    EXPECT_TRUE(menu->IsOpen());
}

TEST_F(MenuTest, PausesWhileAnotherWindowHasTheFocus) {
    for (const OpponentKind opponent : {OpponentKind::Ai, OpponentKind::Remote}) {
        // Begin replaces the phone, so the world must be left before the phone that owns it is
        // gone.
        here.reset();
        phone.reset();
        Begin(opponent);
        if (opponent == OpponentKind::Remote) phone->lead->leave = [] {};
        InputSource::Focus(false);
        phone->Run(0.5f);
        EXPECT_EQ(menu->IsOpen(), opponent == OpponentKind::Ai) << "an online match goes on";
        // The focus is set through a static call and would otherwise still be missing in the next
        // round.
        InputSource::Focus(true);
    }
}

TEST_F(MenuTest, ChangesVolumesAndSettings) {
    using Options = UiExperiencePreferences;
    Begin();
    menu->Open();
    phone->Run(0.5f);
    // The settings are held as functions and not as values, so that they are read afresh after a
    // press.
    const std::pair<const char*, bool (*)()> switches[]{{"Vibrations", Options::Haptics},
                                                        {"Secousses", Options::CameraShake},
                                                        {"Émotes adverses", Options::OpponentEmotes},
                                                        {"Mode économique", Options::EnergySaving},
                                                        {"Flashs écran", Options::ScreenFlashes},
                                                        {"Mouvements réduits", Options::ReducedMotion}};
    for (const auto& [name, isOn] : switches) {
        const bool before = isOn();
        Press(name);
        EXPECT_NE(isOn(), before) << name;
        // The second press checks the way back and also leaves the stored preference as it was
        // found.
        Press(name);
        EXPECT_EQ(isOn(), before) << name;
    }
    const SceneObject& window = Windows::Top()->Object();
    // Both sliders have the same name, so the search has to start from the row that holds the
    // wanted one.
    window.FindDeep("Musique")->Find("Curseur")->Get<Slider>()->Set(0.25f);
    window.FindDeep("Effets")->Find("Curseur")->Get<Slider>()->Set(0.75f);
    EXPECT_FLOAT_EQ(SoundManager::Here().MusicVolume(), 0.25f);
    EXPECT_FLOAT_EQ(SoundManager::Here().SFXVolume(), 0.75f);
}

TEST_F(MenuTest, ForfeitsForTheSideThatAsks) {
    struct Case {
        OpponentKind opponent;
        int turn;
        std::array<int, 2> before, after;
    };
    // Against the AI, the human in slot 0 gives up even during the turn of slot 1, hence 0-3. At a
    // shared phone, the side whose turn it is gives up, hence 3-0. A score of 1-5 is already lost
    // by more than that and stays.
    for (const Case& c : {Case{OpponentKind::Ai, 1, {0, 0}, {0, 3}},
                          {OpponentKind::Ai, 0, {1, 5}, {1, 5}},
                          {OpponentKind::LocalHotSeat, 1, {0, 0}, {3, 0}}}) {
        here.reset();
        phone.reset();
        Begin(c.opponent);
        phone->GiveTurnTo(c.turn);
        phone->Rules().SetScores(c.before[0], c.before[1]);
        menu->Forfeit();
        EXPECT_EQ(phone->State().scores, c.after);
        EXPECT_EQ(phone->State().phase, MatchPhase::Finished);
        EXPECT_FALSE(menu->MenuButton()->Object().Active());
    }
}

TEST_F(MenuTest, NamesWhoGivesUpAtASharedPhone) {
    for (bool afterGoal : {false, true}) {
        here.reset();
        phone.reset();
        Begin(OpponentKind::LocalHotSeat);
        // After this goal the loser is slot 1, even though the kickoff hasn't been taken yet. The
        // winner's single goal becomes 3, so the score ends at 3-0 and not at 4-0.
        if (afterGoal) phone->Rules().RegisterGoal(0, 2);  // slot 1 kicks off
        menu->Open();
        phone->Run(0.5f);
        Press("Bouton Abandonner");
        // The label is read before the forfeit, while the match still stands as the question
        // describes it.
        const std::string loser = phone->Runner().Context().GetDisplayLabel(afterGoal ? 1 : 0);
        const SceneObject& window = Windows::Find(MatchMenu::ForfeitName)->Object();
        EXPECT_TRUE(window.FindDeep("Avertissement")->Get<Label>()->Text().starts_with(loser));
        menu->Forfeit();
        EXPECT_EQ(phone->State().scores, afterGoal ? (std::array{3, 0}) : (std::array{0, 3}));
    }
}

TEST_F(MenuTest, LetsTheLeadEndAnOnlineMatch) {
    Begin(OpponentKind::Remote);
    int asked = 0;
    phone->lead->leave = [&] { ++asked; };
    menu->Open();
    phone->Run(0.5f);
    EXPECT_EQ(Time::Scale(), 1) << "the other player doesn't wait";
    menu->Forfeit();
    // The match goes on until the lead ends it, so a second request is possible here and must not
    // reach the lead again.
    menu->Forfeit();
    EXPECT_EQ(asked, 1);
    EXPECT_TRUE(phone->State().IsRunning());
}

}  // namespace
}  // namespace Vorlane::Match::Runtime
