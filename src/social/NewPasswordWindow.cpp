/*
 * Gives a signed-in player a new password, proven by a code sent by e-mail or by a Google login.
 * Build keeps the panel and creates the fields, the message line and the buttons. The three
 * request coroutines each take a Busy on that same panel and leave at once if they don't get it,
 * so they exclude one another. Both confirmations end in Finish, which shows an error and leaves
 * the window open, or reports success and closes it.
 */
#include "social/NewPasswordWindow.h"

#include "backend/GoogleSignIn.h"
#include "base/Texts.h"
#include "engine/World.h"
#include "engine/ui/QuickTaps.h"
#include "player/AvatarService.h"
#include "ui/Busy.h"
#include "ui/GameUi.h"
#include "ui/Toast.h"

namespace Vorlane {
namespace {

// The rows add up from these: the code field takes 156 to 260, the password field starts at 156 +
// 122 = 278 and ends at 382, and the message starts at 156 + 2 * 122 = 400. FieldPitch must stay
// larger than FieldHeight; the difference of 18 is the gap.
constexpr float FirstRow = 156, FieldHeight = 104, FieldPitch = 122, ButtonHeight = 136;

}  // namespace

Window::Frame NewPasswordWindow::GetFrame() const {
    return {.title = Texts::Get("Start_Forgot_Title", "MOT DE PASSE OUBLIÉ"), .size = {1560, 820}};
}

void NewPasswordWindow::Build(Rect& page) {
    // Set first, because Back and every request dereference it.
    panel = *page.ParentRect();
    GameUi::Text(page, "Explication", {.text = Explain(), .size = 40, .place = FromTop(0, 140), .wrap = true});
    AddForm(page);
    message = GameUi::Text(page, "Message", {.size = 38, .place = FromTop(FirstRow + 2 * FieldPitch, 56)});
    AddButtons(page);
}

/// Says where the code goes, so that a mistyped address is noticed.
std::string NewPasswordWindow::Explain() const {
    const auto& account = The<AvatarService>();
    const std::string where =
        Texts::Get("NewPassword_Where", "Un code à 6 chiffres sera envoyé à {0}.", {account.Current().email});
    if (!GoogleSignIn::IsSupported()) return where;
    // The same two conditions decide in AddButtons whether the Google button exists, so this hint
    // must not appear without it.
    if (account.Current().google_proves)
        return where + "\n" +
               Texts::Get("NewPassword_UseGoogle", "Cette adresse est fausse ? Confirme plutôt avec Google.");
    // Google is linked but can't confirm here, so neither hint applies: there is no button to
    // point to and nothing left to link.
    if (account.GoogleLinked()) return where;
    return where + "\n" +
           Texts::Get("NewPassword_LinkGoogle",
                      "Cette adresse est fausse ? Associe un compte Google avant de te déconnecter.");
}

void NewPasswordWindow::AddForm(Rect& page) {
    Rect& first = Ui::Group(page, "Code", FromTop(FirstRow, FieldHeight));
    code =
        GameUi::Field(first, "Code reçu", Share(0, 0, 0.5f, 1), Texts::Get("Start_Forgot_Code", "Code à 6 chiffres"));
    // Matches the six digits that the texts announce.
    code->limit = 6;
    auto& send = GameUi::Button(
        first, "Envoyer le code",
        {.text = Texts::Get("Start_Forgot_Send", "ENVOYER LE CODE"), .size = 44, .place = Share(0.53f, 0, 1, 1)});
    send.AddSibling<DeliberateTaps>();
    send.Clicked.Add(this, &NewPasswordWindow::SendCode);
    password = GameUi::Field(page, "Nouveau mot de passe", FromTop(FirstRow + FieldPitch, FieldHeight),
                             Texts::Get("Start_Forgot_New", "Nouveau mot de passe"));
    password->password = true;
    // Submitting the field and pressing the button run the same coroutine; if both happen, the
    // second finds the panel busy and does nothing.
    password->Submitted.Add(this, &NewPasswordWindow::Confirm);
}

void NewPasswordWindow::AddButtons(Rect& page) {
    // With Google, two buttons share the row, 0 to 0.5 and 0.53 to 1. Without it, the confirm
    // button stands alone in the middle, from 0.2 to 0.8.
    const bool google = The<AvatarService>().Current().google_proves && GoogleSignIn::IsSupported();
    Rect& buttons = Ui::Group(page, "Boutons", FromBottom(0, ButtonHeight));
    GameUi::Button(buttons, "Confirmer",
                   {.text = Texts::Get("Start_Forgot_Confirm", "CHANGER LE MOT DE PASSE"),
                    .size = 44,
                    .tone = Tone::Gold,
                    .place = google ? Share(0.53f, 0, 1, 1) : Share(0.2f, 0, 0.8f, 1)})
        .Clicked.Add(this, &NewPasswordWindow::Confirm);
    if (!google) return;
    GameUi::Button(buttons, "Google",
                   {.text = Texts::Get("NewPassword_Google", "CONFIRMER AVEC GOOGLE"),
                    .size = 44,
                    .place = Share(0, 0, 0.5f, 1),
                    .icon = MatchUi::Art("google")})
        .Clicked.Add(this, &NewPasswordWindow::ConfirmWithGoogle);
}

/// The first press of Back only closes the keyboard.
bool NewPasswordWindow::Back() {
    // Claims the press while a request runs, so that the window stays open for the coroutine,
    // which still uses its members after the wait.
    if (Busy::IsBusy(*panel)) return true;
    InputField* typing = InputField::Current();
    if (typing) typing->Unfocus();
    // True if a field had the focus. The pointer is only tested here, so it doesn't matter that
    // the field has just lost it.
    return typing;
}

Task<> NewPasswordWindow::SendCode() {
    const Busy busy(*panel);
    if (!busy) co_return;
    // Copied before the wait, so that the message names the address the request was made for, even
    // if the account data is read again meanwhile.
    const std::string email = The<AvatarService>().Current().email;
    const AccountResult result = co_await AccountService::RequestPasswordReset(email);
    if (result != AccountResult::Success) co_return ShowMessage(AccountService::MessageFor(result), true);
    ShowMessage(Texts::Get("NewPassword_Sent", "Code envoyé à {0}.", {email}), false);
}

Task<> NewPasswordWindow::Confirm() {
    const Busy busy(*panel);
    if (!busy) co_return;
    Finish(co_await AccountService::ConfirmPasswordReset(The<AvatarService>().Current().email, code->Text(),
                                                         password->Text()));
}

Task<> NewPasswordWindow::ConfirmWithGoogle() {
    const Busy busy(*panel);
    if (!busy) co_return;
    // Needs only the new password; the code field is ignored on this path.
    Finish(co_await AccountService::ResetPasswordWithGoogle(password->Text()));
}

void NewPasswordWindow::Finish(AccountResult result) {
    if (result != AccountResult::Success) return ShowMessage(AccountService::MessageFor(result), true);
    // A toast, because Close takes the message line away with the window. A new password can cost
    // the account its Google link, and the player is then told that instead of the plain
    // confirmation.
    Toast::Show(AccountService::TakeLostGoogleLink()
                    ? Texts::Get("Secure_Google_Again",
                                 "Ton nouveau mot de passe a retiré Google. Tu peux l'associer de nouveau.")
                    : Texts::Get("NewPassword_Done", "Mot de passe modifié."));
    The<AvatarService>().ReadAgain();
    Close();
}

void NewPasswordWindow::ShowMessage(const std::string& text, bool isError) {
    message->SetText(text);
    message->SetColor(isError ? GameUi::WarningInk : GameUi::Positive);
}

}  // namespace Vorlane
