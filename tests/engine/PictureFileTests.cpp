/*
 * Writes small pictures into a temporary folder, then reads them back as images, textures and
 * sprites. Whole files must return the same pixels; cut, damaged or oversized ones must be refused
 * without a crash. Textures are also checked over two displays in a row, and materials for how
 * their values are named and copied. A test that uses files creates its `ContentFolder` first,
 * because that also points `Resources` at the folder.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "base/Files.h"
#include "base/PictureHeader.h"
#include "engine/Display.h"
#include "engine/Material.h"
#include "engine/Resources.h"

namespace Vorlane {
namespace {

/// A temporary resource folder, deleted after the test.
struct ContentFolder {
    std::filesystem::path path = std::filesystem::temp_directory_path() / "vorlane-picture-tests";
    ContentFolder() {
        std::filesystem::create_directories(path / "UI");
        Resources::UseFolders(path, path / "data");
    }
    ~ContentFolder() { std::filesystem::remove_all(path); }
};

Image32 Gradient(int width, int height) {
    Image32 image(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) image.At(x, y) = {uint8_t(x * 5), uint8_t(y * 9), 77, uint8_t(255 - x)};
    return image;
}

TEST(Pictures, DecodeOrAreRejected) {
    const ContentFolder folder;
    const Image32 original = Gradient(40, 20);
    ASSERT_TRUE(Display::SavePng((folder.path / "a.png").string(), original));
    const auto file = *Files::ReadBytes(folder.path / "a.png");
    const auto decoded = DecodeImage(file, 40);
    ASSERT_TRUE(decoded);
    EXPECT_TRUE(decoded->pixels == original.pixels) << "row 0 is the lowest";
    // The limit is inclusive: a picture 40 wide passes with 40 and fails with 39.
    EXPECT_FALSE(DecodeImage(file, 39));

    // The closing chunk takes 12 bytes. A cut before it always loses something that the picture
    // needs.
    for (size_t length = 0; length < file.size() - 12; length += 7)  // the last chunk has no data
        EXPECT_FALSE(DecodeImage(std::span(file).first(length))) << length;
    for (size_t at = 0; at < file.size(); at += 5) {  // damaged anywhere: refused or decoded, never a crash
        auto damaged = file;
        // The mask isn't zero, so the byte really changes.
        damaged[at] ^= 0x5a;
        const auto image = DecodeImage(damaged, 100);
        EXPECT_TRUE(!image || image->width <= 100);
    }
}

TEST(Pictures, HugeOnesAreRejectedByTheirHeader) {
    std::vector<uint8_t> jpeg{0xff, 0xd8, 0xff, 0xe0, 0, 4, 1, 2,    0xff, 0xc0, 0,   11,
                              8,    0x20, 0,    0x20, 0, 1, 1, 0x11, 0,    0xff, 0xd9};
    EXPECT_FALSE(DecodeImage(jpeg));
    // A larger limit doesn't help.
    EXPECT_FALSE(DecodeImage(jpeg, 9000)) << "no picture data";
}

TEST(Pictures, JpegsInPrintColoursOrWithAHiddenSizeAreRejected) {
    const std::vector<uint8_t> jpeg{0xff, 0xd8, 0xff, 0xc0, 0, 11, 8, 0, 16, 0, 16, 3, 1, 0x11, 0, 0xff, 0xd9};
    EXPECT_TRUE(PictureHeader::Read(jpeg));
    auto printed = jpeg;
    // Only this byte differs from the header that was just accepted, so the refusal must come from
    // it.
    printed[11] = 4;
    EXPECT_FALSE(PictureHeader::Read(printed));
    for (const uint8_t marker : {0x01, 0xd0, 0xd7}) {  // followed by what reads like the length of an empty segment
        auto hidden = jpeg;
        // Placed in front of a header that is fine on its own: a reader that skipped these four
        // bytes would go on and accept it.
        hidden.insert(hidden.begin() + 2, {0xff, marker, 0, 2});
        EXPECT_FALSE(PictureHeader::Read(hidden)) << int(marker);
    }
}

TEST(Pictures, AreWholeWhenFirstDrawnAndOnTheNextDisplay) {
    const ContentFolder folder;
    const Image32 opaque(16, 8, {90, 160, 30, 255});
    ASSERT_TRUE(Display::SavePng((folder.path / "a.png").string(), opaque));
    const auto file = *Files::ReadBytes(folder.path / "a.png");
    // A damaged file is refused when the texture is made, not when it is first drawn.
    EXPECT_FALSE(Texture::FromFile("cut", {file.begin(), file.end() - 9}, {}));

    const auto texture = Texture::FromFile("a", file, {});
    // Passes through both displays without being drawn, so opening and closing must also cope with
    // a texture that was never used.
    const auto neverDrawn = Texture::FromFile("b", file, {});
    ASSERT_TRUE(texture && neverDrawn);
    for (int display : {1, 2}) {
        // Both textures were made before any display was open. They must keep what is needed to
        // draw them again after the first display is closed.
        ASSERT_TRUE(Display::Open({.width = 16, .height = 16, .headless = true}));
        const auto target = RenderTexture::Make("Copy", 16, 8);
        Painter(*target).Quad({0, 0, 1, 1}, texture.get());
        // The target has the size of the picture and alpha is 255, so the copy has to match
        // exactly.
        EXPECT_TRUE(target->ReadBack().pixels == opaque.pixels) << "display " << display;
        Display::Close();
    }
}

TEST(Pictures, SpritesAreCutByTheTable) {
    const ContentFolder folder;
    for (const char* name : {"UI/Cadre d'or.png", "UI/Plain.png"})
        ASSERT_TRUE(Display::SavePng((folder.path / name).string(), Gradient(16, 8)));
    Files::WriteAtomically(folder.path / "UI/Broken.png", std::string_view("no picture"));
    // Written after `UseFolders` but before the first sprite is loaded. The comment and the
    // nonsense line must not spoil the entry behind them, whose name contains a space and an
    // apostrophe.
    Files::WriteAtomically(folder.path / "sprites.txt",
                           std::string_view("# cuts\nnonsense\nUI/Cadre d'or = 1 2 3 4 50  # gold\n"));
    const auto cut = Resources::Load<Sprite>("UI/Cadre d'or"), plain = Resources::Load<Sprite>("UI/Plain");
    ASSERT_TRUE(cut && plain);
    EXPECT_EQ(cut->border, Vec4(1, 2, 3, 4));
    EXPECT_EQ(cut->pixelsPerUnit, 50);
    // A sprite without an entry gets no border and 100 pixels per unit.
    EXPECT_EQ(plain->border, Vec4(0));
    EXPECT_EQ(plain->pixelsPerUnit, 100);
    // Loading again gives the same object, not an equal one.
    EXPECT_EQ(Resources::Load<Sprite>("UI/Plain"), plain);
    EXPECT_FALSE(Resources::Load<Texture>("UI/Broken"));
    EXPECT_FALSE(Resources::Load<Sprite>("UI/Missing"));
}

TEST(Materials, AnswerByEitherNameOfAValue) {
    const auto net = Resources::Load<Material>("Effects/modern_goal_net");
    ASSERT_TRUE(net);
    EXPECT_FALSE(Resources::Load<Material>("Effects/none"));
    EXPECT_FALSE(Material::Make("None", "No such shader"));

    const auto lit = Material::Make("Ground 1", "Standard");
    lit->Set("_MainTex", Texture::FromImage("NewStade", Image32(1, 1)));
    const auto copy = lit->Copy();
    // Clears what was set as `_MainTex`. The copy has its own values, so it keeps its texture.
    lit->SetTexture(nullptr);
    EXPECT_EQ(copy->MainTexture()->Name(), "NewStade");
    EXPECT_NE(copy->Id(), lit->Id());
}

}  // namespace
}  // namespace Vorlane
