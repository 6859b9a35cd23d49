/*
 * Runs the sound manager on a temporary folder of tiny WAV files and reads the outcome from its
 * audio sources, its Played event and the stored preferences. The fixture redirects Resources
 * before a test first asks for SoundManager::Here(). Time passes only through Pass, so a fade gets
 * no further until a test calls it.
 */
#include "ui/SoundManager.h"

#include <gtest/gtest.h>

#include <array>
#include <filesystem>
#include <fstream>
#include <set>

#include "base/Hash.h"
#include "engine/Preferences.h"
#include "engine/Resources.h"
#include "engine/World.h"

namespace Vorlane {
namespace {

class SoundManagerTests : public ::testing::Test {
protected:
    SoundManagerTests() {
        // The literal contains zero bytes, so its length must be given; without it the string
        // would end after the first five bytes.
        const std::string silence(
            "RIFF\x2c\0\0\0WAVEfmt \x10\0\0\0\x01\0\x01\0\x22\x56\0\0\x44\xac\0\0\x02\0\x10\0"
            "data\x08\0\0\0abcdefgh",
            52);
        for (const char* name : {"Music/home.wav", "Music/match.wav", "Voice/welcome.wav", "Voice/bye.wav"}) {
            const auto file = folder / "Audio" / name;
            std::filesystem::create_directories(file.parent_path());
            std::ofstream(file) << silence;
        }
        Resources::UseFolders(folder, folder / "data");
    }
    ~SoundManagerTests() override {
        Resources::UseFolders(before, data);
        std::filesystem::remove_all(folder);
    }

    AudioSource& Music() { return *Scenes::Find("SoundManager/Musique")->Get<AudioSource>(); }
    // Small steps take a fade through its intermediate volumes, as frames would.
    void Pass(float seconds) {
        for (float passed = 0; passed < seconds; passed += 0.05f) world.Step(0.05f);
    }

    // Initialised before the constructor's body redirects the folders, so they hold what the
    // destructor has to put back.
    const std::filesystem::path before = Resources::Folder(), data = Resources::DataFolder();
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("vorlane-sound-" + NewGuid());
    World world;
};

TEST_F(SoundManagerTests, FadesOneMusicOutAndTheNextIn) {
    auto& sounds = SoundManager::Here();
    sounds.PlayMusic("home", 1);
    Pass(1.1f);
    // 0.8 * 0.8 * 0.6 = 0.384, the full music volume that the later checks write out.
    EXPECT_NEAR(Music().Volume(), 0.8f * 0.8f * 0.6f, 1e-4f);
    // The fades follow each other: after 0.5 s the old clip is still fading out, and after 2.2 s
    // both fades of one second are over.
    sounds.PlayMusic("match", 1);
    Pass(0.5f);
    EXPECT_EQ(Music().clip->Name(), "home");
    Pass(1.7f);
    EXPECT_EQ(Music().clip->Name(), "match");
    EXPECT_NEAR(Music().Volume(), 0.384f, 1e-4f);
}

TEST_F(SoundManagerTests, TheLatestMusicRequestWins) {
    auto& sounds = SoundManager::Here();
    sounds.PlayMusic("home", 0.1f);
    Pass(0.3f);
    // The first wish brings back the clip that is fading out, the second replaces it. Pass(3)
    // outlasts the second that remains of the stop, which must not silence the new request.
    for (const char* wish : {"home", "match"}) {
        sounds.StopMusic(1.5f);
        Pass(0.5f);
        sounds.PlayMusic(wish, 0.5f);
        Pass(3);
        EXPECT_TRUE(Music().Playing()) << wish;
        EXPECT_EQ(Music().clip->Name(), wish);
        EXPECT_NEAR(Music().Volume(), 0.384f, 1e-4f) << wish;
    }
    sounds.PlayMusic("home", 1);
    // An immediate stop must also cancel the music requested just before it.
    sounds.StopMusic(0);
    Pass(0.2f);
    EXPECT_FALSE(Music().Playing());
}

TEST_F(SoundManagerTests, ASpokenLineCutsOffTheOneBefore) {
    auto& sounds = SoundManager::Here();
    const AudioSource& voice = *Scenes::Find("SoundManager/Voix")->Get<AudioSource>();
    // There is no file for "nobody", so that request must leave "bye" playing.
    for (const char* line : {"welcome", "bye", "nobody"}) sounds.PlayVoice(line);
    EXPECT_EQ(voice.clip->Name(), "bye");
    EXPECT_TRUE(voice.Playing());
}

TEST_F(SoundManagerTests, PicksAnyOfSeveralEffects) {
    auto& sounds = SoundManager::Here();
    std::set<std::string> heard;
    sounds.Played.Add([&](std::string_view key) { heard.emplace(key); });
    sounds.PlayRandomSFX({});
    EXPECT_TRUE(heard.empty());
    // With even odds, 40 draws miss one of the three keys about three times in ten million runs.
    for (int i = 0; i < 40; ++i) sounds.PlayRandomSFX(std::array<std::string_view, 3>{"tap", "tic", "tac"});
    EXPECT_EQ(heard.size(), 3u);
}

TEST_F(SoundManagerTests, VolumesAndMutesAreStored) {
    auto& sounds = SoundManager::Here();
    // Both values lie outside the range: 0 is stored as 0.0001 and 2 as 1.
    sounds.SetMusicVolume(0);
    sounds.SetSFXVolume(2);
    sounds.MuteMusic(true);
    EXPECT_FLOAT_EQ(Preferences::Float("Music"), 0.0001f);
    EXPECT_FLOAT_EQ(Preferences::Float("SFX"), 1);

    // Another world stands for the next start of the game; its manager has to take the values from
    // the preferences.
    World nextStart;
    const World::Use use(nextStart);
    EXPECT_FLOAT_EQ(SoundManager::Here().SFXVolume(), 1);
    EXPECT_TRUE(Music().mute);
    EXPECT_FLOAT_EQ(SoundManager::Here().EffectsVolume(), 0.8f) << "not muted";
}

TEST_F(SoundManagerTests, EffectsVolumeIncludesTheMasterVolumeAndTheMute) {
    auto& sounds = SoundManager::Here();
    sounds.SetSFXVolume(0.5f);
    sounds.SetMasterVolume(0.5f);
    EXPECT_FLOAT_EQ(sounds.EffectsVolume(), 0.25f);
    sounds.MuteSFX(true);
    EXPECT_EQ(sounds.EffectsVolume(), 0);
}

}  // namespace
}  // namespace Vorlane
