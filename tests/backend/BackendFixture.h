#pragma once
#include <gtest/gtest.h>

#include "FakeDoor.h"
#include "backend/Backend.h"
#include "backend/BackendSession.h"
#include "backend/ServerLink.h"
#include "engine/Time.h"
#include "engine/World.h"

namespace Vorlane {

/// Claims as the server writes them; nobody checks the signature on this side.
inline std::string Token(const std::string& user, const std::string& which = "first") {
    constexpr std::string_view digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_";
    const std::string claims = R"({"uid":")" + user + R"(","name":")" + user + R"(","exp":4000000000})";
    std::string out;
    uint32_t bits = 0;
    int held = 0;
    for (unsigned char c : claims)
        for (bits = bits << 8 | c, held += 8; held >= 6;) out += digits[bits >> (held -= 6) & 63];
    if (held) out += digits[bits << (6 - held) & 63];
    return out + "." + which;
}

inline ServerAnswer SessionAnswer(const std::string& user, const std::string& which = "first") {
    return {200, R"({"access":")" + Token(user, which) + R"(","refresh":")" + Token(user, "r-" + which) + R"("})"};
}

/// A game whose player "ada" is signed in at a server of our own making.
class BackendFixture : public ::testing::Test {
protected:
    World world;
    std::shared_ptr<FakeDoor> door = std::make_shared<FakeDoor>();

    BackendFixture() {
        Backend::Use(door);
        SignIn("ada");
        door->asked.clear();
    }

    void SignIn(const std::string& user) {
        door->answers["sign_in_device"] = [user](auto&) { return SessionAnswer(user); };
        ASSERT_TRUE(Finish(The<BackendSession>().SignInWithDevice(user)));
    }
    void Pass(float seconds) {
        for (float step = 0.05f; seconds > 0; seconds -= step) world.Step(std::min(step, seconds));
    }
    template <class T>
    T Finish(Task<T> task) {
        for (int frame = 0; !task.Done() && frame < 2000; ++frame) world.Step(0.05f);
        return task.Result();
    }
};

}  // namespace Vorlane
