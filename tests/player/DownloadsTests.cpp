/*
 * Runs ResourceDownloads against small local servers and against scripted catalogue answers. A
 * pack names an address and a SHA-256 for each file, and the finished file is stored under that
 * hash, so the tests can put files in place or look for them without asking the service. Sockets
 * work in real time while timeouts follow the world's time, which is why waiting here also steps
 * the world. The service, its folder and the packs' state are checked together after success,
 * interruption, stop, timeout and a new start.
 */
#include "../backend/BackendFixture.h"
#include "../base/WaitUntil.h"
#include "../engine/OneAnswerServer.h"
#include "base/Files.h"
#include "base/Hash.h"
#include "engine/Resources.h"
#include "player/ResourceDownloads.h"

using namespace Vorlane;
using Pack = ResourceDownloads::Pack;

namespace {

class Downloads : public BackendFixture {
protected:
    // The size stays unset, so the hash alone decides whether the bytes are right.
    ResourceDownloads::PackRef PackAt(const std::string& url, const std::string& sha256) {
        auto pack = std::make_shared<Pack>();
        pack->files = {{.url = url, .sha256 = sha256}};
        return pack;
    }
    // The world has to be stepped while waiting, or the task would not move on.
    void Await(Task<> task) {
        WaitUntil([&] { return task.Done(); }, [&] { world.Step(0.05f); });
    }

    World::Use here{world};
};

/// A server that sends each part when the test says so.
class Dripping {
public:
    // If nobody connected, caller is still -1 and closing it merely fails.
    ~Dripping() {
        close(caller);
        close(listener);
    }
    // The first call blocks until the client connects and has sent its request; later calls go on
    // over the same connection. MSG_NOSIGNAL turns a client that has hung up into a failed
    // expectation instead of a signal that ends the test process.
    void Send(const std::string& text) {
        char request[2048];
        if (caller < 0 &&
            ((caller = accept(listener, nullptr, nullptr)) < 0 || read(caller, request, sizeof request) < 0))
            ADD_FAILURE() << "nobody asks";
        EXPECT_EQ(send(caller, text.data(), text.size(), MSG_NOSIGNAL), ssize_t(text.size()));
    }
    std::string url;

private:
    // ListenHere fills in url, which is declared above and therefore already constructed.
    int listener = ListenHere(url, 1), caller = -1;
};

const std::string Answer = "HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhello";

}  // namespace

TEST_F(Downloads, KeepOnlyFilesWithTheRightBytes) {
    auto& downloads = The<ResourceDownloads>();
    // The server sends "hello" both times; the second round expects another hash, so the same
    // bytes count as damaged.
    for (auto [expected, trouble] : {std::pair{Sha256("hello"), Pack::None}, {Sha256("other"), Pack::Damaged}}) {
        OneAnswerServer server(Answer);
        const auto pack = PackAt(server.url, expected);
        Await(downloads.Download(pack));
        EXPECT_EQ(pack->trouble, trouble);
        EXPECT_EQ(downloads.Complete(*pack), trouble == Pack::None);
    }
    // One entry after two downloads: the damaged one leaves neither a finished nor a partial file
    // behind.
    size_t kept = 0;
    for ([[maybe_unused]] auto& file :
         std::filesystem::directory_iterator(Resources::DataFolder() / "resource-packs-v1"))
        ++kept;
    EXPECT_EQ(kept, 1u);
}

TEST_F(Downloads, ContinueWhereTheyWereInterrupted) {
    auto& downloads = The<ResourceDownloads>();
    // The first server promises 5 bytes and sends "hel". The 503 must not add its "busy" to them,
    // and the 206 supplies bytes 3 to 4, "lo", so that the joined "hello" matches the hash.
    OneAnswerServer cut("HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhel"),
        refuses("HTTP/1.1 503 Busy\r\nContent-Length: 4\r\n\r\nbusy"),
        rest("HTTP/1.1 206 Partial Content\r\nContent-Range: bytes 3-4/5\r\nContent-Length: 2\r\n\r\nlo");
    for (const auto& [url, trouble] :
         {std::pair{cut.url, Pack::Interrupted}, {refuses.url, Pack::Interrupted}, {rest.url, Pack::None}}) {
        // A new Pack and another address in each round: the bytes so far are found by the file's
        // hash, not by the object or the URL.
        const auto pack = PackAt(url, Sha256("hello"));
        Await(downloads.Download(pack));
        EXPECT_EQ(pack->trouble, trouble);
    }
}

