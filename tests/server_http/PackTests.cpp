// Downloadable pictures, from the server's folder to the phone's screen, over a real connection.

#include <sys/resource.h>
#include <csignal>

#include "../backend/BackendFixture.h"
#include "../base/WaitUntil.h"
#include "../server/TestServer.h"
#include "HttpClient.h"
#include "backend/HttpTransport.h"
#include "base/Text.h"
#include "cards/EmoteItems.h"
#include "player/CardMedia.h"
#include "player/ResourceDownloads.h"
#include "server/DownloadPacks.h"
#include "server_http/HttpListener.h"

using namespace Vorlane;
namespace fs = std::filesystem;

namespace {

// Puts a server, its listener and a phone around one temporary folder that holds the pictures and
// their list. The server starts on an empty folder, because members are built before the
// constructor publishes anything. Tests then change the folder with Publish and watch what the
// server offers and what the phone downloads. The order of members matters: the server reads the
// folder, and the listener is given the server.
class Packs : public testing::Test {
protected:
    Packs() {
        Backend::Use(std::make_shared<HttpTransport>("http://127.0.0.1:" + std::to_string(listener.Port()), "test"));
        EXPECT_TRUE(Finish(The<BackendSession>().ConnectWithDevice(true)));
        // The player names no pack of its own here: Publish lists its picture as
        // "card:player_new".
        CollectionCatalog::Load(R"({"items": [
            {"id": "stadium_new", "space": "Stadiums", "resourcePackId": "stadium:new"},
            {"id": "emotes_new", "space": "Emotes", "emotePack": "emotes_new", "resourcePackId": "emotes:new"},
            {"id": "player_new", "space": "Players", "remoteMedia": true}]})");
        Publish("Collection/stadium_fako");
    }
    ~Packs() override { fs::remove_all(folder); }

    void SetUp() override {
        if (!fs::exists("build/resources/Collection/stadium_fako.png")) GTEST_SKIP() << "the resources aren't built";
    }

    /// Publishes a stadium with that floor, some emotes and a card.
    void Publish(const std::string& floor, size_t emotes = std::size(EmoteItems::Moods)) {
        const auto take = [&](const std::string& picture, const std::string& name) {
            // Errors are dropped here, so that the constructor gets through when the resources
            // aren't built and SetUp can then skip the test.
            std::error_code missing;
            fs::copy_file("build/resources/" + picture + ".png", folder / name, fs::copy_options::overwrite_existing,
                          missing);
        };
        fs::create_directories(folder);
        take(floor, "floor.png");
        take("Cards/face_02", "card.png");
        std::vector<std::string> faces;
        // At most as many emotes as Moods has can be asked for; fewer give a pack that the phone
        // regards as incomplete.
        for (const std::string mood : std::span(EmoteItems::Moods).first(emotes)) {
            take("Emotes/masque_" + mood, mood + ".png");
            faces.push_back(R"({"mediaId": ")" + mood + R"(", "file": ")" + mood + R"(.png"})");
        }
        Files::WriteAtomically(folder / "packs.json", R"({"packs": [
            {"id": "stadium:new", "itemIds": ["stadium_new"], "files": [{"file": "floor.png"}]},
            {"id": "emotes:new", "itemIds": ["emotes_new"],
             "files": [)" + Join(faces, ", ") + R"(]},
            {"id": "card:player_new", "itemIds": ["player_new"], "files": [{"file": "card.png"}]}]})");
        // Moves the list's time ahead by one more second on each call. Two lists written within
        // the same tick of the clock thus still differ in time: now + 1 s, then now + 2 s.
        fs::last_write_time(folder / "packs.json", fs::file_time_type::clock::now() + std::chrono::seconds(++version));
    }
    template <class T>
    T Finish(Task<T> task) {
        WaitUntil([&] { return task.Done(); }, [&] { world.Step(0.05f); });
        return task.Result();
    }
    // Makes the next `times` picture requests go wrong in the way `how` names; after that they
    // work again.
    void Break(const std::string& how, int times = 1) { server.Hooks()->Fail({"media", how, times}); }
    static const CollectionItem& Item(const char* id) { return *CollectionCatalog::Find(id); }
    // The phone must already know the pack, from a refresh or an attempted download.
    static int TroubleOf(const char* id) { return The<ResourceDownloads>().For(Item(id))->trouble; }

    static fs::path NewFolder() {
        const fs::path folder = fs::temp_directory_path() / ("vorlane-packs-" + NewGuid());
        fs::create_directories(folder);
        return folder;
    }
    const fs::path folder = NewFolder();
    int version = 0;
    Server server{{.settings = GameSettings(),
                   .services = {.packs = std::make_shared<DownloadPacks>(folder)},
                   .testHooks = true}};
    HttpListener listener{server, {.port = 0, .content = "content", .limits = false, .address = "127.0.0.1"}};
    EmptyPhone phone;
    World world;
};

}  // namespace

