/*
 * Drives the settings window with simulated touches, then checks both the screen and the stored
 * values. The fixture's constructor signs in, opens the window and lets it settle, so each test
 * starts on a ready page.
 */
#include "ScreenFixture.h"
#include "engine/Preferences.h"
#include "social/SocialRoom.h"
#include "ui/SoundManager.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane {
namespace {

class SettingsTest : public ScreenTest {
protected:
    SettingsTest() {
        RegisterSocialWindows();
        SignIn();
        Windows::Open("settings");
        Wait(0.5f);
    }
};

TEST_F(SettingsTest, DraggedVolumeAppliesAndIsSaved) {
    // The label only identifies the row; the slider's handle is then searched in that row alone.
    const SceneObject& volume = Find("Effets sonores")->GetRect().ParentRect()->Object();
    const Vec2 middle = Middle(*volume.Find("Curseur")->Get<Rect>());
    InputSource::Touch(1, TouchPhase::Began, middle);
    Wait(0.02f);
    EXPECT_NEAR(SoundManager::Here().SFXVolume(), 0.5f, 0.01f);
    // At x = 0 the finger is at the screen's edge, so the slider stops at its minimum. That is
    // stored as 0.0001 and shown as "0 %".
    InputSource::Touch(1, TouchPhase::Moved, {0, middle.y});
    Wait(0.02f);
    InputSource::Touch(1, TouchPhase::Ended, {0, middle.y});
    Wait(0.02f);
    EXPECT_FLOAT_EQ(Preferences::Float("SFX"), 0.0001f);
    EXPECT_TRUE(Shows("0 %"));
}

TEST_F(SettingsTest, ReducedMotionTurnsFlashesOffButKeepsTheirSetting) {
    Tap("FLASHS ÉCRAN");
    EXPECT_TRUE(UiExperiencePreferences::ScreenFlashes());
    // Reduced motion only masks the flashes: switching it off again brings back the earlier
    // choice.
    Tap("MOUVEMENTS RÉDUITS");
    EXPECT_FALSE(UiExperiencePreferences::ScreenFlashes());
    Tap("FLASHS ÉCRAN");  // disabled: no effect
    Tap("MOUVEMENTS RÉDUITS");
    EXPECT_TRUE(UiExperiencePreferences::ScreenFlashes());
}

TEST_F(SettingsTest, LanguageChangesAtOnceAndIsSavedInTheProfile) {
    Tap("Deutsch");
    Wait(0.5f);
    EXPECT_TRUE(Shows("OPTIONEN"));
    EXPECT_EQ(The<DataManager>().ProfilActu()->LangueGames, LangueGames::German);
    EXPECT_FALSE(The<GameSave>().Unsent());
    Picture("settings-de");
}

}  // namespace
}  // namespace Vorlane
