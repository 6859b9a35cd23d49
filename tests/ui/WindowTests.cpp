// A small window made only of the shared parts, with slow, failing and outdated answers and an impatient player.

#include "../engine/UiFixture.h"
#include "base/Texts.h"
#include "ui/Busy.h"
#include "ui/GameUi.h"
#include "ui/List.h"
#include "ui/Toast.h"
#include "ui/Window.h"

namespace Vorlane {
namespace {

/// The server's side: a call waits until the test answers it.
struct Mailbox {
    using Letters = Reply<std::vector<std::string>>;
    // Calls are kept in the order in which they were made, so reads[0] is the first load. Tests
    // may answer them in another order, and the size tells whether a call was made at all.
    std::vector<TaskCompletion<Letters>> reads;
    std::vector<TaskCompletion<Outcome>> deletions;
    Task<Letters> Read() { return reads.emplace_back().GetTask(); }
    Task<Outcome> Delete() { return deletions.emplace_back().GetTask(); }
};

class MailWindow : public Window {
    Frame GetFrame() const override { return {.title = "COURRIER"}; }
    void Build(Rect& page) override {
        letters = Ui::List<std::string>(
            page, {.place = Fill(0, 170, 0, 0), .empty = "Rien"}, [](Rect& row, const std::string& letter) {
                GameUi::Text(GameUi::Panel(row, "Lettre", Fill()), "Texte", {.text = letter});
            });
        // Each load or reload calls this again and so adds an entry to the reads.
        letters->Load([] { return The<Mailbox>().Read(); });
        empty = GameUi::Button(page, "Vider", {.text = "VIDER", .place = At(Anchor::Bottom, {420, 144})});
        empty->Clicked.Add(this, [this] { DeleteAll(); });
    }
    // Busy lives as long as this coroutine, also while it waits for the answer. A second tap gets
    // a Busy that is false and leaves before it sends anything. Only a successful answer reloads
    // the list.
    Task<> DeleteAll() {
        const Busy busy(*empty);
        if (!busy) co_return;
        const Outcome outcome = co_await The<Mailbox>().Delete();
        if (outcome) letters->Reload();
        Toast::ShowFailure(outcome);
    }
    Ref<List<std::string>> letters;
    Ref<Button> empty;
};

class WindowTest : public UiTest {
protected:
    WindowTest() { Windows::Register<MailWindow>("mail"); }
    // Runs whole steps of 0.05 s, so even Pass(0.02f) makes one step and draws one picture.
    void Pass(float seconds) {
        for (; seconds > 0; seconds -= 0.05f) world.Step(0.05f), world.Draw();
    }
    // ASSERT_TRUE ends only this helper; after a missing object the test itself goes on.
    void Tap(const std::string& name) {
        SceneObject* thing = Scenes::Find(name);
        ASSERT_TRUE(thing) << name;
        TapAtOnce(Middle(*thing->Get<Rect>()));
    }
    void Back() {
        InputSource::Back();
        world.Step(0.02f);
    }
    // Needs the label's exact text. Labels of inactive objects don't count, as FindAll leaves them
    // out unless told otherwise.
    static bool Shows(const std::string& text) {
        for (Label* label : Scenes::FindAll<Label>())
            if (label->Text() == text) return true;
        return false;
    }
    Mailbox& Server() { return The<Mailbox>(); }
};

TEST_F(WindowTest, ListsSurviveALostNetworkAndAChangeOfAccount) {
    Windows::Open("mail");
    Pass(0.5f);
    // A lost connection leaves it to the player to try again: the second read comes only from the
    // tap.
    Server().reads[0].Complete(Outcome{Outcome::Offline, {}});
    Pass(0.5f);
    EXPECT_TRUE(Shows("Chargement impossible. Vérifie ta connexion."));
    Tap("Réessayer");
    ASSERT_EQ(Server().reads.size(), 2u);
    // An outdated answer, in contrast, makes the list ask again by itself, without an error
    // message.
    Server().reads[1].Complete(Outcome{Outcome::Stale, {}});  // another account has signed in meanwhile
    Pass(0.1f);
    ASSERT_EQ(Server().reads.size(), 3u);
    EXPECT_FALSE(Shows("Chargement impossible. Vérifie ta connexion."));
    Server().reads[2].Complete(std::vector<std::string>{"Bonjour"});
    Pass(0.1f);
    EXPECT_TRUE(Shows("Bonjour"));
}

TEST_F(WindowTest, ListsStayWhereTheyAreScrolledToWhenRebuilt) {
    Windows::Open("mail");
    Pass(0.5f);
    // Answers only the latest read; one that a language change has overtaken stays open.
    const auto answer = [&] { Server().reads.back().Complete(std::vector<std::string>(40, "Bonjour")); };
    const auto list = [] { return Scenes::FindFirst<ListView>(); };
    answer();
    Pass(0.1f);
    list()->ShowFrom(20);
    Pass(0.1f);
    // The first change rebuilds the list and its read gets no answer before the second change. Row
    // 20 must therefore survive a rebuild during which the list had no rows to scroll to.
    Texts::SetLanguage("EN");
    Pass(0.1f);  // still loading
    Texts::SetLanguage("FR");
    answer();
    Pass(0.1f);
    EXPECT_EQ(list()->FirstVisible(), 20);
}

TEST_F(WindowTest, TheLatestRequestWins) {
    auto& list = Ui::List<std::string>(Ui::Root("Page", 0), {}, [](Rect& row, const std::string& letter) {
        GameUi::Text(row, "Texte", {.text = letter});
    });
    list.Load([this] { return Server().Read(); });
    list.Load([this] { return Server().Read(); });
    // The answers arrive in reverse order, so the older one comes when the newer is already on
    // show, and must be dropped.
    Server().reads[1].Complete(std::vector<std::string>{"neuf"});
    Pass(0.1f);
    Server().reads[0].Complete(std::vector<std::string>{"vieux"});
    Pass(0.1f);
    EXPECT_TRUE(Shows("neuf"));
    EXPECT_FALSE(Shows("vieux"));
}

TEST_F(WindowTest, TwoQuickTapsSendOneRequestAndBackCancelsTheRest) {
    Windows::Open("mail");
    // Opening a window that is already open must not make a second one.
    Windows::Open("mail");
    Pass(0.5f);
    EXPECT_EQ(Scenes::FindAll<MailWindow>().size(), 1u);
    Tap("Vider");
    Tap("Vider");
    EXPECT_EQ(Server().deletions.size(), 1u);
    // Goes back while the deletion still waits. Its success arrives only after the window is gone,
    // when DeleteAll would otherwise reload a list that no longer exists. The one read left is
    // that of the opening.
    Back();
    Pass(0.5f);
    EXPECT_FALSE(Windows::Top());
    EXPECT_TRUE(Scenes::FindAll<MailWindow>(Include::Inactive).empty());
    Server().deletions[0].Complete(Outcome{});
    Pass(0.2f);
    EXPECT_EQ(Server().reads.size(), 1u);  // closing the window cancelled its pending work
}

TEST_F(WindowTest, BackClosesOneWindowAfterTheOther) {
    struct Question : Window {
        void Build(Rect&) override {}
    };
    Windows::Register<Question>("question");
    Windows::Open("mail");
    Windows::Open("question");
    Pass(0.3f);
    EXPECT_EQ(Windows::Top()->Name(), "question");
    // Each Back lets just 0.02 s pass, so Top() has to change at once and can't wait for a closing
    // animation.
    Back();
    EXPECT_EQ(Windows::Top()->Name(), "mail");
    Back();
    EXPECT_FALSE(Windows::Top());
}

TEST_F(WindowTest, NothingIsDrawnBehindOneThatFillsTheScreen) {
    struct Night : Window {
        Frame GetFrame() const override { return {.form = Form::Screen}; }
        void Build(Rect&) override {}
    };
    Windows::Register<Night>("night");
    // Looks from the button up through its parents, because a single CanvasGroup with alpha 0
    // hides everything below it.
    const auto mailShows = [] {
        for (const SceneObject* o = Scenes::Find("Vider"); o; o = o->Parent())
            if (auto* group = o->Get<CanvasGroup>(); group && group->Alpha() == 0) return false;
        return true;
    };
    Windows::Open("mail");
    Pass(0.5f);
    Windows::Open("night");
    // The upper window is still opening after 0.1 s, so the mail must be drawn until the screen is
    // really covered; 0.5 s after the call it must be hidden.
    Pass(0.1f);
    EXPECT_TRUE(mailShows()) << "it still shines through";
    Pass(0.4f);
    EXPECT_FALSE(mailShows());
    // The mail has to be visible in the very step that handles the key, or the closing window
    // would uncover an empty screen.
    Back();
    EXPECT_TRUE(mailShows());
}

TEST_F(WindowTest, AWindowThatFailsLeavesNothingBehind) {
    struct Broken : Window {
        void Build(Rect&) override { throw std::runtime_error("no page"); }
    };
    Windows::Register<Broken>("broken");
    EXPECT_FALSE(Windows::Open("broken"));
    Pass(0.1f);
    // A half-built window could be invisible and still catch taps, so the test also asks what a
    // tap would hit.
    EXPECT_FALSE(UiHits::Any({800, 360}));
    EXPECT_FALSE(Windows::Top());
}

TEST_F(WindowTest, LongGridsHoldOnlyWhatIsNearTheView) {
    std::vector<std::string> many(300, "Carte");
    auto& list =
        Ui::List<std::string>(Ui::Root("Page", 0), {.cell = {300, 400}, .columns = 0},
                              [](Rect& cell, const std::string& name) { GameUi::Text(cell, "Texte", {.text = name}); });
    list.SetItems(many);
    // Visits both ends and the middle. Each cell has one label, so the number of labels is the
    // number of cells that exist: enough to fill the view, but far fewer than 300.
    for (float at : {1.0f, 0.5f, 0.0f}) {
        list.Object().GetInChildren<ScrollView>()->SetPosition({0, at});
        Pass(0.1f);
        const size_t labels = Scenes::FindAll<Label>().size();
        EXPECT_GT(labels, 15u) << at;
        EXPECT_LT(labels, 90u) << at;
    }
    list.SetItems(many);
    Pass(0.02f);
    EXPECT_GT(Scenes::FindAll<Label>().size(), 15u) << "a refill hides no visible cell, even for one picture";
}

}  // namespace
}  // namespace Vorlane
