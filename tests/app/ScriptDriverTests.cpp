#include "app/ScriptDriver.h"

#include <gtest/gtest.h>

#include <fstream>

#include "app/Options.h"
#include "app/ScreenReader.h"
#include "base/Files.h"
#include "base/Log.h"
#include "engine/ui/QuickTaps.h"
#include "engine/ui/Ui.h"

namespace Vorlane {
namespace {

class Scripts : public ::testing::Test {
protected:
    struct Outcome {
        int status;
        std::string output;
    };
    World world;
    std::filesystem::path folder = std::filesystem::temp_directory_path() / ("scripts-" + std::to_string(getpid()));

    void SetUp() override {
        std::filesystem::create_directories(folder);
        AddScriptCommands();
        Scenes::Register("Form", [this](Scene&) {
            Canvas& hud = Ui::Root("HUD", 0);
            Button& pass = Ui::Button(hud, "Bouton Passer", {.place = At(Anchor::BottomRight, {220, 96})});
            Label& text = Ui::Label(pass, "Texte", {.text = "PASSER"});
            pass.Clicked.Add(&text, [&text] { text.SetText("PASSÉ"); });
            Ui::Input(hud, "Nom", At(Anchor::Centre, {400, 80}), "Votre nom");
            Rect& faded = Ui::Group(hud, "Fondu");
            faded.AddSibling<CanvasGroup>().SetAlpha(0);
            Ui::Label(faded, "Secret", {.text = "CACHÉ"});
            Button& half = Ui::Button(hud, "Moitié", {.place = At(Anchor::TopLeft, {300, 120})});
            half.Clicked.Add([this] { ++taps; });
            Ui::Box(hud, "Avis", {.place = At(Anchor::TopLeft, {150, 120}), .catchesTouches = true});
            Ui::Button(hud, "Dessous", {.place = At(Anchor::BottomLeft, {200, 100})});
            Ui::Box(hud, "Dessus", {.place = At(Anchor::BottomLeft, {200, 100}), .catchesTouches = true});
        });
    }
    void TearDown() override { std::filesystem::remove_all(folder); }

    int taps = 0;  // of the button that is half covered

