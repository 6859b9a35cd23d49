#include "base/Log.h"

#include <gtest/gtest.h>

using namespace Vorlane;

TEST(Log, KeepsAMessageOnItsLine) {
    testing::internal::CaptureStderr();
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