TEST_F(Downloads, StopAtOnceAndStartTheNext) {
    auto& downloads = The<ResourceDownloads>();
    OneAnswerServer silent(""), server(Answer);
    const auto first = PackAt(silent.url, Sha256("hello")), second = PackAt(server.url, Sha256("hello"));
    const auto firstEnds = downloads.Download(first), secondEnds = downloads.Download(second);
    // Asking again for a pack that is under way gives the same task, not a second download.
    EXPECT_EQ(downloads.Download(first), firstEnds);
    Pass(1);
    // The second pack counts as running too, though it has to wait for the silent one.
    EXPECT_TRUE(first->running && second->running);
    // Without this stop the second download would have to sit out the first one's timeout.
    downloads.Stop(*first);
    Await(secondEnds);
    EXPECT_EQ(first->trouble, Pack::Stopped);
    EXPECT_TRUE(downloads.Complete(*second));
}

TEST_F(Downloads, TimeOutOnlyWithoutNewBytes) {
    auto& downloads = The<ResourceDownloads>();
    Dripping server;
    const auto slow = PackAt(server.url, Sha256("hello"));
    const auto end = downloads.Download(slow);
    server.Send("HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\n");
    // Five pauses of 25 seconds make 125 in all, and each ends with a new byte, so the limit has
    // to count from the last byte and not from the start. The loop goes on once received exceeds
    // letter, for example 1 byte after letter 0, and the tiny steps use up hardly any of the
    // world's time meanwhile.
    for (int letter = 0; letter < 5; ++letter) {
        Pass(25);
        // The braces make a string of this one character.
        server.Send({"hello"[letter]});
        // On a busy machine, a single byte may take a second.
        WaitUntil([&] { return !slow->running || slow->received > letter; }, [&] { Pass(0.001f); });
    }
    Await(end);
    EXPECT_EQ(slow->trouble, Pack::None);

    OneAnswerServer silent("");
    // Another hash than before, since the file for "hello" is already complete and would need no
    // download.
    const auto stuck = PackAt(silent.url, Sha256("other"));
    Await(downloads.Download(stuck));
    EXPECT_EQ(stuck->trouble, Pack::Interrupted);
}

TEST_F(Downloads, RefuseUnsafeAddressesAndSizes) {
    const PackFile good{.url = "https://media.example/a.png", .sha256 = Sha256("a"), .bytes = 10};
    EXPECT_TRUE(PackFiles::Valid(good));
    // Each case changes one field of a valid file, so a refusal can have no other cause.
    auto but = [&](auto change) {
        PackFile file = good;
        change(file);
        return PackFiles::Valid(file);
    };
    EXPECT_FALSE(but([](PackFile& f) { f.url = "http://media.example/a.png"; }));
    EXPECT_FALSE(but([](PackFile& f) { f.url = "https://user@media.example/a.png"; }));
    EXPECT_FALSE(but([](PackFile& f) { f.url = "https://"; }));
    // The hash becomes a file name, so "../" in it would lead out of the folder. Three characters
    // are replaced by three, which leaves the length right and only the characters wrong.
    EXPECT_FALSE(but([](PackFile& f) { f.sha256 = "../" + f.sha256.substr(3); }));
    EXPECT_FALSE(but([](PackFile& f) { f.bytes = PackFiles::Largest + 1; }));
    EXPECT_FALSE(but([](PackFile& f) { f.bytes = -1; }));
}

