#pragma once
#include "../backend/BackendFixture.h"
#include "../server/TestServer.h"
#include "base/Files.h"
#include "player/CollectionService.h"
#include "player/Wallet.h"
#include "server/EmbeddedServer.h"

namespace Vorlane {

/// Names of the files that contain `text`.
inline std::string FilesThatMention(const std::string& text, const std::filesystem::path& folder) {
    std::string names;
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
        if (file.is_regular_file() && Files::ReadText(file)->find(text) != std::string::npos)
            names += file.path().filename().string() + " ";
    return names;
}

/// A phone with the real server in the same process. Both use a clock that the test can change. Each test starts signed
/// out.
class ServedFixture : public ::testing::Test {
protected:
    ServedFixture() { Backend::Use(transport); }

    ServerOptions Options() { return TestOptions(mails, now); }
    template <class T>
    T Finish(Task<T> task) {
        return FinishOn(world, std::move(task));
    }
    /// Makes the next calls fail; by default all three attempts of one call.
    void Break(const std::string& procedure, const std::string& how, int times = 3) {
        transport->Hook("fail", ToJson(TestHooks::Failure{procedure, how, times}));
    }

    /// One start of the game. Further runs use the same stored data.
    struct Run {
        explicit Run(ServedFixture& test) : here(world), test(test) {
            Backend::Use(test.transport);
            EXPECT_TRUE(Finish(The<BackendSession>().ConnectWithDevice(true)));
            EXPECT_TRUE(Finish(The<Wallet>().Refresh()));
            EXPECT_TRUE(Finish(The<CollectionService>().Refresh()));
        }
        void Pass(float seconds) {
            for (; seconds > 0; seconds -= 0.05f) {
                world.Step(0.05f);
                test.now += 0.05;
                test.transport->Tick();
            }
        }
        template <class T>
        T Finish(Task<T> task) {
            for (int frame = 0; !task.Done() && frame < 3000; ++frame) Pass(0.05f);
            return task.Result();
        }

        World world;
        World::Use here;
        ServedFixture& test;
    };

    EmptyPhone phone;
    World world;
    World::Use here{world};
    std::vector<Mail> mails;
    double now = double(std::time(nullptr));
    std::shared_ptr<EmbeddedServer> transport = ServeInSameFrame(Options());
};

}  // namespace Vorlane
