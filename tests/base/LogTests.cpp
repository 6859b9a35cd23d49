/*
 * Checks that a message cannot break out of its line and that listeners may log or replace
 * themselves while they are called.
 */
#include "base/Log.h"

#include <gtest/gtest.h>

using namespace Vorlane;

TEST(Log, KeepsAMessageOnItsLine) {
    testing::internal::CaptureStderr();
    // Control characters appear as hex codes, while the é stays. The literal is split because
    // "\x9bc" would be read as one longer escape.
    LogWarning(
        "[Server] a\nerror: b\x1b[2J é \xc2\x9b"
        "c");
    StampLog();
    LogInfo("[Server] later");
    const std::string log = testing::internal::GetCapturedStderr();
    const size_t second = log.find('\n') + 1;
    EXPECT_EQ(log.substr(0, second), "warning: [Server] a\\x0aerror: b\\x1b[2J é \\x9bc\n");
    EXPECT_TRUE(log.substr(second).starts_with("20")) << log;
    EXPECT_TRUE(log.ends_with("Z [Server] later\n")) << log;
}

TEST(Log, ListenersMayLogAndRemoveThemselves) {
    std::string heard;
    const LogListener before = ListenToLog([&](LogLevel, std::string_view) { heard += "outer "; });
    const LogListener outer = ListenToLog([&](LogLevel, std::string_view) {
        heard += "inner ";
        // Removing itself first keeps the next LogInfo from calling this listener again.
        ListenToLog({});
        LogInfo("[Test] without a listener");
    });
    LogInfo("[Test] first");
    ListenToLog(outer);
    LogInfo("[Test] second");
    EXPECT_EQ(heard, "inner outer ");
    ListenToLog(before);
}