TEST_F(Packs, AreDownloadedCompletely) {
    auto& downloads = The<ResourceDownloads>();
    for (const char* id : {"stadium_new", "emotes_new", "player_new"}) {
        EXPECT_FALSE(downloads.IsReady(Item(id)));
        EXPECT_TRUE(Finish(downloads.DownloadItem(id))) << id;
        EXPECT_TRUE(downloads.PictureOf(Item(id))) << id;
    }
    EXPECT_NE(downloads.PictureOf(Item("emotes_new"), "joie"), downloads.PictureOf(Item("emotes_new"), "colere"));
    EXPECT_FALSE(downloads.PictureOf(Item("emotes_new"), "fear"));
}

TEST_F(Packs, SupportRangeRequests) {
    const auto file = Files::ReadText(folder / "floor.png").value();
    const std::string path = "/media/" + Sha256(file), size = std::to_string(file.size());
    // Both ends of a range count, so 100-299 is 200 bytes. An end beyond the file is cut to its
    // last byte, and a start at the file's size, one past the last byte, gives 416. Reversed,
    // multiple or unknown ranges are ignored and the whole file comes with 200.
    const struct {
        std::string range;
        int status;
        std::string bytes;
    } cases[] = {{"bytes=0-", 206, file},
                 {"bytes=100-299", 206, file.substr(100, 200)},
                 {"bytes=40000-", 206, file.substr(40000)},
                 {"bytes=-10", 206, file.substr(file.size() - 10)},
                 {"bytes=10-" + size + "0", 206, file.substr(10)},
                 {"bytes=" + size + "-", 416, ""},
                 {"bytes=20-10", 200, file},
                 {"bytes=0-1,5-6", 200, file},
                 {"lines=1-2", 200, file}};
    HttpClient client(listener.Port());
    for (const auto& c : cases) {
        client.headers = {"Range: " + c.range};
        const ServerAnswer answer = client.Get(path);
        EXPECT_EQ(answer.status, c.status) << c.range;
        // Compared this way, a failure prints the length and not the picture's bytes.
        EXPECT_TRUE(answer.body == c.bytes) << c.range << ": " << answer.body.size() << " bytes";
    }
}

TEST_F(Packs, AreRejectedWhenCutOrDamaged) {
    auto& downloads = The<ResourceDownloads>();
    for (auto [how, trouble] :
         {std::pair{"cut", DownloadTrouble::Interrupted}, {"damaged", DownloadTrouble::Damaged}}) {
        // Breaks one request only: a phone that tried again by itself would succeed here, and the
        // download after the loop does.
        Break(how);
        EXPECT_FALSE(Finish(downloads.DownloadItem("stadium_new")));
        EXPECT_EQ(TroubleOf("stadium_new"), trouble);
        EXPECT_FALSE(downloads.PictureOf(Item("stadium_new")));
    }
    EXPECT_TRUE(Finish(downloads.DownloadItem("stadium_new")));
    EXPECT_EQ(TroubleOf("stadium_new"), DownloadTrouble::None);
}

