/*
 * Gives screen tests a complete game: a real server in the same process, a world with its windows,
 * French texts and a data folder of their own. Time is simulated and moves only in Wait, which
 * advances the clock, the world, the layout and the server together; Finish, Tap and TapAt are
 * built on it. A test signs in, opens a window, then looks for labels by their exact text.
 * Replacing the server has to happen before signing in.
 */
#pragma once
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "../server/TestServer.h"
#include "backend/Backend.h"
#include "backend/BackendSession.h"
#include "backend/GameSave.h"
#include "base/Hash.h"
#include "base/Texts.h"
#include "engine/Display.h"
#include "engine/InputSource.h"
#include "engine/Resources.h"
#include "engine/UiWorld.h"
#include "engine/ui/Ui.h"
#include "player/DataManager.h"
#include "protocol/Ads.h"
#include "server/EmbeddedServer.h"
#include "ui/Window.h"

namespace Vorlane {

/// A player who is signed in on a real server in the same process, and taps on texts. With VORLANE_PICTURES=FOLDER in
/// the environment, `Picture` saves screenshots there.
class ScreenTest : public ::testing::Test {
protected:
    ScreenTest() {
        std::filesystem::create_directories(folder);
        Resources::UseFolders("build/resources", folder);
        // Must be set before SetLanguage needs a table. The path is relative, so the tests have to
        // run from the folder that contains `content`.
        Texts::ReadTable = [](const std::string& code) {
            return Files::ReadText("content/Localization/Localization_" + code + ".json");
        };
        Texts::SetLanguage("FR");
        server = ServeInSameFrame(Options());
        Backend::Use(server);
        // 1600 by 900 covers the largest width and height that Picture asks for.
        if (pictures)
            Display::Open({.width = 1600, .height = 900, .headless = true});  // can't be enlarged later
        else
            Display::Resize(1600, 720);
    }
    ~ScreenTest() override {
        // Windows go first, while the server and the world still exist. The old folders are
        // restored before the temporary one is deleted.
        Windows::Clear();
        if (pictures) Display::Close();
        Resources::UseFolders(before, data);
        std::filesystem::remove_all(folder);
    }

    void SignIn(const std::string& nickname = "Amina_237") {
        ASSERT_TRUE(Finish(The<BackendSession>().ConnectWithDevice(true)));
        ASSERT_TRUE(Finish(The<DataManager>().InitLocalAndCloud()));
        ASSERT_TRUE(The<DataManager>().CreateProfile(nickname, 2));
        Wait(0.1f);
    }

    /// Gives the player money or items; `gifts` are fields of the hook's JSON record.
    void Grant(const std::string& gifts) {
        // With gifts of "billets":30 the record names the user and adds that field. The game
        // doesn't hear of it until it refreshes its wallet.
        server->Hook("grant", R"({"user":")" + The<BackendSession>().UserId() + "\"," + gifts + "}");
    }
    /// Confirms a watched video to the server, as the ad network does.
    void GiveVideoCredit(const char* placement) {
        // The server confirms videos by ticket, so one is requested first, as the game would do
        // before showing an ad.
        const auto begun = Finish(Backend::Call<AdReply>(
            "ads_begin", AdRequest{.placement = placement, .platform = "android", .request_id = NewGuid()}));
        ASSERT_TRUE(begun);
        EXPECT_EQ(server->Hook("verify_ad", "{\"ticket\":\"" + begun->ticket->id + "\"}").status, 200);
    }
    void OfferVideos() {
        ServerOptions options = Options();
        options.settings.ads.ads_enabled = options.settings.ads.approved = true;
        server = ServeInSameFrame(std::move(options));
        Backend::Use(server);
    }

    // Rounds up to whole steps of 0.02 s: Wait(0.01f) still runs one step, and Wait(0) none.
    void Wait(float seconds) {
        for (float passed = 0; passed < seconds; passed += 0.02f) {
            now += 0.02;
            world.Step(0.02f);
            UiWorld::Current().Layout();
            server->Tick();
        }
    }
    // Steps the game until the task is done, for at most 3000 frames or 60 simulated seconds. A
    // task that is already done costs no time.
    template <class T>
    T Finish(Task<T> task) {
        for (int frame = 0; !task.Done() && frame < 3000; ++frame) Wait(0.02f);
        return task.Result();
    }

    static Label* Find(const std::string& text) {
        for (Label* label : Scenes::FindAll<Label>())
            if (label->Text() == text) return label;
        return nullptr;
    }
    static bool Shows(const std::string& text) { return Find(text); }
    /// Waits first, because taps on something that has just appeared are ignored.
    void Tap(const std::string& text, int times = 1) {
        Wait(0.8f);
        Label* label = Find(text);
        ASSERT_TRUE(label) << text;
        TapAt(Middle(label->GetRect()), times);
    }
    /// With `times` above 1, taps in quick succession.
    void TapAt(Vec2 pixel, int times = 1) {
        for (int i = 0; i < times; ++i) {
            // Press and release each get a frame of their own, so the interface sees both.
            for (TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended}) {
                InputSource::Touch(1, phase, pixel);
                Wait(0.02f);
            }
            if (i + 1 < times) Wait(0.1f);
        }
    }
    static Vec2 Middle(const Rect& rect) {
        // Corners 0 and 2 lie opposite each other, so their average is the centre.
        const auto corners = rect.Corners();
        return (corners[0] + corners[2]) / 2.0f;
    }
    /// Presses the button of that name in the top window.
    static void Press(const char* name) { Windows::Top()->Object().FindDeep(name)->Get<Button>()->Click(); }
    // Takes 1.3 simulated seconds, but only when pictures are wanted, so no test may count on that
    // time passing. It leaves the screen at 1600 by 720.
    void Picture(const std::string& name) {
        if (!pictures) return;
        for (auto [width, height] : {std::pair{1600, 720}, {1600, 900}, {1200, 900}}) {
            Display::Resize(width, height);
            Wait(0.4f);
            world.Draw();
            Display::SavePng(std::string(pictures) + "/" + name + "-" + std::to_string(width) + "x" +
                                 std::to_string(height) + ".png",
                             Display::Capture());
        }
        Display::Resize(1600, 720);
        Wait(0.1f);
    }

    ServerOptions Options() { return TestOptions(mails, now); }

    const char* const pictures = std::getenv("VORLANE_PICTURES");
    // Initialised before the constructor's body switches folders, so the destructor can restore
    // the earlier ones.
    const std::filesystem::path before = Resources::Folder(), data = Resources::DataFolder();
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("vorlane-screen-" + NewGuid());
    // A double, because a float of this size could only move in steps of 128 s and would lose the
    // 0.02 s added per frame.
    double now = 1'773'489'600;  // 2026-03-14 12:00 UTC
    std::vector<Mail> mails;
    std::shared_ptr<EmbeddedServer> server;
    World world;
};

}  // namespace Vorlane
