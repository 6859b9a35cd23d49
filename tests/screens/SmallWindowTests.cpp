// A complete window in about sixty lines, to check that the shared screen parts are easy to use. It uses the real
// server, and is closed, disconnected and given another account during its calls.

#include "ScreenFixture.h"
#include "backend/Service.h"
#include "protocol/Social.h"
#include "server/Notices.h"
#include "ui/Busy.h"
#include "ui/GameUi.h"
#include "ui/List.h"
#include "ui/Toast.h"

namespace Vorlane {
namespace {

class Mail : public Service<NoticeList> {
public:
    // Refreshes the stored list and returns it with the outcome. After a failure the reply still
    // carries whatever list the service holds, so callers must look at the outcome.
    Task<Reply<std::vector<Notice>>> Letters() {
        const Outcome outcome = co_await Refresh();
        Reply<std::vector<Notice>> reply(outcome);
        reply.value = Current().notices;
        co_return reply;
    }
    // Sends the ids of the letters known here rather than a general order to delete, so a letter
    // that arrives meanwhile is kept. The local list is emptied only after the server agreed.
    Task<Outcome> DeleteAll() {
        NoticeIds all;
        for (const Notice& letter : Current().notices) all.ids.push_back(letter.id);
        const auto reply = co_await Backend::Call("notices_delete", all);
        if (reply) Put({});
        co_return reply.outcome;
    }

private:
    Task<Reply<NoticeList>> Read() override {
        return Backend::Call<NoticeList>("notices_list", NoticesCall{}, RetryPolicy::ForPlayer());
    }
};

class MailWindow : public Window {
    Frame GetFrame() const override { return {.title = "COURRIER"}; }
    // The list must exist before Load uses it. Later changes of the service reach it through
    // Follow, including the empty list after a deletion.
    void Build(Rect& page) override {
        letters = Ui::List<Notice>(page, {.place = Fill(0, 170, 0, 0), .empty = "Aucune lettre"},
                                   [](Rect& row, const Notice& letter) {
                                       GameUi::Text(GameUi::Panel(row, "Lettre", Fill()), "Texte",
                                                    {.text = letter.subject, .place = Fill(40, 10, 40, 10)});
                                   });
        Load();
        The<Mail>().Changed.Add(this, &MailWindow::Follow);
        empty = GameUi::Button(page, "Vider", {.text = "VIDER", .place = At(Anchor::Bottom, {420, 144})});
        empty->Clicked.Add(this, &MailWindow::DeleteAll);
    }
    void Load() {
        letters->Load([] { return The<Mail>().Letters(); });
    }
    void Follow() {
        // Without loaded data there is nothing to show for the new account, so the list asks for
        // it. Otherwise the service's data is shown without another request.
        if (!The<Mail>().Loaded()) return Load();  // another account has signed in
        letters->SetItems(The<Mail>().Current().notices);
    }
    Task<> DeleteAll() {
        // Lives until the coroutine ends and so blocks the button during the whole request. It is
        // false if the button was already busy, and a second tap then does nothing.
        const Busy busy(*empty);
        if (busy) Toast::ShowFailure(co_await The<Mail>().DeleteAll());
    }
    Ref<List<Notice>> letters;
    Ref<Button> empty;
};

class SmallWindow : public ScreenTest {
protected:
    SmallWindow() {
        Windows::Register<MailWindow>("mail");
        SignIn();
        Send("Bienvenue Amina");
    }
    void Send(const std::string& subject) {
        server->Get()->Do([&](Work& work) {
            SendNotice(work, The<BackendSession>().UserId(), NoticeCode::TournamentEnded, subject, "{}");
        });
    }
    // Counts in the database itself, so it also works for accounts that are no longer signed in.
    // Do has finished when it returns, as the count is read right after it.
    int LettersOf(const std::string& account) {
        int count = 0;
        server->Get()->Do([&](Work& work) {
            for ([[maybe_unused]] auto& [id] :
                 work.store.Rows<std::string>("SELECT id FROM notices WHERE account = ?", account))
                ++count;
        });
        return count;
    }
    void Slow(const std::string& procedure, int seconds) {
        // A delay of 0 seconds ends an earlier one for the same procedure.
        server->Hook("delay", ToJson(TestHooks::Delay{.procedure = procedure, .seconds = double(seconds)}));
    }
    void SwitchAccount(const std::string& name) {
        // The account must have changed before Send, which writes to whoever is signed in. A
        // failed ASSERT leaves only this helper, not the test that called it.
        ASSERT_TRUE(Finish(The<BackendSession>().BeginNewAccount()));
        Send("Bienvenue " + name);
    }
};

TEST_F(SmallWindow, ShowsAndDeletesServerData) {
    Windows::Open("mail");
    Wait(0.5f);
    EXPECT_TRUE(Shows("Bienvenue Amina"));
    Picture("small-window");
    Tap("VIDER");
    Wait(0.2f);
    EXPECT_TRUE(Shows("Aucune lettre"));
    EXPECT_EQ(LettersOf(The<BackendSession>().UserId()), 0);
}

TEST_F(SmallWindow, BackClosesItDuringRequests) {
    Slow("notices_list", 2);
    Windows::Open("mail");
    Wait(0.5f);
    // The list is due after 2 s, but the window closes after 0.5 s; the answer then arrives
    // without a window and must not bring one back.
    InputSource::Back();
    Wait(3);
    EXPECT_FALSE(Windows::Top());

    Slow("notices_list", 0);
    Slow("notices_delete", 2);
    Windows::Open("mail");
    Wait(0.5f);
    Tap("VIDER");
    InputSource::Back();
    Wait(0.5f);
    EXPECT_FALSE(Windows::Top());
    Wait(3);
    EXPECT_TRUE(The<Mail>().Current().notices.empty()) << "closing the window doesn't cancel the deletion";
}

TEST_F(SmallWindow, ShowsFailuresAndRetries) {
    // The first request is lost and the server goes down before a retry succeeds. After 30 s the
    // attempts are used up and the error with its retry button must be there.
    server->Hook("fail", ToJson(TestHooks::Failure{.procedure = "notices_list", .how = "request_lost"}));
    Windows::Open("mail");
    Wait(0.5f);
    server->Hook("down", R"({"seconds":1e9})");
    Wait(30);
    EXPECT_TRUE(Shows("Chargement impossible. Vérifie ta connexion."));
    server->Hook("down", R"({"seconds":0})");
    Tap("RÉESSAYER");
    Wait(2);
    EXPECT_TRUE(Shows("Bienvenue Amina"));

    server->Hook("down", R"({"seconds":1e9})");
    Tap("VIDER");
    Wait(30);
    EXPECT_TRUE(Shows("Bienvenue Amina")) << "nothing was deleted";
    // The failed deletion must release the button, or the player couldn't try again.
    EXPECT_TRUE(Scenes::Find("Vider")->Get<Button>()->Interactable());
}

TEST_F(SmallWindow, IgnoresAnswersForAnotherAccount) {
    const std::string amina = The<BackendSession>().UserId();
    Slow("notices_list", 2);
    Windows::Open("mail");
    Wait(0.5f);
    // Amina's list is still on its way when the account changes. Its late answer must not replace
    // Bob's letter; 5 s leave time for both delayed answers.
    SwitchAccount("Bob");
    Wait(5);
    EXPECT_TRUE(Shows("Bienvenue Bob"));
    EXPECT_FALSE(Shows("Bienvenue Amina"));

    const std::string bob = The<BackendSession>().UserId();
    Slow("notices_list", 0);
    // The first deletion request is lost, so a retry would fall into the time after the next
    // change of account. It must delete neither Bob's letter nor Carole's.
    server->Hook("fail", ToJson(TestHooks::Failure{.procedure = "notices_delete", .how = "request_lost"}));
    Tap("VIDER");
    SwitchAccount("Carole");
    Wait(30);
    EXPECT_TRUE(Shows("Bienvenue Carole"));
    EXPECT_FALSE(Shows("Bienvenue Bob"));
    // One letter each for Amina and Bob: 1 + 1.
    EXPECT_EQ(LettersOf(amina) + LettersOf(bob), 2) << "letters of other accounts are kept";
}

}  // namespace
}  // namespace Vorlane
