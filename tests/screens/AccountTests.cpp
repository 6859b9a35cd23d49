/*
 * Drives the account, password and deletion windows as a player would and checks them against a
 * test server. The fixture registers the windows and signs in; a test then opens a window, types
 * into named fields, taps captions and lets time pass with Wait before it looks at the texts or
 * the session. Server hooks are set before the action they should delay or fail. Many waits are
 * tuned to those delays, so changing one number may require changing the other.
 */
#include "ScreenFixture.h"
#include "backend/GoogleSignIn.h"
#include "engine/World.h"
#include "social/SocialRoom.h"
#include "ui/Busy.h"

namespace Vorlane {
namespace {

class AccountTest : public ScreenTest {
protected:
    // Signing out and deleting the account both end in the scene "Start", so an empty one stands
    // in for it.
    AccountTest() {
        RegisterSocialWindows();
        Scenes::Register("Start", [](Scene&) {});
        SignIn();
    }
    // The field must already exist, because the result of Find is used unchecked. That is why
    // tests wait after opening a window.
    void Type(const std::string& field, const std::string& text) {
        Scenes::Find(field)->Get<InputField>()->SetText(text);
    }
    // Works while no email is linked. Afterwards the button reads CHANGER MON EMAIL, and tests
    // fill in that form themselves.
    void Fill(const std::string& address, const std::string& password, const std::string& again) {
        Type("Adresse", address), Type("Mot de passe", password), Type("Confirmation", again);
        Tap("AJOUTER MON EMAIL");
        Wait(0.3f);
    }
};

TEST_F(AccountTest, EmailIsValidatedThenLinked) {
    Windows::Open("account");
    Wait(0.5f);
    Picture("account");
    // Each attempt breaks one rule and keeps the others, so the message shown can be traced to
    // that rule: a missing domain, 5 characters instead of 8, one differing letter.
    Fill("amina@", "longenough", "longenough");
    EXPECT_TRUE(Shows("Adresse email invalide."));
    Fill("amina@example.org", "short", "short");
    EXPECT_TRUE(Shows("Le mot de passe doit faire au moins 8 caractères."));
    Fill("amina@example.org", "longenough", "longenoufh");
    EXPECT_TRUE(Shows("Les deux mots de passe ne correspondent pas."));
    Picture("account-error");
    server->Hook("fail", R"({"procedure":"email_link","how":"503","times":3})");
    Fill("amina@example.org", "longenough", "longenough");
    // Polls for up to 4 seconds, because the message comes after the failed attempts and not at a
    // fixed moment.
    for (int i = 0; i < 40 && !Shows("Connexion impossible. Vérifie ton réseau et réessaie."); ++i) Wait(0.1f);
    EXPECT_TRUE(Shows("Connexion impossible. Vérifie ton réseau et réessaie."));
    Wait(7);
    Fill("amina@example.org", "longenough", "longenough");
    Wait(1);
    EXPECT_TRUE(Shows("Email ajouté : amina@example.org"));
    Picture("account-done");

    Tap("CHANGER MON EMAIL");
    Wait(0.5f);
    Picture("account-change");
    // Changing the address asks for the current password and needs no confirmation.
    Type("Adresse", "amina@example.com"), Type("Mot de passe", "longenough");
    Tap("CHANGER MON EMAIL");
    Wait(1);
    EXPECT_TRUE(Shows("Email ajouté : amina@example.com"));
}

/// Signing out first would lose the account if its address is mistyped.
TEST_F(AccountTest, AForgottenPasswordIsReplacedWithoutSigningOut) {
    Windows::Open("account");
    Wait(0.5f);
    Fill("amina@example.org", "longenough", "longenough");
    Wait(0.5f);
    // Compared at the end: a new password must not lead to another account.
    const std::string player = The<BackendSession>().UserId();
    Tap("CHANGER MON EMAIL");
    Wait(0.5f);
    Type("Adresse", "amina@example.com"), Type("Mot de passe", "forgotten");
    Tap("CHANGER MON EMAIL");
    Wait(1);
    EXPECT_TRUE(Shows("Mot de passe incorrect."));
    // A rejected password is removed from its field, so the next one isn't appended to it.
    EXPECT_EQ(Scenes::Find("Mot de passe")->Get<InputField>()->Text(), "");
    Picture("account-forgotten");
    Tap("Mot de passe oublié ?");
    Wait(0.5f);
    // The code goes to the address that is linked, not to the new one typed into the form.
    EXPECT_TRUE(Shows("Un code à 6 chiffres sera envoyé à amina@example.org."));
    Tap("ENVOYER LE CODE");
    Wait(1);
    Picture("new-password");
    Type("Code reçu", mails.at(0).code), Type("Nouveau mot de passe", "remembered");
    Tap("CHANGER LE MOT DE PASSE");
    Wait(1);
    EXPECT_FALSE(Windows::Find("new-password"));
    EXPECT_FALSE(Shows("Mot de passe incorrect."));
    EXPECT_EQ(Scenes::Find("Mot de passe")->Get<InputField>()->Text(), "");
    // The new address isn't typed again: it must have stayed in the form while the password was
    // replaced.
    Type("Mot de passe", "remembered");
    Tap("CHANGER MON EMAIL");
    Wait(1);
    EXPECT_TRUE(Shows("Email ajouté : amina@example.com"));
    EXPECT_EQ(The<BackendSession>().UserId(), player);
}

TEST_F(AccountTest, ServerAnswerKeepsWhatIsBeingTyped) {
    server->Hook("delay", R"({"procedure":"account_read","seconds":2})");
    Windows::Open("account");
    Wait(0.5f);
    // Typed half a second after opening, while the answer is still held back for 2 seconds. Its
    // arrival refreshes the window and must leave the field alone.
    Type("Mot de passe", "longen");
    Wait(4);
    EXPECT_EQ(Scenes::Find("Mot de passe")->Get<InputField>()->Text(), "longen");
}

TEST_F(AccountTest, ATypedAddressIsKeptForItsPlayer) {
    // Closes and reopens the window, then returns the address it starts with. The first call below
    // just opens it.
    const auto reopen = [this] {
        Windows::CloseAll();
        Wait(0.5f);
        Windows::Open("account");
        Wait(0.5f);
        return Scenes::Find("Adresse")->Get<InputField>()->Text();
    };
    reopen();
    Type("Adresse", "amina@example.com");
    EXPECT_EQ(reopen(), "amina@example.com");
    // The kept address belongs to the player, so a new account must start with an empty field.
    ASSERT_TRUE(Finish(The<BackendSession>().BeginNewAccount()));
    EXPECT_EQ(reopen(), "");
}

TEST_F(AccountTest, WindowStaysOpenUntilTheLinkIsConfirmed) {
    Windows::Open("settings");
    Wait(0.5f);
    server->Hook("delay", R"({"procedure":"account_read","seconds":6})");  // asked before the link, answered after it
    // Holds the link back long enough for a second tap, the close button and the Back key, all of
    // which must leave the window open.
    server->Hook("delay", R"({"procedure":"email_link","seconds":2})");
    Windows::Open("account");
    Wait(0.5f);
    Fill("élodie@example.org", "longenough", "longenough");
    Picture("account-busy");
    Tap("AJOUTER MON EMAIL");
    Windows::Top()->Object().Find("Zone sure/Place/Fenêtre/Panneau/Bouton Fermer")->Get<Button>()->Click();
    InputSource::Back();
    Wait(0.5f);
    EXPECT_TRUE(Windows::Find("account"));
    Wait(2);
    // Checks once right after the link and again 8 seconds later, when the older account_read
    // answer has arrived. That answer still describes an account without an email and must not
    // undo the display.
    for (float seconds : {0.0f, 8.0f}) {
        Wait(seconds);
        EXPECT_TRUE(Shows("Email ajouté : élodie@example.org")) << seconds;
    }
    InputSource::Back();
    Wait(0.5f);
    EXPECT_EQ(Windows::Top(), Windows::Find("settings"));
    EXPECT_TRUE(Shows("COMPTE SÉCURISÉ"));
}

TEST_F(AccountTest, GoogleIsLinkedUnlessCancelled) {
    using Google = GoogleSignIn;
    Google::webClientId = "the game";
    Google::Result answer{.status = Google::Status::Cancelled};
    // Captures answer by reference, so assigning it later changes what the next tap receives.
    Google::Platform = [&](auto&, auto answered) { answered(answer); };
    Windows::Open("account");
    Wait(0.5f);
    Picture("account-google");
    Tap("CONTINUER AVEC GOOGLE");
    Wait(0.5f);
    // Cancelling is the player's choice and not an error, so no message appears.
    EXPECT_EQ(Scenes::Find("Message")->Get<Label>()->Text(), "");
    Google::Platform = [](auto&, auto) {};  // as after leaving the dialog by the Home button
    Tap("CONTINUER AVEC GOOGLE");
    InputSource::Focus(false);
    // While the app is in the background the wait goes on, however long the dialog takes. The
    // missing answer is given up within 4 seconds after the focus returns.
    Wait(20);
    EXPECT_TRUE(Busy::Anywhere());
    InputSource::Focus(true);
    Wait(4);
    EXPECT_FALSE(Busy::Anywhere());
    Google::Platform = [&](auto&, auto answered) { answered(answer); };
    answer = {Google::Status::Success, "google:ada"};
    Tap("CONTINUER AVEC GOOGLE");
    Wait(0.5f);
    EXPECT_TRUE(Shows("Compte Google associé"));
    EXPECT_TRUE(Shows("Compte Google associé ! Tu pourras te connecter avec Google."));
    Picture("account-google-done");
    // These are static and would carry over into the next test, with a callback that refers to
    // this test's local variables.
    Google::Platform = nullptr;
    Google::webClientId.clear();
}

TEST_F(AccountTest, SignOutIsOfferedOnlyToLinkedAccounts) {
    Windows::Open("profile");
    Wait(0.5f);
    EXPECT_FALSE(Shows("SE DÉCONNECTER"));
    Windows::Open("account");
    Wait(0.5f);
    Fill("amina@example.org", "longenough", "longenough");
    Wait(0.5f);
    // The profile window lies underneath and must show the new state without being opened again.
    Windows::Top()->Close();
    Wait(0.5f);
    Picture("profile-secured");
    Tap("SE DÉCONNECTER");
    Wait(0.5f);
    EXPECT_FALSE(The<BackendSession>().IsLoggedIn());
    EXPECT_FALSE(Windows::Top());
    EXPECT_EQ(Scenes::Active().Name(), "Start");
}

TEST_F(AccountTest, DeletionWarningIsTranslatedAndStaysOpen) {
    Texts::SetLanguage("DE");
    server->Hook("delay", R"({"procedure":"account_read","seconds":1})");
    Windows::Open("profile");
    Wait(0.5f);
    EXPECT_TRUE(Shows("Datenschutzerklärung"));
    EXPECT_TRUE(Shows("Löschantrag"));
    Tap("MEIN KONTO LÖSCHEN");
    Wait(2);  // the account's data arrives while the dialog is open
    EXPECT_TRUE(Shows("Konto: " + The<DataManager>().ProfilActu()->nickname +
                      "\nKarten, Fortschritt, Guthaben und Rang werden endgültig gelöscht.\nDas lässt sich nicht "
                      "rückgängig machen."));
    Picture("deletion-de");
    // Keeps the request running, so the progress text can be seen before the account is gone.
    server->Hook("delay", R"({"procedure":"account_delete","seconds":1})");
    Tap("ENDGÜLTIG LÖSCHEN");
    EXPECT_TRUE(Shows("Konto wird gelöscht…"));
}

TEST_F(AccountTest, DeletionNeedsTheServersConfirmation) {
    Windows::Open("profile");
    Wait(0.5f);
    // A point just inside the button's upper edge. The second tap begins 0.08 seconds after the
    // first, when the dialog is appearing, and must not confirm the deletion.
    const Vec2 upperEdge = Scenes::Find("Supprimer")->Get<Rect>()->Corners()[1] + Vec2(90, -8);
    for (TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended, TouchPhase::Began, TouchPhase::Ended}) {
        InputSource::Touch(1, phase, upperEdge);
        Wait(0.04f);
    }
    Wait(0.5f);
    EXPECT_TRUE(The<BackendSession>().IsLoggedIn());
    Picture("deletion");
    // The requests don't reach the server, so the account still exists. The dialog and the session
    // must both stay, even after the Back key.
    server->Hook("fail", R"({"procedure":"account_delete","how":"request_lost","times":3})");
    Tap("SUPPRIMER DÉFINITIVEMENT");
    InputSource::Back();
    Wait(5);
    EXPECT_TRUE(Windows::Find("delete-account"));
    EXPECT_TRUE(The<BackendSession>().IsLoggedIn());
    Wait(30);  // until the server is reachable again
    Tap("SUPPRIMER DÉFINITIVEMENT");
    Wait(1);
    EXPECT_FALSE(The<BackendSession>().IsLoggedIn());
    // The local save goes too, once the server has confirmed.
    EXPECT_FALSE(The<GameSave>().Data().savedProfiles);
    EXPECT_EQ(Scenes::Active().Name(), "Start");
}

}  // namespace
}  // namespace Vorlane
