/*
 * Asks the player to confirm, then deletes the account through AccountService. Build notes the
 * account's id and puts both buttons in one group; Delete locks that group, stops online play and
 * sends the request. Success loads the Start scene and closes the windows, while a failure only
 * changes the text, so that the player can try again or cancel.
 */
#include "social/DeletionWindow.h"

#include "backend/GameSave.h"
#include "base/Texts.h"
#include "engine/ui/QuickTaps.h"
#include "online/OnlinePlay.h"
#include "player/AccountService.h"
#include "player/DataManager.h"
#include "ui/GameUi.h"

namespace Vorlane {

Window::Frame DeletionWindow::GetFrame() const {
    return {.title = Texts::Get("Account_Delete_Title", "SUPPRIMER MON COMPTE ?"),
            .size = {1400, 620},
            .layer = Layers::Dialog,
            .cross = false};
}

void DeletionWindow::Build(Rect& page) {
    userId = The<GameSave>().Data().cloudUserId;  // the session has no id before its first connection
    const ProfileData* profile = The<DataManager>().ProfilActu();
    text = GameUi::Text(page, "Texte",
                        {.text = Texts::Get("Account_Name", "Compte : {0}", {profile ? profile->nickname : ""}) + "\n" +
                                 Texts::Get("Account_Delete_Text",
                                            "Cartes, progression, monnaies et classement seront effacés "
                                            "définitivement.\nCette action est irréversible."),
                         .size = 42,
                         .place = Fill(20, 170, 20, 10),
                         .wrap = true});
    buttons = Ui::Group(page, "Boutons", {{0, 0}, {1, 0}, {0.5f, 0}, {0, 0}, {0, 140}});
    // If the opening touch was on the right, the confirmation goes left, from 0 to 0.55 of the
    // width, and cancelling takes 0.58 to 1. A hasty second tap in the same place then tends to
    // meet the cancel button.
    const bool left = fromRight;  // the side for the confirmation
    auto& cancel = GameUi::Button(*buttons, "Annuler",
                                  {.text = Texts::Get("Account_Delete_Cancel", "ANNULER"),
                                   .place = left ? Share(0.58f, 0, 1, 1) : Share(0, 0, 0.42f, 1)});
    cancel.AddSibling<DeliberateTaps>();
    cancel.Clicked.Add(this, &DeletionWindow::Close);
    auto& confirm = GameUi::Button(*buttons, "Supprimer",
                                   {.text = Texts::Get("Account_Delete_Confirm", "SUPPRIMER DÉFINITIVEMENT"),
                                    .size = 44,
                                    .tone = Tone::Red,
                                    .place = left ? Share(0, 0, 0.55f, 1) : Share(0.45f, 0, 1, 1)});
    confirm.AddSibling<DeliberateTaps>();
    confirm.Clicked.Add(this, &DeletionWindow::Delete);
}

Task<> DeletionWindow::Delete() {
    // Holds both buttons, and Back with them, until the coroutine ends on whichever path. A second
    // call finds the group busy and leaves.
    const Busy busy(*buttons);
    if (!busy) co_return;
    text->SetText(Texts::Get("Account_Delete_Running", "Suppression en cours…"));
    auto& play = The<OnlinePlay>();
    // Stopped before InMatch is asked, so that the answer describes what is left after stopping.
    // During a match no request is sent: the refusal made here carries the code that selects the
    // message below.
    play.Stop();
    const Outcome outcome =
        play.InMatch() ? Outcome::Refusal("match_active") : co_await AccountService::DeleteAccount(userId);
    if (outcome) {
        Scenes::Load("Start");
        co_return Windows::CloseAll();
    }
    text->SetText(outcome.code == "match_active"
                      ? Texts::Get("Account_Delete_InMatch", "Termine ton match avant de supprimer ton compte.")
                      : Texts::Get("Account_Delete_Failed",
                                   "La suppression n’a pas été confirmée. Vérifie ta connexion et réessaie, ou utilise "
                                   "le lien de demande de suppression."));
}

}  // namespace Vorlane
