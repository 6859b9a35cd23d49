#include "social/AccountWindow.h"

#include <algorithm>

#include "backend/GoogleSignIn.h"
#include "backend/ServerLink.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "engine/World.h"
#include "player/AvatarService.h"
#include "protocol/Credentials.h"
#include "ui/Busy.h"
#include "ui/GameUi.h"

namespace Vorlane {
namespace {

constexpr float FieldHeight = 104, FieldPitch = 122, ButtonHeight = 136;

/// Keeps the first letter and the domain: enough for the owner to recognise the address.
std::string Masked(const std::string& address) {
    const std::u32string letters = CodePoints(address);
    const size_t at = letters.find(U'@');
    if (at == letters.npos || at < 2) return address;
    return Utf8(letters.substr(0, 1) + std::u32string(std::min<size_t>(at - 1, 6), U'*') + letters.substr(at));
}

void AddLinked(Rect& column, std::string text) {
    GameUi::Text(GameUi::Hollow(column, "Fait", FromTop(200, 112)), "Texte",
                 {.text = std::move(text), .size = 40, .place = Fill(40, 8, 40, 8), .color = GameUi::Positive});
}

std::pair<std::string, bool> StateOf(const AvatarService& account) {
    return {account.Current().email, account.GoogleLinked()};
}

}  // namespace

std::string AccountWindow::Title() {
    return The<AvatarService>().IsSecured() ? Texts::Get("Secure_Button_Done", "COMPTE SÉCURISÉ")
                                            : Texts::Get("Secure_Button_Todo", "SÉCURISER MON COMPTE");
}

bool AccountWindow::AllLinked() const {
    const auto& account = The<AvatarService>();
    return account.HasEmail() && (account.GoogleLinked() || !GoogleSignIn::IsSupported());
}

Window::Frame AccountWindow::GetFrame() const {
    return {.title = Title(), .size = {1640, AllLinked() ? 580.0f : 860.0f}};
}

void AccountWindow::Build(Rect& page) {
    panel = *page.ParentRect();
    auto& account = The<AvatarService>();
    shown = StateOf(account);
    account.Changed.Add(this, &AccountWindow::HandleAccountChanged);
    The<ServerLink>().AvailabilityChanged.Add(this, &AccountWindow::HandleAvailability);
    GameUi::Text(page, "Etat",
                 {.text = account.IsSecured()
                              ? Texts::Get("Secure_Status_Done",
                                           "Ton compte est sécurisé : tu peux le retrouver sur un autre téléphone.")
                              : Texts::Get("Secure_Status_Todo",
                                           "Ta progression n'est liée qu'à ce téléphone. Ajoute un email ou Google "
                                           "pour la retrouver sur un autre appareil."),
                  .size = 38,
                  .place = FromTop(0, 104),
                  .wrap = true});
    message = GameUi::Text(page, "Message", {.size = 38, .place = FromTop(AllLinked() ? 350 : 486, 56)});
    ShowMessage(messageText, messageIsError);

    const bool google = GoogleSignIn::IsSupported() || account.GoogleLinked();
    AddEmail(Ui::Group(page, "Email", Share(google ? 0 : 0.17f, 0, google ? 0.6f : 0.83f, 1)));
    if (google) AddGoogle(Ui::Group(page, "Google", Share(0.64f, 0, 1, 1)));
}

/// Rebuilds only when the linked accounts have changed, so that typing isn't interrupted.
void AccountWindow::HandleAccountChanged() {
    if (shown != StateOf(The<AvatarService>())) Rebuild();
}

/// The first press of Back only closes the keyboard.
bool AccountWindow::Back() {
    if (Busy::IsBusy(*panel)) return true;
    InputField* typing = InputField::Current();
    if (typing) typing->Unfocus();
    return typing != nullptr;
}

// --- e-mail ---

InputField& AccountWindow::AddField(Rect& column, int row, const char* name, std::string placeholder) {
    return GameUi::Field(column, name, FromTop(120 + FieldPitch * float(row), FieldHeight), std::move(placeholder));
}

void AccountWindow::AddEmail(Rect& column) {
    const auto& account = The<AvatarService>();
    if (account.HasEmail())
        return AddLinked(column,
                         Texts::Get("Secure_Email_Done", "Email ajouté : {0}", {Masked(account.Current().email)}));
    email = AddField(column, 0, "Adresse", Texts::Get("Secure_Email", "Adresse email"));
    password =
        AddField(column, 1, "Mot de passe", Texts::Get("Secure_Password", "Mot de passe (8 caractères au moins)"));
    confirmation = AddField(column, 2, "Confirmation", Texts::Get("Secure_Confirm", "Confirme le mot de passe"));
    password->password = confirmation->password = true;
    email->SetText(typedEmail, false);
    email->Changed.Add(this, [this](const std::string& text) { typedEmail = text; });
    confirmation->Submitted.Add(this, [this](const std::string&) { LinkEmail(); });
    GameUi::Button(column, "Ajouter",
                   {.text = Texts::Get("Secure_AddEmail", "AJOUTER MON EMAIL"),
                    .tone = Tone::Gold,
                    .place = {{0, 0}, {1, 0}, {0.5f, 0}, {0, 0}, {0, ButtonHeight}}})
        .Clicked.Add(this, &AccountWindow::LinkEmail);
}

Task<> AccountWindow::LinkEmail() {
    const std::string address = Trim(email->Text()), secret = password->Text();
    if (!IsEmail(address)) co_return ShowMessage(AccountService::MessageFor(AccountResult::InvalidEmail), true);
    if (!IsPassword(secret)) co_return ShowMessage(AccountService::MessageFor(AccountResult::WeakPassword), true);
    if (secret != confirmation->Text())
        co_return ShowMessage(Texts::Get("Secure_ERR_MISMATCH", "Les deux mots de passe ne correspondent pas."), true);

    const Busy busy(*panel);
    if (!busy) co_return;
    ShowMessage("", false);
    const AccountResult result = co_await AccountService::LinkEmail(address, secret);
    if (result != AccountResult::Success) co_return ShowMessage(AccountService::MessageFor(result), true);
    ShowMessage(
        Texts::Get("Secure_Email_Success", "Email ajouté ! Tu pourras te connecter avec ton pseudo ou cet email."),
        false);
}

// --- Google ---

void AccountWindow::AddGoogle(Rect& column) {
    if (The<AvatarService>().GoogleLinked())
        return AddLinked(column, Texts::Get("Secure_Google_Done", "Compte Google associé"));
    GameUi::Button(column, "Google",
                   {.text = ToUpper(Texts::Get("Auth_Login_Google", "Continuer avec Google")),
                    .size = 44,
                    .place = {{0, 0}, {1, 0}, {0.5f, 0}, {0, 0}, {0, ButtonHeight}},
                    .icon = MatchUi::Art("google")})
        .Clicked.Add(this, &AccountWindow::LinkGoogle);
}

Task<> AccountWindow::LinkGoogle() {
    const Busy busy(*panel);
    if (!busy) co_return;
    const AccountResult result = co_await AccountService::LinkGoogle();
    if (result == AccountResult::GoogleCancelled) co_return;
    if (result != AccountResult::Success) co_return ShowMessage(AccountService::MessageFor(result), true);
    ShowMessage(Texts::Get("Secure_Google_Success", "Compte Google associé ! Tu pourras te connecter avec Google."),
                false);
}

// --- server state and messages ---

Task<> AccountWindow::Refresh() {
    const Outcome outcome = co_await The<AvatarService>().Refresh();
    if (outcome.end == Outcome::Offline) ShowMessage(AccountService::MessageFor(AccountResult::Network), true);
}

void AccountWindow::HandleAvailability(bool available) {
    if (!available) return;
    ShowMessage("", false);
    Refresh();
}

void AccountWindow::ShowMessage(std::string text, bool isError) {
    messageText = std::move(text);
    messageIsError = isError;
    message->SetText(messageText);
    message->SetColor(isError ? GameUi::WarningInk : GameUi::Positive);
}

}  // namespace Vorlane
