/*
 * Plays generated tones through a source and checks how long they last and how many voices the
 * device holds. Stepping the world moves the sounds on without real waiting; the test of the
 * sleeping game never steps it and waits for the device in real time instead. The fixture makes a
 * new world, object and source for each test, while the device comes from a shared getter.
 */
#include "engine/Audio.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cmath>
#include <fstream>
#include <thread>

#include "engine/AudioDevice.h"
#include "engine/Resources.h"
#include "engine/World.h"

namespace Vorlane {

namespace {

std::shared_ptr<AudioClip> Tone(float seconds) {
    constexpr int Rate = 22050;
    std::vector<float> samples(size_t(seconds * Rate));
    for (size_t i = 0; i < samples.size(); ++i) samples[i] = std::sin(float(i) * 0.1f);
    return AudioClip::FromSamples("tone", samples, Rate);
}

}  // namespace

/// Uses SDL's dummy device, so that no loudspeaker is needed.
class Audio : public testing::Test {
protected:
    // Runs before the first fixture is built, which matters because the member below asks for the
    // device during construction. The 1 replaces a value that is already set.
    static void SetUpTestSuite() { setenv("SDL_AUDIODRIVER", "dummy", 1); }

    // Steps of a fiftieth of a second. The added half rounds to the nearest count, as 0.9f - 0.1f
    // or the like may fall just short of a whole number of steps.
    void Seconds(float seconds) {
        for (int i = 0; i < int(seconds * 50 + 0.5f); ++i) world.Step(0.02f);
    }

    // The order counts: the world must be the current one before NewObject is called, and it must
    // outlive the members declared after it.
    World world;
    World::Use here{world};
    std::shared_ptr<AudioDevice> device = AudioDevice::Get();
    SceneObject& object = Scenes::NewObject("Speaker");
    AudioSource& source = object.Add<AudioSource>();
};

TEST_F(Audio, SoundsLastAsLongAsTheirPitchSays) {
    // The two pitches multiply and divide the length: a second at 2 times 0.5 lasts one second.
    const struct { float sourcePitch, pitch, lasts; } cases[] = {{1, 1, 1}, {2, 1, 0.5f}, {1, 0.5f, 2}, {2, 0.5f, 1}};
    for (const auto& c : cases) {
        source.SetPitch(c.sourcePitch);
        source.PlayOnce(Tone(1), 1, c.pitch);
        Seconds(c.lasts - 0.1f);
        EXPECT_TRUE(source.Playing()) << c.lasts;
        Seconds(0.2f);
        EXPECT_FALSE(source.Playing()) << c.lasts;
    }
}

TEST_F(Audio, LoopsPlayUntilLoopIsCleared) {
    source.clip = Tone(0.2f);
    // Play isn't called; playOnStart begins the sound once the world steps. Three seconds are
    // fifteen rounds of the clip.
    source.loop = source.playOnStart = true;
    Seconds(3);
    EXPECT_TRUE(source.Playing());
    EXPECT_EQ(device->PlayingVoices(), 1);
    // The round under way may still end, so the wait is longer than the clip's 0.2 s.
    source.loop = false;
    Seconds(0.3f);
    EXPECT_FALSE(source.Playing());
}

TEST_F(Audio, SoundsOverlapAndEndWithTheirObject) {
    source.clip = Tone(5);
    source.Play(), source.Play();  // the second call restarts the sound
    source.PlayOnce(Tone(5)), source.PlayOnce(Tone(5), 0.5f);
    // One voice from Play and one for each PlayOnce.
    EXPECT_EQ(device->PlayingVoices(), 3);
    object.SetActive(false);
    // An inactive object has lost its voices and can't start new ones.
    source.Play();
    EXPECT_FALSE(source.Playing());
    EXPECT_EQ(device->PlayingVoices(), 0);
    object.SetActive(true);
    source.Play();
    object.Destroy();
    Seconds(0.02f);
    EXPECT_EQ(device->PlayingVoices(), 0);
}

TEST_F(Audio, SoundsStandStillWhileTheGameSleeps) {
    const auto tone = Tone(0.3f);
    AudioDevice::Sleep(true);
    source.PlayOnce(tone);
    std::this_thread::sleep_for(std::chrono::milliseconds(600));
    EXPECT_EQ(device->PlayingVoices(), 1);
    AudioDevice::Sleep(false);
    // Gives the device up to two seconds, but goes on as soon as the tone has ended.
    for (int i = 0; i < 200 && device->PlayingVoices() > 0; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_EQ(device->PlayingVoices(), 0);
}

TEST_F(Audio, TooManySoundsNeverStopALoopingOne) {
    auto& music = object.Add<AudioSource>();
    music.clip = Tone(5), music.loop = true;
    music.Play();
    const auto clip = Tone(5);
    for (int i = 0; i < 100; ++i) source.PlayOnce(clip);
    EXPECT_LE(device->PlayingVoices(), 32);
    // Ends the one-off sounds of this source. The one voice left is the music, so it wasn't given
    // up for them.
    source.Stop();
    EXPECT_EQ(device->PlayingVoices(), 1);
}

TEST_F(Audio, ReadsFilesAndSurvivesBadOnes) {
    const auto folder = std::filesystem::temp_directory_path() / "vorlane-audio-test";
    std::filesystem::create_directories(folder);
    const auto before = Resources::Folder(), data = Resources::DataFolder();
    Resources::UseFolders(folder, data);
    // The length is given because the header contains zero bytes, at the first of which a plain C
    // string would end.
    const std::string header(
        "RIFF\x2c\x00\x00\x00WAVEfmt \x10\0\0\0\x01\0\x01\0\x22\x56\0\0\x44\xac\0\0\x02\0\x10\0data\x08\0\0\0", 44);
    std::ofstream(folder / "short.wav", std::ios::binary) << header << "abcdefgh";
    std::ofstream(folder / "broken.ogg", std::ios::binary) << "OggS and nothing more";
    const auto clip = Resources::Load<AudioClip>("short");
    ASSERT_TRUE(clip);
    EXPECT_EQ(clip->Name(), "short");
    // The eight bytes of data make four samples of two bytes.
    EXPECT_FLOAT_EQ(clip->Seconds(), 4 / 22050.0f);
    EXPECT_EQ(Resources::Load<AudioClip>("short"), clip);
    EXPECT_FALSE(Resources::Load<AudioClip>("broken"));
    EXPECT_FALSE(Resources::Load<AudioClip>("missing"));
    source.PlayOnce(nullptr);
    EXPECT_FALSE(source.Playing());
    // The folders are shared by all tests, so they are put back before the temporary one goes.
    Resources::UseFolders(before, data);
    std::filesystem::remove_all(folder);
}

}  // namespace Vorlane
