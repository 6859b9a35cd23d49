/*
 * Drives the loading curtain through good, slow, stuck and failing loads, and checks how long it
 * stays, what it asks and which scene it ends in. Tests steer it through static hooks for the
 * download, the scene's readiness and the progress, then step the world until something shows. A
 * failed download leads to a question; a local match waits for the answer, while an online match
 * goes on without pictures after a limit. The fixture clears the hooks after each test, since some
 * refer to a test's local variables.
 */
#include <stdexcept>

#include "base/Log.h"
#include "engine/InputSource.h"
#include "engine/TaskTools.h"
#include "engine/Time.h"
#include "engine/UiFixture.h"
#include "match_scene/LoadingCurtain.h"
#include "match_scene/Matches.h"
#include "scenes/Scenes.h"

namespace Vorlane::Match::Runtime {
namespace {

using Curtain = LoadingCurtain;

class CurtainTest : public UiTest {
protected:
    CurtainTest() {
        for (const char* name : {"Before", "Match", Curtain::HomeScene}) Scenes::Register(name, [](Scene&) {});
        Scenes::Load("Before");
        Frames(2);
    }
    ~CurtainTest() override {
        Curtain::PrepareMedia = nullptr;
        Curtain::SceneReady = nullptr;
        Curtain::PreparationProgress = nullptr;
    }