TEST_F(Downloads, MakeAnItemReady) {
    CollectionCatalog::Load(R"({"items": [{"id": "ball_new", "space": "Balls", "resourcePackId": "balls"}]})");
    const CollectionItem& ball = *CollectionCatalog::Find("ball_new");
    const std::string sum = Sha256("hello");
    transport->answers["resource_catalogue"] = [&](const ServerCall& call) {
        EXPECT_EQ(call.body, R"({"ids":["ball_new"]})");
        // Two packs come back, but the one with a plain http address is dropped, hence the single
        // pack below.
        return ServerAnswer{
            200, R"({"ok":true,"packs":[{"id":"balls","files":[{"url":"https://a.example/b","sha256":")" + sum +
                     R"("}]},{"id":"unsafe","files":[{"url":"http://a.example","sha256":")" + sum + R"("}]}]})"};
    };
    auto& downloads = The<ResourceDownloads>();
    EXPECT_TRUE(ball.IsDownloaded());
    // Before the catalogue is known, and afterwards until the file is there, the item is not
    // ready.
    EXPECT_FALSE(downloads.IsReady(ball));
    EXPECT_TRUE(Finish(downloads.Refresh()));
    ASSERT_EQ(downloads.Packs().size(), 1u);
    EXPECT_FALSE(downloads.IsReady(ball));
    // Stands in for a finished download: the right bytes under the name the service looks for.
    Files::WriteAtomically(Resources::DataFolder() / "resource-packs-v1" / (sum + ".img"), "hello");
    EXPECT_TRUE(downloads.IsReady(ball));
    // The bytes match their hash but are no picture. The file stays, unlike one with a wrong hash,
    // because another download would bring the same bytes.
    EXPECT_FALSE(downloads.PictureOf(ball));
    EXPECT_TRUE(downloads.IsReady(ball)) << "the server has nothing better than this file, which is no picture";

    // A new world starts with nothing in memory, so the packs must come from the catalogue that
    // Refresh stored on the phone.
    World later;
    World::Use there(later);
    EXPECT_TRUE(The<ResourceDownloads>().IsReady(ball)) << "without asking the server";
    EXPECT_EQ(The<ResourceDownloads>().Packs()[0]->Total(), 5) << "the file itself tells its size";
}

TEST_F(Downloads, DeleteDamagedAndOutdatedFiles) {
    const auto folder = Resources::DataFolder() / "resource-packs-v1";
    const auto fileOf = [&](const std::string& sum) { return folder / (sum + ".img"); };
    Files::WriteAtomically(folder / "catalogue.json", R"({"ok":true,"packs":[{"id":"ba)");  // killed while writing
    CollectionCatalog::Load(R"({"items": [{"id": "ball_new", "space": "Balls", "resourcePackId": "balls"}]})");
    const CollectionItem& ball = *CollectionCatalog::Find("ball_new");
    const std::string damaged = Sha256("new"), outdated = Sha256("old");
    const std::string missing = Sha256("missing by mistake");
    for (const std::string& sum : {damaged, outdated, missing}) Files::WriteAtomically(fileOf(sum), "???");
    // Not in the catalogue and 15 days old, so Refresh removes it. The missing one is just as
    // unlisted but new, and stays in case the server left it out by error.
    std::filesystem::last_write_time(fileOf(outdated),
                                     std::filesystem::file_time_type::clock::now() - std::chrono::days(15));
    transport->answers["resource_catalogue"] = [&](auto&) {
        const PackFile file{.url = "https://a.example/b", .sha256 = damaged};
        return ServerAnswer{200, ToJson(PacksReply{.ok = true, .packs = {{.id = "balls", .files = {file}}}})};
    };
    auto& downloads = The<ResourceDownloads>();
    // The half-written catalogue counts as none, and the next Refresh still works.
    EXPECT_TRUE(downloads.Packs().empty());
    EXPECT_TRUE(Finish(downloads.Refresh()));
    EXPECT_FALSE(std::filesystem::exists(fileOf(outdated)));
    EXPECT_TRUE(std::filesystem::exists(fileOf(missing)));
    // Reading the picture is what reveals the wrong bytes and deletes the file; after that the
    // item needs a download again.
    EXPECT_FALSE(downloads.PictureOf(ball));
    EXPECT_FALSE(std::filesystem::exists(fileOf(damaged))) << "it would be read again and again";
    EXPECT_FALSE(downloads.IsReady(ball));
}
