/*
 * Asks for confirmation before the player leaves for the login scene. The text combines the reason
 * for opening, taken from the subject, with either a reassurance or a warning, depending on
 * whether the present account is secured. Nothing here signs out; confirming only changes the
 * scene.
 */
#include "social/SwitchAccountWindow.h"

#include "base/Texts.h"
#include "player/AccountService.h"
#include "player/AvatarService.h"
#include "player/DataManager.h"
#include "ui/GameUi.h"

namespace Vorlane {

Window::Frame SwitchAccountWindow::GetFrame() const {
    return {.title = Texts::Get("Switch_Title", "CHANGER DE COMPTE ?"),
            .size = {1560, 660},
            .layer = Layers::Dialog,
            .cross = false};
}

std::string SwitchAccountWindow::Explain() const {
    // There may be no profile, in which case the texts get an empty name.
    const ProfileData* profile = The<DataManager>().ProfilActu();
    const std::string name = profile ? profile->nickname : "";
    // Any subject other than "google" counts as an e-mail address. The line break belongs to the
    // reason, so that without one the text doesn't begin with an empty line.
    const std::string reason = Subject().empty()       ? ""
                               : Subject() == "google" ? AccountService::MessageFor(AccountResult::GoogleInUse) + "\n"
                                                       : AccountService::MessageFor(AccountResult::EmailInUse) + "\n";
    if (The<AvatarService>().IsSecured())
        return reason + Texts::Get("Switch_Safe", "Tu pourras revenir à {0} en te connectant à nouveau.", {name});
    return reason + Texts::Get("Switch_Warning",
                               "Le compte {0} n'est pas sécurisé. Si tu te connectes à un autre, tu perds tes cartes, "
                               "tes pièces et ta progression pour toujours.\nPour les garder, sécurise-le d'abord.",
                               {name});
}

void SwitchAccountWindow::Build(Rect& page) {
    GameUi::Text(page, "Texte", {.text = Explain(), .size = 42, .place = Fill(20, 170, 20, 10), .wrap = true});
    Rect& buttons = Ui::Group(page, "Boutons", {{0, 0}, {1, 0}, {0.5f, 0}, {0, 0}, {0, 140}});
    GameUi::Button(buttons, "Annuler",
                   {.text = Texts::Get("Account_Delete_Cancel", "ANNULER"), .place = Share(0, 0, 0.42f, 1)})
        .Clicked.Add(this, &SwitchAccountWindow::Close);
    // Red goes with the warning in Explain: both appear when the account isn't secured.
    GameUi::Button(buttons, "Se connecter",
                   {.text = Texts::Get("Start_Login_Button", "SE CONNECTER"),
                    .tone = The<AvatarService>().IsSecured() ? Tone::Gold : Tone::Red,
                    .place = Share(0.45f, 0, 1, 1)})
        .Clicked.Add(this, &SwitchAccountWindow::LogIn);
}

/// The present account stays signed in until the login succeeds.
void SwitchAccountWindow::LogIn() {
    Scenes::Load("Start");
    // Closes this window too, so it comes last.
    Windows::CloseAll();
}

}  // namespace Vorlane