    /// Waits for `done`, at most a minute, and returns the real seconds that it took.
    float Wait(const std::function<bool()>& done) {
        // Real time is used because game time hardly moves behind the curtain. Running out of time
        // is no failure here: the result is then about 60, so a test that must tell the two apart
        // checks its condition again.
        const double since = Time::RealNow();
        while (!done() && Time::RealNow() - since < 60) world.Step(1 / 60.0f);
        return float(Time::RealNow() - since);
    }
    static bool Shows(const char* text) {
        for (const Label* label : Scenes::FindAll<Label>())
            if (label->Text().find(text) != std::string::npos) return true;
        return false;
    }
    // Null is no button name, so Answer can tell the back key by comparing pointers.
    static constexpr const char* BackKey = nullptr;
    // The question is known by the word "impossible". If it doesn't come, ASSERT leaves only this
    // method, and the calling test goes on.
    void Answer(const char* button) {
        Wait([&] { return Shows("impossible"); });
        ASSERT_TRUE(Shows("impossible"));
        if (button == BackKey) return InputSource::Back();
        Scenes::Find(button)->Get<Button>()->Click();
    }
    static std::string Here() { return Scenes::Active().Name(); }
    static constexpr auto Open = [] { return !Curtain::IsVisible(); };
    static constexpr auto Asks = [] { return Shows("RÉESSAYER"); };
};

Task<void> FailedDownload() {
    throw std::runtime_error("pas de réseau");
    // This line is not reached, but it makes the function a coroutine, so the error comes out of
    // the task and not out of the call.
    co_return;
}

Task<void> EndlessDownload() {
    co_await Until([] { return false; });
}

TEST_F(CurtainTest, StaysForTwoSecondsThenFades) {
    Matches::Start({.poster = Poster{.title = "MATCH AMICAL"}, .scene = "Match"});
    EXPECT_TRUE(Shows("Chargement du match"));
    Wait([] { return Here() == "Match"; });
    EXPECT_TRUE(Curtain::IsVisible());
    Wait(Open);
    // The clock counts from the start of the test, so this is the whole time until the curtain has
    // gone, about 2.9 s.
    EXPECT_NEAR(Time::RealNow(), 2 + 0.4f + 0.5f, 0.15f);
    EXPECT_FALSE(Matches::Plan().poster);

    // With 0 as the last argument the two seconds of minimum stay fall away.
    Curtain::LoadScene("Before", "", 0);
    EXPECT_LT(Wait(Open), 1.4f);
}

TEST_F(CurtainTest, OpensOnceTheSceneIsReady) {
    bool ready = false;
    Scenes::Register("Slow", [&](Scene&) { Curtain::SceneReady = [&] { return ready; }; });
    Curtain::LoadScene("Slow");
    Frames(600);
    // The count stops at 94 % for as long as the scene says that it is not ready.
    EXPECT_TRUE(Shows("94 %"));
    ready = true;
    Wait(Open);
    EXPECT_EQ(Here(), "Slow");
}

TEST_F(CurtainTest, NeverWaitsWithoutAnEnd) {
    Scenes::Register("Stuck", [](Scene&) { Curtain::SceneReady = [] { return false; }; });
    for (const char* scene : {"Stuck", "No such scene"}) {
        const auto before = ListenToLog({});  // hides the expected error message
        Curtain::LoadScene(scene);
        Wait(Open);
        ListenToLog(before);
        EXPECT_TRUE(Open()) << scene;
        EXPECT_EQ(Here(), Curtain::HomeScene) << scene;
    }
    Curtain::PrepareMedia = EndlessDownload;
    Curtain::LoadScene("Match");
    Wait(Asks);
    EXPECT_TRUE(Asks()) << "a download that never ends";
}

/// A slow download must not count as failed while it still makes progress.
TEST_F(CurtainTest, WaitsForWorkThatGoesOn) {
    int downloads = 0, homes = 0;
    // This lambda is no coroutine: the count goes up at the call, and the task it returns takes 50
    // s.
    Curtain::PrepareMedia = [&]() -> Task<void> { return ++downloads, Delay(50); };
    Curtain::LoadScene("Match");
    Wait(Asks);
    // Trying again while the first download still runs must take that one up, so the count stays
    // 1.
    Answer("Réessayer le stade");
    Wait(Open);
    EXPECT_EQ(Here(), "Match");
    EXPECT_EQ(downloads, 1);

    Curtain::PrepareMedia = nullptr;
    // Goes up by one every ten seconds, so the 45 s that the home scene needs never look like a
    // standstill.
    Curtain::PreparationProgress = [] { return std::floor(Time::RealNow() / 10); };
    Scenes::Register(Curtain::HomeScene, [&](Scene&) {
        ++homes;
        Curtain::SceneReady = [since = Time::RealNow()] { return Time::RealNow() - since > 45; };
    });
    Curtain::LoadScene(Curtain::HomeScene);
    EXPECT_GT(Wait(Open), 45);
    // The home scene is also where a failed load ends, so a second build would mean that the
    // curtain gave up.
    EXPECT_EQ(homes, 1);
}

TEST_F(CurtainTest, AMatchWithoutItsPicturesLeavesTheChoice) {
    int tries = 0;
    Curtain::PrepareMedia = [&] { return ++tries, FailedDownload(); };
    struct Case {
        const char* button;
        const char* scene;
    };
    for (const Case& c : {Case{"Jouer sans", "Match"}, {"Retour", Curtain::HomeScene}, {BackKey, Curtain::HomeScene}}) {
        tries = 0;
        Scenes::Load("Before");
        Frames(2);
        Matches::Start({.scene = "Match"});
        Answer("Réessayer le stade");
        EXPECT_TRUE(Shows("pas de réseau"));
        // Without this wait the next Answer could find the first question still on the screen.
        Wait([&] { return tries == 2; });
        Answer(c.button);
        Wait(Open);
        EXPECT_EQ(Here(), c.scene);
        EXPECT_EQ(Matches::Expected(), Here() == "Match") << "a match that was left is forgotten";
    }
}

struct Online : MatchLead {
    // The string belongs to the test and must outlive the lead.
    std::string& reason;
    double since = Time::RealNow();
    explicit Online(std::string& reason) : reason(reason) {}
    std::optional<double> AwaitedSince() const override { return since; }
    void LoadingFailed(const std::string& why) override { reason = why; }
};

TEST_F(CurtainTest, OnlyALocalMatchCanBeLeftWhileItsPicturesLoad) {
    std::string reason;
    Curtain::PrepareMedia = EndlessDownload;
    for (const bool online : {true, false}) {
        Matches::Start({.lead = online ? std::make_shared<Online>(reason) : nullptr, .scene = "Match"});
        Frames(60);
        InputSource::Back();
        Frames(2);
        EXPECT_EQ(Shows("RETOUR AU MENU"), !online);
        EXPECT_FALSE(Shows("impossible"));
    }
    InputSource::Back();
    Wait(Open);
    EXPECT_EQ(Here(), Curtain::HomeScene);
}

/// Another player waits: the match begins without the pictures, and only a scene that fails calls it off.
TEST_F(CurtainTest, AnOnlineMatchDoesntWaitForPictures) {
    std::string reason;
    Curtain::PrepareMedia = FailedDownload;
    Matches::Start({.lead = std::make_shared<Online>(reason), .scene = "Match"});
    Answer("Réessayer le stade");
    EXPECT_TRUE(Shows("2 RESTANTS"));
    EXPECT_FALSE(Scenes::Find("Jouer sans"));
    Frames(2);
    Answer("Réessayer le stade");
    // The first failure left two more tries; once both are used up, the match starts without its
    // pictures and without another question.
    EXPECT_LT(Wait([] { return Here() == "Match"; }), 1) << "the third failure";

    for (const auto& [media, what] : {std::pair(&FailedDownload, "nobody answers"), {&EndlessDownload, "too slow"}}) {
        Scenes::Load("Before");
        Frames(2);
        Curtain::PrepareMedia = media;
        Matches::Start({.lead = std::make_shared<Online>(reason), .scene = "Match"});
        // Either way thirty seconds are the limit, and the lead is told of no failure.
        EXPECT_NEAR(Wait([] { return Here() == "Match"; }), 30, 0.5f) << what;
        EXPECT_EQ(reason, "");
    }

    Curtain::PrepareMedia = nullptr;
    Matches::Start({.lead = std::make_shared<Online>(reason), .scene = "No such scene"});
    Wait([&] { return !reason.empty(); });
    EXPECT_EQ(reason, "presentation_failed");
    EXPECT_TRUE(Curtain::IsVisible()) << "until the session leads elsewhere";
    Curtain::AbortPreparation();
    EXPECT_FALSE(Curtain::IsVisible());
}

TEST_F(CurtainTest, NoClockRunsWhereNobodySees) {
    float unseen = -1;
    Scenes::Register("Played", BuildMatchSandbox);
    Curtain::LoadScene("Played");
    Wait([] { return Here() == "Played"; });
    const double since = Time::Now();
    // The comma notes the game time of the first frame that shows "100 %" and then ends the wait.
    Wait([&] { return Shows("100 %") ? unseen = float(Time::Now() - since), true : false; });
    EXPECT_LT(unseen, 0.2f);
    Wait(Open);
    EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(CurtainTest, PutsEachSquadBesideItsCrest) {
    std::vector<Poster::Card> squad(3);
    squad[0].visual = CollectibleCardView::Data{.name = "Léko", .level = 7};
    const Poster::Half side{.squad = squad};
    Matches::Start({.poster = Poster{.sides = {side, side}}, .scene = "Match"});
    Frames(60);
    for (const char* side : {"Domicile", "Exterieur"}) {
        const SceneObject& half = *Scenes::Find(side);
        const float crest = Middle(*half.Find("Club")->Get<Rect>()).x - 800;
        const float card = Middle(*half.Find("Place 0")->Get<Rect>()).x - 800;
        // 800 is the middle across, so the product is above zero when crest and card are on the
        // same side: -500 * -300 is, -500 * 300 is not.
        EXPECT_GT(crest * card, 0) << side;
        EXPECT_FALSE(half.Find("Place 3"));
        EXPECT_TRUE(half.Find("Place 0")->GetInChildren<CollectibleCardView>()) << "the card as its owner knows it";
        EXPECT_FALSE(half.Find("Place 1")->GetInChildren<CollectibleCardView>());
    }
}

}  // namespace
}  // namespace Vorlane::Match::Runtime
