// The shared parts of the match screens, and how those screens fit on different phones.

#include "engine/Display.h"
#include "match/AllocationCount.h"
#include "match_hud/FoulBanner.h"
#include "match_hud/MatchActionHud.h"
#include "match_hud/MatchEndScreen.h"
#include "match_hud/MatchHudView.h"
#include "match_hud/TurnHud.h"
#include "match_scene/MatchFixture.h"
#include "scenes/MatchHudScene.h"
#include "ui/MatchUi.h"
#include "ui/PopIn.h"
#include "ui/TextVertexAnimator.h"
#include "ui/UiWindowFit.h"

namespace Vorlane::Match::Runtime {
namespace {

// Members are built in order: the world, then its use, then the canvas, so MatchUi::Hud() is first
// asked for while this test's world is current. They are destroyed in reverse, which leaves the
// world in use until last. Keep this order when adding members.
class Kit : public testing::Test {
protected:
    Kit() { Display::Resize(1920, 1080); }
    void Run(float seconds) {
        // Time advances in whole frames until it reaches the wanted length, so any positive time
        // takes at least one step and can overshoot by part of a frame.
        for (float t = 0; t < seconds; t += Phone::Frame) world.Step(Phone::Frame);
    }

    World world;
    World::Use here{world};
    Canvas& hud = MatchUi::Hud();
};

TEST_F(Kit, HasOneCanvasAMatch) {
    EXPECT_EQ(&MatchUi::Hud(), &hud);
    // A hidden canvas must still be found. A lookup that saw only active objects would make a
    // second canvas here, and the addresses would differ.
    hud.Object().SetActive(false);
    EXPECT_EQ(&MatchUi::Hud(), &hud);
}

TEST_F(Kit, ReadsColours) {
    EXPECT_EQ(MatchUi::Hex("9BC75A"), MatchUi::Primary);
    // Too few digits, or letters outside hex, give bright magenta instead of an error, so a
    // mistyped colour stands out on the screen.
    for (const char* broken : {"", "9BC75", "no hex"}) EXPECT_EQ(MatchUi::Hex(broken), Color(1, 0, 1)) << broken;
}

TEST_F(Kit, KeepsAChosenColourOnSecondaryButtons) {
    const Color plain = Color::Hex(0x234852);
    // White, clear and the primary colour count as no choice of their own and are replaced by the
    // plain secondary colour. Gold stands for a deliberate choice and must survive the skinning.
    for (auto [before, after] : {std::pair{Color::White, plain},
                                 {Color::Clear, plain},
                                 {MatchUi::Primary, plain},
                                 {MatchUi::Gold, MatchUi::Gold}}) {
        Image& image = Ui::Box(hud, "Bouton", {.color = before});
        EXPECT_TRUE(MatchUi::SkinButton(image, false, 90));
        EXPECT_EQ(image.GetColor(), after);
    }
}

TEST_F(Kit, ColoursAChoiceByWhetherItIsMade) {
    Image& image = Ui::Box(hud, "Choix", {.color = MatchUi::Gold});
    // One image goes through both states, from gold to the selected colour and on to the cell
    // colour. Unlike a secondary button, a choice keeps nothing of the colour that it had before.
    for (auto [selected, colour] : {std::pair{true, MatchUi::Selection}, {false, MatchUi::Cell}}) {
        EXPECT_TRUE(MatchUi::SkinChoice(image, selected));
        EXPECT_EQ(image.GetColor(), colour);
    }
}

TEST_F(Kit, MovesLettersRelativeToTheirRestingPlaces) {
    Label& label = Ui::Label(hud, "Texte", {.text = "A  B"});
    TextVertexAnimator letters;
    letters.Capture(&label);
    // The two spaces count as characters too, so the indices are 0 for A, 1 and 2 for the spaces
    // and 3 for B.
    ASSERT_EQ(letters.CharacterCount(), 4);
    // A copy is needed because the animator writes into the label's own vertices, and the resting
    // places would otherwise change with them.
    const std::vector<UiVertex> rest(label.Vertices().begin(), label.Vertices().end());
    const auto first = [&] { return label.Vertices()[size_t(label.Letters()[0].first)]; };

    // The same offset is applied three times. Because each call starts from the captured place,
    // the letter ends at (5, 7) from its rest and not at (15, 21).
    for (int frame = 0; frame < 3; ++frame) letters.Deform(0, {1, 1}, {5, 7}, 0);
    EXPECT_EQ(first().position, rest[0].position + Vec2(5, 7));
    letters.Fade(0, 0.5f);
    // Half of full opacity is 255 * 0.5 = 127.5, which is rounded up to 128.
    EXPECT_EQ(first().color.a, 128);
    letters.DeformGroup(1, 2, {9, 9}, {99, 99}, 45);  // a group without visible letters
    // Index 4 is one past the last of the four characters and must be ignored.
    letters.Deform(4, {9, 9}, {0, 0}, 0);
    letters.Restore();
    // Every vertex is compared, so this also catches a stray change made by the two calls before
    // Restore.
    for (size_t i = 0; i < rest.size(); ++i) {
        EXPECT_EQ(label.Vertices()[i].position, rest[i].position);
        EXPECT_EQ(label.Vertices()[i].color, rest[i].color);
    }
    // The animator outlives its label here. It has to notice that the label is gone, do nothing in
    // Deform and report no characters, rather than use the old pointer.
    label.Object().Destroy();
    letters.Deform(0, {2, 2}, {0, 0}, 0);
    EXPECT_EQ(letters.CharacterCount(), 0);
}

TEST_F(Kit, LeavesNoPanelSmallOrFaded) {
    Image& panel = Ui::Box(hud, "Panneau");
    auto& group = panel.AddSibling<CanvasGroup>();
    panel.AddSibling<PanelPop>();
    // This stops in the middle of the pop-in, while the panel is still partly transparent. Without
    // that check the rest of the test would prove nothing.
    Run(0.05f);
    EXPECT_LT(group.Alpha(), 1);
    // Hiding the panel interrupts the animation, and no later frame would finish it. The final
    // opacity and size must therefore be set at once, or the panel would come back small and
    // faded.
    panel.Object().SetActive(false);
    EXPECT_EQ(group.Alpha(), 1);
    EXPECT_EQ(panel.Object().LocalScale(), Vec3(1));
}

TEST_F(Kit, ShrinksWindowsWhileTheyDoNotFit) {
    Rect& parent = Ui::Group(hud, "Place");
    Rect& window = Ui::Group(parent, "Fenêtre", At(Anchor::Centre, {1300, 1020}));
    window.AddSibling<UiWindowFit>();
    const Vec2 large(2400, 1200), small(1200, 900);
    // In the small room the height decides: 0.94 * 900 / 1020 is about 0.83, while the width would
    // allow 0.94 * 1200 / 1300, about 0.87. The large room has space for the full size, and its
    // second turn shows that a shrunken window grows back but not beyond 1.
    for (auto [room, scale] : {std::pair{large, 1.0f}, {small, 0.94f * 900 / 1020}, {large, 1.0f}}) {
        parent.Set(At(Anchor::Centre, room));
        Run(0.02f);
        EXPECT_NEAR(window.Object().LocalScale().x, scale, 1e-4f);
    }
}

// ---- All screen sizes

struct Shown {
    std::string path;
    Area pixels;
};

/// All visible texts with the area that their letters cover.
std::vector<Shown> ShownTexts() {
    std::vector<Shown> shown;
    for (Label* label : Scenes::FindAll<Label>()) {
        if (label->Text().empty() || !label->Enabled()) continue;
        const Mat4 toPixels = label->GetRect().LocalToPixels();
        // The limits start the wrong way round so that the first vertex sets both. A label without
        // vertices keeps them, and its inverted area then passes the bounds check and meets no
        // other text.
        Vec2 low(1e9f), high(-1e9f);
        for (const UiVertex& vertex : label->Vertices()) {
            const Vec2 at(toPixels * Vec4(vertex.position, 0, 1));
            low = glm::min(low, at), high = glm::max(high, at);
        }
        shown.push_back({label->Object().Path(), {low.x, low.y, high.x - low.x, high.y - low.y}});
    }
    return shown;
}

// The comparisons are strict, so areas that only share an edge don't meet: one from 0 to 10 and
// one from 10 to 20 are apart.
bool Meet(const Area& a, const Area& b) {
    return a.x < b.XMax() && b.x < a.XMax() && a.y < b.YMax() && b.y < a.YMax();
}

void ExpectWholeAndApart(const std::vector<Shown>& texts, const Area& room) {
    for (const Shown& text : texts) {
        EXPECT_TRUE(text.pixels.x >= room.x && text.pixels.y >= room.y && text.pixels.XMax() <= room.XMax() &&
                    text.pixels.YMax() <= room.YMax())
            << text.path << " is cut off at " << room.XMax() << " x " << room.YMax();
        // Comparing addresses within the one vector checks each pair once and keeps a text from
        // being compared with itself.
        for (const Shown& other : texts)
            if (&other < &text) {
                EXPECT_FALSE(Meet(text.pixels, other.pixels)) << text.path << " lies on " << other.path;
            }
    }
}

// The match's world must already be in use, because the HUD is built into the active scene.
void AddDisplays(Phone& phone) {
    BuildMatchHud(Scenes::Active());
    phone.Runner().AddSibling<MatchActionHud>();
    FoulBanner::Ensure(phone.Runner());
    TurnHud::Ensure(phone.Runner());
}

TEST(MatchLayout, ShowsEveryTextWholeAndApart) {
    for (const Vec2 size : {Vec2(1600, 900), Vec2(1600, 720), Vec2(1024, 768)}) {
        Display::Resize(int(size.x), int(size.y));
        Phone phone;
        World::Use here(phone.world);
        AddDisplays(phone);
        // A very long club name puts the layout under strain. The home label is read back from the
        // context below, so the test shows the text that the game would show.
        phone.Runner().Context().teamNameSlot0 = "Association sportive des grands lacs de l'Ouest";
        phone.StartPlay();
        TeamVisual home{.displayName = phone.Runner().Context().GetDisplayLabel(0)}, away{.displayName = "Rouge"};
        Scenes::FindFirst<MatchHudView>()->ApplyTeamVisuals(home, away);
        // The foul and the feedback are raised together so that their messages compete for space
        // with the rest of the HUD.
        phone.Rules().FoulCommitted(0);
        phone.Runner().ActionFeedback("INTERCEPTION · +25 ESSENCES");
        phone.Run(0.3f);

        const std::vector<Shown> texts = ShownTexts();
        // Without a minimum count, a HUD that showed nothing would pass the layout check.
        EXPECT_GE(texts.size(), 7u);
        ExpectWholeAndApart(texts, {0, 0, size.x, size.y});
    }
    // The display size outlives the test, so it is set back for those that follow.
    Display::Resize(1600, 720);
}

TEST(MatchLayout, TheEndScreenFitsAnyNumberOfScorers) {
    for (const Vec2 size : {Vec2(1600, 720), Vec2(1280, 720), Vec2(1280, 960)})
        for (int scorers : {0, 2, Phone::Pieces}) {
            Display::Resize(int(size.x), int(size.y));
            Phone phone({.opponent = OpponentKind::Ai});
            World::Use here(phone.world);
            auto& screen = Scenes::Active().Add("Fin du match").Add<MatchEndScreen>();
            phone.StartPlay();
            for (int scorer = 0; scorer < scorers; ++scorer) {
                // Integer division gives the scorer's slot: pieces 0 to 4 score for slot 0, and
                // piece 7 gives 7 / 5 = 1.
                phone.Rules().RegisterGoal(scorer / 5, scorer);
                // Play has to return to aiming before the next goal is registered.
                phone.RunUntil([&] { return phone.State().phase == MatchPhase::Aiming; }, 5);
            }
            if (scorers) screen.SetRewardText("Victoire par forfait  ·  +12 Elo · Diamant");
            phone.Rules().EndMatch();
            phone.Run(4);
            // The layout is brought up to date before measuring, so that the areas belong to the
            // final texts.
            Layout::UpdateAll();
            ExpectWholeAndApart(ShownTexts(), {0, 0, size.x, size.y});
        }
    Display::Resize(1600, 720);
}

TEST(MatchLayout, AllocatesNothingWhileTheClockStandsStill) {
    Phone phone;
    World::Use here(phone.world);
    AddDisplays(phone);
    phone.StartPlay();
    phone.Run(2);
    const Label& clock = *Scenes::FindFirst<MatchHudView>()->timerText;
    const std::string before = clock.Text();
    // Counting begins just after the clock's text has changed, which leaves the longest possible
    // time before the next change. A new text within the 30 frames could allocate and spoil the
    // count.
    phone.RunUntil([&] { return clock.Text() != before; }, 2);
    const size_t allocations = AllocationCount();
    for (int frame = 0; frame < 30; ++frame) phone.Step();
    EXPECT_EQ(AllocationCount(), allocations);
}

}  // namespace
}  // namespace Vorlane::Match::Runtime
