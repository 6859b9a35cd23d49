#include "ScreenFixture.h"
#include "engine/World.h"
#include "player/AvatarService.h"
#include "social/Social.h"

namespace Vorlane {
namespace {

class AccountTest : public ScreenTest {
protected:
    AccountTest() {
        RegisterSocialWindows();
        Scenes::Register("Start", [](Scene&) {});
        SignIn();
    }
    void Type(const std::string& field, const std::string& text) {
        Scenes::Find(field)->Get<InputField>()->SetText(text);
    }
    void Fill(const std::string& address, const std::string& password, const std::string& again) {
        Type("Adresse", address), Type("Mot de passe", password), Type("Confirmation", again);
        Tap("AJOUTER MON EMAIL");
        Pass(0.3f);
    }
};

TEST_F(AccountTest, AnEmailIsCheckedThenLinked) {
    Windows::Open("account");
    Pass(0.5f);
    Picture("account");
    Fill("amina@", "longenough", "longenough");
    EXPECT_TRUE(Shows("Adresse email invalide."));
    Fill("amina@example.org", "short", "short");
    EXPECT_TRUE(Shows("Le mot de passe doit faire au moins 8 caractères."));
    Fill("amina@example.org", "longenough", "longenoufh");
    EXPECT_TRUE(Shows("Les deux mots de passe ne correspondent pas."));
    Picture("account-error");
    server->Hook("fail", R"({"procedure":"email_link","how":"503","times":3})");
    Fill("amina@example.org", "longenough", "longenough");
    Pass(2);
    EXPECT_TRUE(Shows("Connexion impossible. Vérifiez votre réseau et réessayez."));
    Pass(5);
    Fill("amina@example.org", "longenough", "longenough");
    Pass(1);
    EXPECT_TRUE(Shows("Email ajouté : a****@example.org"));
    Picture("account-done");
}

TEST_F(AccountTest, WhoeverIsTypingIsNotDisturbedByTheServersAnswer) {
    server->Hook("delay", R"({"procedure":"account_read","seconds":2})");
    Windows::Open("account");
    Pass(0.5f);
    Type("Mot de passe", "longen");
    Pass(4);
    EXPECT_EQ(Scenes::Find("Mot de passe")->Get<InputField>()->Text(), "longen");
}

TEST_F(AccountTest, SigningOutIsOfferedOnceThereIsAWayBack) {
    Windows::Open("profile");
    Pass(0.5f);
    EXPECT_FALSE(Shows("SE DÉCONNECTER"));
    Windows::Open("account");
    Pass(0.5f);
    Fill("amina@example.org", "longenough", "longenough");
    Pass(0.5f);
    Windows::Top()->Close();
    Pass(0.5f);
    Picture("profile-secured");
    Tap("SE DÉCONNECTER");
    Pass(0.5f);
    EXPECT_FALSE(The<BackendSession>().IsLoggedIn());
    EXPECT_FALSE(Windows::Top());
    EXPECT_EQ(Scenes::Active().Name(), "Start");
}

TEST_F(AccountTest, ADeletionIsConfirmedByTheServerOrNotAtAll) {
    Windows::Open("profile");
    Pass(0.5f);
    Tap("SUPPRIMER MON COMPTE");
    Pass(0.5f);
    Picture("deletion");
    server->Hook("fail", R"({"procedure":"account_delete","how":"request_lost","times":3})");
    Tap("SUPPRIMER DÉFINITIVEMENT");
    InputSource::Back();
    Pass(5);
    EXPECT_TRUE(Windows::Find("delete-account"));
    EXPECT_TRUE(The<BackendSession>().IsLoggedIn());
    Pass(30);  // the server is found again
    Tap("SUPPRIMER DÉFINITIVEMENT");
    Pass(1);
    EXPECT_FALSE(The<BackendSession>().IsLoggedIn());
    EXPECT_FALSE(The<GameSave>().Data().savedProfiles);
    EXPECT_EQ(Scenes::Active().Name(), "Start");
}

}  // namespace
}  // namespace Vorlane
