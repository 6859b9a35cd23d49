/*
 * Checks the shared building blocks of the user interface: texts with currency pictures, colours,
 * collectible cards, countdowns, drawn plates and cached remote pictures. The text and colour
 * tests call plain functions. The others build objects in a World and step it by hand, because
 * resizing, loading and counting take effect in later frames. The plate test compares drawn
 * pixels, and the picture test works on real files in the cache folder.
 */
#include <gtest/gtest.h>

#include "../engine/UiFixture.h"

#include "base/Files.h"
#include "base/Hash.h"
#include "engine/Display.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "ui/CollectibleCardView.h"
#include "ui/Countdown.h"
#include "ui/CurrencyText.h"
#include "ui/GameUi.h"
#include "ui/RemotePicture.h"

namespace Vorlane {
namespace {

TEST(CurrencyTexts, ShowPicturesForTheWordsOfFourLanguages) {
    const std::string coin = "<sprite name=\"coin\">", ticket = "<sprite name=\"ticket\">";
    // A word is replaced where it goes with a number, in either letter case. If the word stands in
    // front with a colon, the picture moves behind the number. Text inside a tag's attributes
    // stays as it is, while a lone "<" doesn't begin a tag.
    const std::pair<std::string, std::string> cases[] = {
        {"Gagne 1 500 pièces !", "Gagne 1 500 " + coin + " !"},
        {"PIÈCES : 20", "20 " + coin},
        {"TICKETS: 3", "3 " + ticket},
        {"5 Scheine und 10 Münzen", "5 " + ticket + " und 10 " + coin},
        {"<b title=\"10 billets\">10 billets</b>", "<b title=\"10 billets\">10 " + ticket + "</b>"},
        {"10 billets < 20 billets", "10 " + ticket + " < 20 " + ticket},
        {"3 joueurs", "3 joueurs"},
    };
    for (const auto& [text, shown] : cases) EXPECT_EQ(CurrencyText::Format(text), shown);
}

TEST(CurrencyTexts, GroupDigitsInThrees) {
    for (auto [value, text] :
         {std::pair{0, "0"}, {999, "999"}, {1000, "1 000"}, {-1500, "-1 500"}, {1234567, "1 234 567"}})
        EXPECT_EQ(GameUi::GroupDigits(value), text);
}

TEST(Colours, ChooseTheMoreReadableText) {
    // White on black is the highest possible contrast: (1 + 0.05) / (0 + 0.05) = 21.
    EXPECT_NEAR(GameUi::ContrastRatio(Color::White, Color::Black), 21, 1e-3f);
    EXPECT_EQ(GameUi::TextOn(Color::White), GameUi::DarkText);
    EXPECT_EQ(GameUi::TextOn(GameUi::DarkText), Color::White);
}

class CardTest : public UiTest {
protected:
    // The function is shared by the process and may refer to a test's local variables, so it is
    // taken away after each test.
    ~CardTest() override { CollectibleCardView::AcquireRemoteArt = nullptr; }
    // A part that was left out and a part with an empty text both read as "".
    std::string Shown(Rect& card, const char* part) {
        SceneObject* found = card.Object().Find(part);
        return found ? found->Get<Label>()->Text() : "";
    }
    CollectibleCardView::Data data{.name = "Léko", .rarityName = "Commun", .level = 7, .owned = true};
};

TEST_F(CardTest, SmallCardsLeaveOutWhatCannotBeRead) {
    Rect& host = Ui::Group(canvas, "Place", At(Anchor::Centre, {600, 900}));
    Rect& card = CollectibleCardView::Create(host, data);
    EXPECT_EQ(Shown(card, "Niveau"), "07");
    EXPECT_EQ(Shown(card, "Rarete"), "COMMUN");
    // Half the width but a third of the height remain. The card takes the smaller share, 1/3, so
    // that it still fits. At that scale the rarity is left out, while the name stays.
    host.SetSize({300, 300});
    world.Step(0.02f);
    world.Step(0.02f);
    EXPECT_FLOAT_EQ(card.Object().LocalScale().x, 1 / 3.0f);
    EXPECT_EQ(Shown(card, "Rarete"), "");
    EXPECT_EQ(Shown(card, "Nom"), "LÉKO");
}

TEST_F(CardTest, CardsNotOwnedHideTheirLevel) {
    data.owned = false;
    EXPECT_EQ(Shown(CollectibleCardView::Create(canvas, data), "Niveau"), "?");
}

TEST_F(CardTest, MayBeDestroyedWhileTheirPictureLoads) {
    // Lets the test decide when the picture arrives: both cards wait for the same one, and the
    // first is destroyed before it comes. Completing it must skip that card and still reach the
    // other.
    TaskCompletion<std::shared_ptr<Sprite>> picture;
    CollectibleCardView::AcquireRemoteArt = [&](std::string) { return picture.GetTask(); };
    data.remoteArtKey = "player_leko";
    Rect& going = CollectibleCardView::Create(canvas, data);
    Rect& staying = CollectibleCardView::Create(canvas, data);
    going.Object().Destroy();
    picture.Complete(Sprite::Make("Léko", Texture::FromImage("Léko", Image32(100, 200))));
    world.Step(0.02f);
    world.Step(0.02f);
    EXPECT_TRUE(staying.Object().Find("Illustration")->Get<RawImage>()->GetTexture());
}

TEST(Countdowns, ShowTheTimeLeftAndRaiseEndedOnce) {
    World world;
    Label& label = Ui::Label(Ui::Root("Page", 0), "Temps", {.text = ""});
    auto& countdown = label.AddSibling<Countdown>();
    int ended = 0;
    countdown.Ended.Add([&] { ++ended; });
    // Part seconds are rounded up: 3661.5 becomes 3662, which is 1 hour, 1 minute and 2 seconds.
    // The clock thus doesn't show zero while time is left.
    countdown.Start(3661.5);
    EXPECT_EQ(label.Text(), "01:01:02");
    // Starting again replaces the first countdown, which never ended. The 60 steps make 3 seconds,
    // so the clock stays at zero for about two of them without raising Ended again.
    countdown.Start(1);
    for (int i = 0; i < 60; ++i) world.Step(0.05f);
    EXPECT_EQ(label.Text(), "00:00:00");
    EXPECT_EQ(ended, 1);
    // Exactly one day is still shown in hours; the longer time gets a place for days in front.
    EXPECT_EQ(Countdown::Clock(86400), "24:00:00");
    EXPECT_EQ(Countdown::Clock(2 * 86400 + 5), "2:00:00:05");
}

class PlatePicture : public UiPicture {
protected:
    PlatePicture() : UiPicture(300, 200) {}
};

TEST_F(PlatePicture, LeavesOutOnlyWhatItsOwnLayersHide) {
    // A strongly green ground shows through wherever a hidden layer was left out by mistake, and
    // green is the channel compared below.
    Image& ground = Ui::Box(canvas, "Pelouse", {.color = Color(0.4f, 0.8f, 0.2f)});
    Plate& plate = GameUi::Panel(ground, "Plaque", At(Anchor::Centre, {220, 120}), {});
    auto& group = plate.AddSibling<CanvasGroup>();
    // The radius of 80 is more than half the shorter side of each size used here, so the corners
    // have to be cut down to fit.
    const PlateLook looks[] = {{}, {.golden = true}, {.radius = 80}, {.line = 0}, {.radius = 4, .depth = 0}};
    for (const Vec2 size : {Vec2(220, 120), Vec2(200, 44), Vec2(70, 70), Vec2(50, 50), Vec2(38, 60), Vec2(30, 30)})
        for (const PlateLook& look : looks) {
            plate.GetRect().SetSize(size);
            plate.SetLook(look);
            group.SetAlpha(0.9999f);  // slightly transparent: no layer is left out
            Draw();
            // A copy is needed, because the next Draw overwrites the picture.
            const Image32 whole = picture;
            group.SetAlpha(1);
            Draw();
            int worst = 0;
            for (size_t i = 0; i < whole.pixels.size(); ++i)
                worst = std::max(worst, std::abs(whole.pixels[i].g - picture.pixels[i].g));
            EXPECT_LE(worst, 8) << size.x << " wide, look " << &look - looks;
        }
}

TEST(RemotePictures, AreReadFromTheCacheOnlyWithTheRightDigest) {
    World world;
    const std::string url = "https://pictures.example/amina.png";
    // The name of the cached file is the digest of its URL; the digest given to Show is that of
    // its contents.
    const auto file = Resources::CacheFolder() / "pictures" / Sha256(url);
    std::filesystem::create_directories(file.parent_path());
    ASSERT_TRUE(Display::SavePng(file.string(), Image32(8, 8)));
    const std::string digest = Sha256(*Files::ReadBytes(file));

    Image& image = Ui::Box(Ui::Root("Page", 0), "Visage");
    auto& picture = image.AddSibling<RemotePicture>();
    picture.Show("http://pictures.example/amina.png");  // plain http: the picture could have been tampered with
    EXPECT_FALSE(image.GetSprite());
    const auto months = std::filesystem::file_time_type::clock::now() - std::chrono::days(100);
    // Showing the picture must renew this old date, or the cleaning below would remove it.
    std::filesystem::last_write_time(file, months);
    picture.Show(url, digest);
    for (int i = 0; i < 5; ++i) world.Step(0.02f);
    EXPECT_TRUE(image.GetSprite());

    const auto forgotten = file.parent_path() / "forgotten";
    std::filesystem::copy_file(file, forgotten);
    // The copy gets the old date explicitly, since copying makes a new file with the current time.
    std::filesystem::last_write_time(forgotten, months);
    World next;
    World::Use there(next);
    // The first request in a new World cleans the cache: the copy, 100 days old and not shown, has
    // to go.
    RemotePictures::Get(url);
    EXPECT_FALSE(std::filesystem::exists(forgotten));
    EXPECT_TRUE(std::filesystem::exists(file)) << "it was shown just now";
    // The cache folder outlives the test, so the picture is removed by hand.
    std::filesystem::remove(file);
}

}  // namespace
}  // namespace Vorlane
