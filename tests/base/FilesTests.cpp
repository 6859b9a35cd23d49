/*
 * Checks that writing a file replaces it as a whole, creates missing folders, cleans up after a
 * failure and never shows a reader a mixture of two texts. Each test works in a temporary folder
 * of its own and collects the logged errors.
 */
#include "base/Files.h"

#include <gtest/gtest.h>

#include <thread>

#include "base/Hash.h"
#include "base/Log.h"

using namespace Vorlane;

namespace {

class FilesTest : public testing::Test {
protected:
    // Only a name so far; the first write has to create the folder.
    const Files::Path folder = std::filesystem::temp_directory_path() / ("vorlane-" + NewGuid());
    std::vector<std::string> errors;
    // Declared after `errors`, which the listener fills.
    LogListener before = ListenToLog([this](LogLevel level, std::string_view line) {
        if (level == LogLevel::Error) errors.emplace_back(line);
    });

    ~FilesTest() override {
        // The listener points to this fixture, so it must go before the fixture does.
        ListenToLog(before);
        std::filesystem::remove_all(folder);
    }
};

}  // namespace

TEST_F(FilesTest, AreReplacedCompletely) {
    const auto file = folder / "deep" / "save.json";
    // The second text is much shorter, so leftovers of the first would show, and its explicit
    // length keeps the zero byte.
    const std::string first(100000, 'x'), second("a\0b", 3);
    EXPECT_FALSE(Files::ReadText(file));
    ASSERT_TRUE(Files::WriteAtomically(file, first));
    EXPECT_EQ(Files::ReadText(file), first);
    ASSERT_TRUE(Files::WriteAtomically(file, second));
    EXPECT_EQ(Files::ReadText(file), second);
    EXPECT_EQ(Files::ReadBytes(file), (std::vector<uint8_t>{'a', 0, 'b'}));
    ASSERT_TRUE(Files::WriteAtomically(file, ""));
    EXPECT_EQ(Files::ReadText(file), "");
    // A single entry means that no temporary file has stayed beside the saved one.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder / "deep"), {}), 1);
}

TEST_F(FilesTest, FailedWritesAreLoggedAndLeaveNoFiles) {
    ASSERT_TRUE(Files::WriteAtomically(folder / "taken" / "inside", "x"));
    // "taken" is a folder by now and cannot be replaced by a file; in the next line "inside" is a
    // file and cannot serve as a folder.
    EXPECT_FALSE(Files::WriteAtomically(folder / "taken", "x"));
    EXPECT_FALSE(Files::WriteAtomically(folder / "taken" / "inside" / "deeper", "x"));
    EXPECT_EQ(errors.size(), 2u);
    EXPECT_FALSE(std::filesystem::exists(folder / "taken.tmp"));
    EXPECT_FALSE(Files::ReadText(folder));
}

TEST_F(FilesTest, TwoWritersNeverMix) {
    const auto file = folder / "shared";
    const std::string a(50000, 'a'), b(70000, 'b');
    auto write = [&](const std::string& text) {
        for (int i = 0; i < 20; ++i) EXPECT_TRUE(Files::WriteAtomically(file, text));
    };
    // The file must exist before the reader starts, since a missing file would equal neither text.
    write(a);
    std::thread one(write, a), two(write, b);
    for (int i = 0; i < 200; ++i) {
        const auto seen = Files::ReadText(file);
        // The texts differ in letter and length, so a partial or mixed file would match neither.
        EXPECT_TRUE(seen == a || seen == b);
    }
    one.join();
    two.join();
}
