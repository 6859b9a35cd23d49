#pragma once
#include <gtest/gtest.h>

#include <ctime>
#include <filesystem>

#include "FakeTransport.h"
#include "backend/Backend.h"
#include "backend/BackendSession.h"
#include "backend/ServerLink.h"
#include "base/Hash.h"
#include "base/Log.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "protocol/SessionToken.h"

namespace Vorlane {

/// The client doesn't check the signature, so any text does.
inline std::string Token(const std::string& user, const std::string& which = "first", int64_t lifetime = 3600) {
    static const int64_t now = std::time(nullptr);  // fixed, so that equal arguments give equal tokens
    const TokenClaims claims{.uid = user, .name = user, .exp = now + lifetime};
    return ToBase64Url(ToJson(claims)) + "." + which;
}

inline SessionTokens Session(const std::string& user, const std::string& which = "first") {
    return {Token(user, which), Token(user, "r-" + which, 60 * 24 * 3600)};
}
inline ServerAnswer SessionAnswer(const std::string& user, const std::string& which = "first") {
    return {200, ToJson(Session(user, which))};
}

/// An empty data folder, deleted after the test.
class EmptyPhone {
public:
    EmptyPhone() {
        std::filesystem::create_directories(folder);
        Resources::UseFolders(Resources::Folder(), folder);
    }
    ~EmptyPhone() {
        Resources::UseFolders(Resources::Folder(), before);  // else preferences would be written after the deletion
        std::filesystem::remove_all(folder);
    }

    const std::filesystem::path before = Resources::DataFolder();
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("vorlane-test-" + NewGuid());
};

template <class T>
T FinishOn(World& world, Task<T> task) {
    for (int frame = 0; !task.Done() && frame < 2000; ++frame) world.Step(0.05f);
    return task.Result();
}

/// A game in which "ada" is signed in at a fake server.
class BackendFixture : public ::testing::Test {
protected:
    EmptyPhone phone;
    World world;
    std::shared_ptr<FakeTransport> transport = std::make_shared<FakeTransport>();

    BackendFixture() {
        transport->answers["live_state"] = [](auto&) { return ServerAnswer{200, "{}"}; };  // no other phone
        Backend::Use(transport);
        SignIn("ada");
        transport->asked.clear();
    }

    void SignIn(const std::string& user) { ASSERT_TRUE(The<BackendSession>().AdoptSession(Session(user))); }
    void Pass(float seconds) {
        for (float step = 0.05f; seconds > 0; seconds -= step) world.Step(std::min(step, seconds));
    }
    template <class T>
    T Finish(Task<T> task) {
        return FinishOn(world, std::move(task));
    }
};

}  // namespace Vorlane