TEST_F(Packs, ReportAFullDisk) {
    auto& downloads = The<ResourceDownloads>();
    // The list is fetched before the limit is set, so that the picture is what fails.
    ASSERT_TRUE(Finish(downloads.Refresh()));
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    // A write beyond the limit raises SIGXFSZ, which would end the process. Ignored, the write
    // just fails with an error, as on a full disk.
    std::signal(SIGXFSZ, SIG_IGN);
    const rlimit small{16 << 10, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    const bool ready = Finish(downloads.DownloadItem("stadium_new"));
    // Restored before anything is checked, because the limit holds for the whole process, server
    // and test output included.
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_FALSE(ready);
    EXPECT_EQ(TroubleOf("stadium_new"), DownloadTrouble::NoRoom);
    size_t leftovers = 0;
    for (auto& file : fs::directory_iterator(phone.folder / "resource-packs-v1"))
        leftovers += file.path().extension() != ".json";
    EXPECT_EQ(leftovers, 0u);
    EXPECT_TRUE(Finish(downloads.DownloadItem("stadium_new"))) << "after space was freed";
}

TEST_F(Packs, AreDownloadedAfterTheListHasChanged) {
    auto& downloads = The<ResourceDownloads>();
    ASSERT_TRUE(Finish(downloads.Refresh()));
    const std::string old = downloads.For(Item("stadium_new"))->files[0].sha256;
    Publish("Collection/stadium_saokoto");  // the phone still has the old list
    EXPECT_TRUE(Finish(downloads.DownloadItem("stadium_new")));
    EXPECT_NE(downloads.For(Item("stadium_new"))->files[0].sha256, old);
}

TEST_F(Packs, AreUpdatedWhenAnOutdatedPackIsRequested) {
    auto& downloads = The<ResourceDownloads>();
    ASSERT_TRUE(Finish(downloads.Refresh()));
    Publish("Collection/stadium_saokoto");
    // The pack passed in still has the old hash, so the download must find its way to the new
    // list.
    const auto end = downloads.Download(downloads.For(Item("stadium_new")));  // as the window's button does
    WaitUntil([&] { return end.Done(); }, [&] { world.Step(0.05f); });
    EXPECT_TRUE(downloads.IsReady(Item("stadium_new")));
}

/// Packs are offered only when their files exist, whether the list was copied first or had a mistake.
TEST_F(Packs, AreListedOnceTheirFilesExist) {
    HttpClient client(listener.Port());
    const auto offered = [&] {
        // The request gives the listener an occasion to notice changes before the count.
        client.Get("/healthcheck");
        return server.Packs()->Packs().size();
    };
    ASSERT_EQ(offered(), 3u);
    fs::rename(folder / "floor.png", folder / "later.png");
    WaitUntil([&] { return offered() == 2; }, [] {});
    fs::rename(folder / "later.png", folder / "floor.png");
    WaitUntil([&] { return offered() == 3; }, [] {});

    testing::internal::CaptureStderr();
    Files::WriteAtomically(folder / "packs.json", R"({"packs": [)");
    for (int i = 0; i < 20; ++i) EXPECT_EQ(offered(), 3u);
    const std::string said = testing::internal::GetCapturedStderr();
    // One line and the empty rest after its line break: the mistake is reported once and not for
    // each of the 20 requests.
    EXPECT_EQ(Split(said, '\n').size(), 2u) << said;
}

TEST_F(Packs, KeepTheirPreviousVersionWhenANewPictureCantBeShown) {
    HttpClient client(listener.Port());
    ASSERT_EQ(client.Get("/healthcheck").status, 200);
    const std::string old = Sha256(*Files::ReadText(folder / "floor.png"));
    const std::string list = *Files::ReadText(folder / "packs.json");
    // The first round lists a new file that is no picture, while floor.png is intact and the old
    // picture is still served. The second spoils floor.png itself, so its old bytes are gone and
    // the path gives 404. Both times the old list stays.
    for (const auto& [file, status] : {std::pair("floor2.png", 200), {"floor.png", 404}}) {  // then overwritten
        Files::WriteAtomically(folder / file, "no picture");
        Files::WriteAtomically(folder / "packs.json", Replace(list, "floor.png", file));
        WaitUntil([&] { return client.Get("/media/" + old).status == status; }, [] {});
        EXPECT_EQ(server.Packs()->Packs().size(), 3u);
        EXPECT_EQ(server.Packs()->Packs()[0].files[0].sha256, old);
    }
}

TEST_F(Packs, NeedAListWithoutMistakes) {
    const fs::path other = folder / "other";
    EXPECT_THROW(DownloadPacks{other}, SettingsError) << "a mistake in the folder's name";
    fs::create_directories(other);
    EXPECT_NO_THROW(DownloadPacks{other}) << "the pictures come later";
    for (const char* list : {R"({"pakcs": []})", R"({"packs": [)", R"({"packs": [{"id": "a", "item": ["b"]}]})"}) {
        Files::WriteAtomically(other / "packs.json", list);
        EXPECT_THROW(DownloadPacks{other}, SettingsError) << list;
    }
    // A mistake prevents a start, but a running server keeps the list it has. The first reload
    // makes sure that there is one.
    server.Packs()->ReloadIfChanged();
    ASSERT_EQ(server.Packs()->Packs().size(), 3u);
    Files::WriteAtomically(folder / "packs.json", R"({"pakcs": []})");
    server.Packs()->ReloadIfChanged();
    EXPECT_EQ(server.Packs()->Packs().size(), 3u);
}

TEST_F(Packs, MustFitOnPhones) {
    using namespace std::string_literals;
    for (const auto& [side, fits] : {std::pair("\x08\x00"s, true), {"\x08\x01"s, false}}) {  // 2048 and 2049
        // Width and height take four bytes each, highest first: 00 00 08 00 is 8 * 256 = 2048. The
        // s suffix keeps the zero bytes, at which a plain string would end.
        const std::string size = "\0\0"s + side;
        Files::WriteAtomically(folder / "card.png",
                               "\x89PNG\r\n\x1a\n\0\0\0\rIHDR"s + size + size + "\0\0\0\0IEND\xae\x42\x60\x82"s);
        if (fits)
            EXPECT_NO_THROW(DownloadPacks{folder});
        else
            EXPECT_THROW(DownloadPacks{folder}, SettingsError);
    }
}

TEST_F(Packs, AreIncompleteWhileAnEmoteIsMissing) {
    auto& downloads = The<ResourceDownloads>();
    Publish("Collection/stadium_fako", 9);
    EXPECT_FALSE(Finish(downloads.DownloadItem("emotes_new")));
    const auto pack = downloads.For(Item("emotes_new"));
    EXPECT_FALSE(downloads.Complete(*pack));
    Publish("Collection/stadium_fako");
    const auto end = downloads.Download(pack);  // as the window's button does
    WaitUntil([&] { return end.Done(); }, [&] { world.Step(0.05f); });
    EXPECT_TRUE(downloads.IsReady(Item("emotes_new")));
}

TEST_F(Packs, DownloadACardsPictureOnce) {
    auto& media = The<CardMedia>();
    const auto first = media.PictureOf("player_new"), second = media.PictureOf("player_new");
    // Held weakly, so the test isn't what keeps the picture alive.
    std::weak_ptr<Sprite> lent = Finish(first);
    EXPECT_TRUE(lent.lock());
    EXPECT_EQ(Finish(second), lent.lock());
    EXPECT_FALSE(Finish(media.PictureOf("nobody")));
    EXPECT_FALSE(Finish(media.PictureOf("../player_new")));
}

TEST_F(Packs, IncludeACardPictureThatWasDownloadedAlone) {
    auto& downloads = The<ResourceDownloads>();
    ASSERT_TRUE(Finish(downloads.Refresh()));
    EXPECT_FALSE(downloads.IsReady(Item("player_new")));
    int changes = 0;
    // Added after the refresh, so it counts only what the card's picture sets off.
    downloads.Changed.Add([&] { ++changes; });
    const auto shown = Finish(The<CardMedia>().PictureOf("player_new"));
    EXPECT_TRUE(shown);
    EXPECT_TRUE(downloads.IsReady(Item("player_new"))) << "otherwise the download button would cover it";
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(downloads.PictureOf(Item("player_new")), shown) << "loaded once";
}

TEST_F(Packs, ShowAStoredCardWithoutANetwork) {
    EXPECT_TRUE(Finish(The<CardMedia>().PictureOf("player_new")));
    World later;
    // A second world takes over for the rest of the test, as after a restart, while the files
    // stored on the phone stay.
    World::Use there(later);
    Backend::Use(std::make_shared<FakeTransport>());
    auto picture = The<CardMedia>().PictureOf("player_new");
    // Finish would step the first world, in which this picture isn't being loaded.
    WaitUntil([&] { return picture.Done(); }, [&] { later.Step(0.05f); });
    EXPECT_TRUE(picture.Result());
}