    Outcome Play(const std::string& script, ScriptDriver::TapOptions tapOptions = {}) {
        std::ofstream(folder / "script") << script;
        testing::internal::CaptureStderr();
        const int status = ScriptDriver(world, tapOptions).Play(folder / "script");
        return {status, testing::internal::GetCapturedStderr()};
    }
};

TEST_F(Scripts, RunCommands) {
    const std::string tree = (folder / "tree").string();
    const Outcome outcome = Play(
        "# comments and empty lines are skipped\n\n"
        "scene Form\n"
        "tap \"HUD/Bouton Passer\"   # by its path\n"
        "until \"PASSÉ\" 1\n"
        "tap \"Votre nom\"\n"
        "type \"Éloïse #9\"\n"
        "expect \"Éloïse #9\"\n"
        "drag 10 10 500 300 0.2\n"
        "key back\n"
        "tree " +
        tree +
        "\n"
        "quit\n"
        "expect \"after quit\"\n");
    EXPECT_EQ(outcome.status, 0) << outcome.output;
    EXPECT_NE(Files::ReadText(tree)->find("HUD/Bouton Passer/Texte  [1453 0 147x64]  \"PASSÉ\""), std::string::npos);
}

TEST_F(Scripts, TapOnlyTheUncoveredPart) {
    ASSERT_EQ(Play("scene Form\nwait 0.5\n").status, 0);
    const auto target = ScreenReader::Find("Moitié");
    ASSERT_TRUE(target);
    Random random(3);
    Vec2 low(1e9f), high(-1e9f);
    for (int i = 0; i < 300; ++i) {
        const auto place = ScreenReader::FindTouchPoint(*target, random);
        ASSERT_TRUE(place);
        low = glm::min(low, *place), high = glm::max(high, *place);
    }
    EXPECT_NEAR(low.x, 100, 2) << "the other half is covered";
    EXPECT_NEAR(high.x, 200, 2);
    EXPECT_NEAR(high.y - low.y, 80, 4);
}

TEST_F(Scripts, TapTwiceWhenHurried) {
    const auto tapsOf = [this](const std::string& line, bool hurried) {
        const int before = taps;
        EXPECT_EQ(Play("scene Form\nwait 0.5\n" + line + "\n", {.hurried = hurried}).status, 0);
        return taps - before;
    };
    Scenes::Register("Zoom", [this](Scene&) {
        Button& zoom = Ui::Button(Ui::Root("HUD", 0), "Zoom");
        zoom.AddSibling<QuickTaps>();
        zoom.Clicked.Add([this] { ++taps; });
    });
    EXPECT_EQ(tapsOf("scene Zoom\ntap Zoom", false), 1);
    EXPECT_EQ(tapsOf("scene Zoom\ntap Zoom twice", false), 2);
    EXPECT_EQ(tapsOf("scene Zoom\ntap Zoom", true), 2);
}

TEST_F(Scripts, TapInSeriesAndWhileTheGameHangs) {
    Scenes::Register("Zoom", [this](Scene&) {
        Button& zoom = Ui::Button(Ui::Root("HUD", 0), "Zoom");
        zoom.AddSibling<QuickTaps>();
        zoom.Clicked.Add([this] { ++taps; });
    });
    int before = -1;
    const Outcome series = Play("scene Zoom\nwait 0.5\ntap Zoom\nquit after the series\n",
                                {.series = 3, .seriesBegins = [&] { before = taps; }});
    EXPECT_EQ(series.status, 0) << series.output;
    EXPECT_EQ(before, 1);
    EXPECT_EQ(taps, 6);

    taps = 0;
    EXPECT_EQ(Play("scene Zoom\nwait 0.5\nfreeze 0.5\ntap 800 360\nwait 0.2\n").status, 0);
    EXPECT_EQ(taps, 0) << "the game still hangs";
    EXPECT_EQ(Play("wait 0.1\n").status, 0);
    EXPECT_EQ(taps, 1);
}

TEST_F(Scripts, SayWhichLineFailedAndWhy) {
    ScriptDriver::Register("stumble", "", [](ScriptDriver&, auto&) { LogError("[Somewhere] broken"); });
    for (auto [line, message] : std::initializer_list<std::pair<const char*, const char*>>{
             {"dance", "unknown command \"dance\""},
             {"tap 1 2 3", "usage: tap X Y | NAME"},
             {"tap Dessous", "\"Dessous\" is covered by something else"},
             {"drag 10 10 500 -1 0.2", "500 -1 is outside the screen"},
             {"wait soon", "\"soon\" isn't a number"},
             {"expect \"CACHÉ\"", "\"CACHÉ\" isn't on the screen; on the screen: \"PASSER\", \"Votre nom\""},
             {"until \"FIN\" 0.1", "\"FIN\" didn't appear; on the screen"},
             {"tap Secret", "\"Secret\" isn't visible"},
             {"type \"open", "a closing quote is missing"},
             {"scene Nowhere", "no scene is called \"Nowhere\""},
             {"stumble", "error in the log: [Somewhere] broken"}}) {
        const Outcome outcome = Play(std::string("scene Form\n") + line + "\nquit\n");
        EXPECT_EQ(outcome.status, 1) << line;
        EXPECT_NE(outcome.output.find("script:2: " + std::string(message)), std::string::npos) << outcome.output;
    }
    EXPECT_EQ(ScriptDriver(world, {}).Play(folder / "missing"), 1);
}

TEST(ScriptOptions, OnlyHeadlessScriptsWithoutAFolderDeleteTheirData) {
    const auto temporary = [](std::vector<std::string> words) {
        words.insert(words.begin(), {"vorlane", "--script", "x"});
        std::vector<char*> pointers;
        for (std::string& word : words) pointers.push_back(word.data());
        return Options::Read(int(pointers.size()), pointers.data())->UsesTemporaryData();
    };
    EXPECT_TRUE(temporary({"--headless"}));
    EXPECT_TRUE(temporary({"--headless", "--data", "x", "--resume", "{\"temporary\":true}"}));
    EXPECT_FALSE(temporary({"--headless", "--data", "x"}));
    EXPECT_FALSE(temporary({})) << "played in the window, with the player's own data";
}

}  // namespace
}  // namespace Vorlane
