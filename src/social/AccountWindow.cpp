/*
 * Lets the player link an e-mail address and a Google login to the current account, or change the
 * address. Build draws the whole page from AvatarService and the changing flag, so each switch of
 * state goes through Rebuild rather than edits to single widgets. What must outlast a rebuild is
 * kept outside the widgets: the message in messageText, the typed address in TypedEmail. LinkEmail
 * and LinkGoogle send the requests, hold the panel busy meanwhile and report through ShowMessage.
 * Account changes and the server's return come in as events subscribed in Build.
 */
#include "social/AccountWindow.h"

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

// Rows of the columns start at FirstRow and repeat every FieldPitch, which leaves a gap of 18
// between fields: 120, 242, 364.
constexpr float FirstRow = 120, FieldHeight = 104, FieldPitch = 122, ButtonHeight = 136;
constexpr float MessageHeight = 56, LinkHeight = 64;

// Fills the first row, where the form would have its address field, so a linked login takes the
// place of the input.
void AddLinked(Rect& column, std::string text) {
    GameUi::Text(GameUi::Hollow(column, "Fait", FromTop(FirstRow, FieldHeight)), "Texte",
                 {.text = std::move(text),
                  .size = 40,
                  .smallest = 24,
                  .place = Fill(40, 8, 40, 8),
                  .color = GameUi::Positive,
                  .ellipsis = true});
}

/// Kept while the player looks something up, until another one signs in.
struct TypedEmail : Tracked {
    // Shared by all openings of the window through The<>. A change of account within the same
    // player keeps the text; another player must not find the address of the previous one.
    TypedEmail() {
        The<BackendSession>().AccountChanged.Add(this, [this](bool samePlayer) {
            if (!samePlayer) text.clear();
        });
    }
    std::string text;
};

// The part of the account that decides the layout. Build stores it in shown, and
// HandleAccountChanged compares against it; anything new that Build depends on belongs here too.
std::pair<std::string, bool> StateOf(const AvatarService& account) {
    return {account.Current().email, account.GoogleLinked()};
}

}  // namespace

// Static, because the buttons that open the window need the same wording without having an
// instance.
std::string AccountWindow::Title() {
    return The<AvatarService>().IsSecured() ? Texts::Get("Secure_Button_Done", "COMPTE SÉCURISÉ")
                                            : Texts::Get("Secure_Button_Todo", "SÉCURISER MON COMPTE");
}

// Without an address the form is shown whatever the changing flag says; with one, only while it is
// being changed.
bool AccountWindow::HasForm() const {
    return changing || !The<AvatarService>().HasEmail();
}

/// Below the rows of the e-mail column.
float AccountWindow::MessageTop() const {
    // Two rows are in use once an address is linked, either the address and its button or the two
    // fields of the change form: 120 + 2 * 122 = 364. Adding a first address needs a third row for
    // the confirmation, so the message moves down to 486.
    return FirstRow + FieldPitch * (The<AvatarService>().HasEmail() ? 2 : 3);
}

// The height follows the rows: 486 + 374 = 860 for a first address, 364 + 374 + 64 = 802 for a
// change with its link for a forgotten password, and 364 + 220 = 584 when there is no form.
Window::Frame AccountWindow::GetFrame() const {
    return {.title = Title(),
            .size = {1640, MessageTop() + (changing    ? 374.0f + LinkHeight
                                           : HasForm() ? 374.0f
                                                       : 220.0f)}};
}

void AccountWindow::OnStarted() {
    Refresh();
}

// Runs again on every Rebuild, so it reads the account afresh and records the state it has drawn
// in shown.
void AccountWindow::Build(Rect& page) {
    panel = *page.ParentRect();
    auto& account = The<AvatarService>();
    shown = StateOf(account);
    account.Changed.Add(this, &AccountWindow::HandleAccountChanged);
    The<ServerLink>().AvailabilityChanged.Add(this, &AccountWindow::HandleAvailability);
    GameUi::Text(page, "Etat", {.text = Explain(), .size = 38, .place = FromTop(0, 104), .wrap = true});
    message = GameUi::Text(page, "Message", {.size = 38, .place = FromTop(MessageTop(), MessageHeight)});
    // Puts the kept message back into the new label, which therefore has to exist first. The
    // argument is a copy, so ShowMessage can move it into messageText again.
    ShowMessage(messageText, messageIsError);

    // A linked Google login stays visible on a device that can't sign in with Google. Without the
    // Google column, the e-mail column is centred, from 0.17 to 0.83 of the width.
    const bool google = GoogleSignIn::IsSupported() || account.GoogleLinked();
    AddEmail(Ui::Group(page, "Email", Share(google ? 0 : 0.17f, 0, google ? 0.6f : 0.83f, 1)));
    if (google) AddGoogle(Ui::Group(page, "Google", Share(0.64f, 0, 1, 1)));
}

// The order of the cases matters. The removed Google link comes first, since an account with an
// address could otherwise get the plain "secured" text; once Google is linked again, the subject
// no longer counts.
std::string AccountWindow::Explain() const {
    const auto& account = The<AvatarService>();
    if (Subject() == "google" && !account.GoogleLinked())
        return Texts::Get("Secure_Google_Again",
                          "Ton nouveau mot de passe a retiré Google. Tu peux l'associer de nouveau.");
    if (account.IsSecured())
        return Texts::Get("Secure_Status_Done",
                          "Ton compte est sécurisé : tu peux le retrouver sur un autre téléphone.");
    if (!GoogleSignIn::IsSupported())
        return Texts::Get("Secure_Status_TodoEmail",
                          "Ta progression n'est liée qu'à ce téléphone. Ajoute un email pour la retrouver sur un autre "
                          "appareil.");
    return Texts::Get("Secure_Status_Todo",
                      "Ta progression n'est liée qu'à ce téléphone. Ajoute un email ou Google pour la retrouver sur un "
                      "autre appareil.");
}

/// Rebuilds only when the linked accounts have changed, so that typing isn't interrupted.
void AccountWindow::HandleAccountChanged() {
    if (shown != StateOf(The<AvatarService>())) Rebuild();
}

/// The first press of Back only closes the keyboard.
bool AccountWindow::Back() {
    // True means that the press has been dealt with, so the window stays open until the request
    // has ended. The keyboard comes next, then the change form, and only then does false let the
    // window close.
    if (Busy::IsBusy(*panel)) return true;
    if (InputField* typing = InputField::Current()) {
        typing->Unfocus();
        return true;
    }
    if (!changing) return false;
    ShowForm(false);
    return true;
}

// --- e-mail ---

InputField& AccountWindow::AddField(Rect& column, int row, const char* name, std::string placeholder) {
    return GameUi::Field(column, name, FromTop(FirstRow + FieldPitch * float(row), FieldHeight),
                         std::move(placeholder));
}

/// The whole address: a mistyped one would never receive a code.
void AccountWindow::AddEmail(Rect& column) {
    const auto& account = The<AvatarService>();
    // The missing address is tested before the changing flag, because the change form makes sense
    // only for an address that exists.
    if (!account.HasEmail()) return AddEmailForm(column);
    if (changing) return AddChangeForm(column);
    AddLinked(column, Texts::Get("Secure_Email_Done", "Email ajouté : {0}", {account.Current().email}));
    GameUi::Button(column, "Modifier",
                   {.text = Texts::Get("Secure_ChangeEmail", "CHANGER MON EMAIL"),
                    .size = 44,
                    .place = FromTop(FirstRow + FieldPitch, FieldHeight)})
        .Clicked.Add(this, [this] { ShowForm(true); });
}

// The only form that creates the confirmation field. LinkEmail therefore reads that field only
// when changing is false.
void AccountWindow::AddEmailForm(Rect& column) {
    AddAddressAndPassword(column,
                          Texts::Get("Secure_Password", "Mot de passe ({0} caractères au moins)", {PasswordMinLength}));
    confirmation = AddField(column, 2, "Confirmation", Texts::Get("Secure_Confirm", "Confirme le mot de passe"));
    confirmation->password = true;
    confirmation->Submitted.Add(this, [this](const std::string&) { LinkEmail(); });
    AddSubmit(column, "Ajouter", Texts::Get("Secure_AddEmail", "AJOUTER MON EMAIL"));
}

// Asks for the existing password, so there is no confirmation and no hint about the length. The
// link sits right under the message, at 364 + 56 = 420, in the extra LinkHeight that GetFrame
// adds.
void AccountWindow::AddChangeForm(Rect& column) {
    AddAddressAndPassword(column, Texts::Get("Start_Login_Password", "Mot de passe"));
    password->Submitted.Add(this, [this](const std::string&) { LinkEmail(); });
    AddSubmit(column, "Changer", Texts::Get("Secure_ChangeEmail", "CHANGER MON EMAIL"));
    Label& forgotten = GameUi::Text(column, "Mot de passe oublié",
                                    {.text = Texts::Get("Start_Login_Forgot", "Mot de passe oublié ?"),
                                     .size = 40,
                                     .place = FromTop(MessageTop() + MessageHeight, LinkHeight),
                                     .color = GameUi::LinkColor});
    GameUi::MakeButton(forgotten).Clicked.Add(this, [this] {
        password->SetText("");  // the player would type the new password behind the wrong one
        ShowMessage("", false);
        Windows::Open("new-password");
    });
}

// The address is filled in before the handler is added. The handler writes to the shared
// TypedEmail and captures nothing of the window, so the text survives a rebuild; passwords are not
// kept.
void AccountWindow::AddAddressAndPassword(Rect& column, std::string passwordHint) {
    email = AddField(column, 0, "Adresse", Texts::Get("Secure_Email", "Adresse email"));
    email->SetText(The<TypedEmail>().text, false);
    email->Changed.Add(this, [](const std::string& text) { The<TypedEmail>().text = text; });
    password = AddField(column, 1, "Mot de passe", std::move(passwordHint));
    password->password = true;
}

// Anchored to the bottom edge at full width, level with the Google button whenever a form is
// shown.
void AccountWindow::AddSubmit(Rect& column, const char* name, std::string text) {
    GameUi::Button(
        column, name,
        {.text = std::move(text), .tone = Tone::Gold, .place = {{0, 0}, {1, 0}, {0.5f, 0}, {0, 0}, {0, ButtonHeight}}})
        .Clicked.Add(this, &AccountWindow::LinkEmail);
}

// Everything that Build reads is set before Rebuild. Opening offers the current address unless
// something has already been typed; closing forgets the typed text. The message is cleared too, so
// a caller with something to say must call ShowMessage afterwards.
void AccountWindow::ShowForm(bool shows) {
    changing = shows;
    std::string& typed = The<TypedEmail>().text;
    if (!shows) typed.clear();
    if (shows && typed.empty()) typed = The<AvatarService>().Current().email;
    messageText.clear();
    Rebuild();
}

// Serves both forms. The checks that need no server come first and leave the panel free.
Task<> AccountWindow::LinkEmail() {
    // Spaces around the address are dropped, but the password is taken exactly as typed.
    const std::string address = Trim(email->Text()), secret = password->Text();
    if (!IsEmail(address)) co_return ShowMessage(AccountService::MessageFor(AccountResult::InvalidEmail), true);
    // The rules for a new password and its confirmation don't apply to a change, where the player
    // types the existing one.
    if (!changing && !IsPassword(secret))
        co_return ShowMessage(AccountService::MessageFor(AccountResult::WeakPassword), true);
    if (!changing && secret != confirmation->Text())
        co_return ShowMessage(Texts::Get("Secure_ERR_MISMATCH", "Les deux mots de passe ne correspondent pas."), true);

    // Held until the coroutine ends, whichever return it takes. If the panel was already busy, the
    // second request stops here.
    const Busy busy(*panel);
    if (!busy) co_return;
    ShowMessage("", false);
    const AccountResult result = co_await AccountService::LinkEmail(address, secret);
    if (result == AccountResult::GoogleCancelled) co_return;
    // No return here: the message further down also appears in this window, behind the offer to
    // switch accounts.
    if (result == AccountResult::EmailInUse) Windows::Open("switch-account", address);
    // In a change, a password judged too weak can't be the existing one, so it is reported as
    // wrong instead of asking for a stronger one.
    if (changing && (result == AccountResult::InvalidCredentials || result == AccountResult::WeakPassword)) {
        password->SetText("");
        co_return ShowMessage(Texts::Get("Secure_ERR_PASSWORD", "Mot de passe incorrect."), true);
    }
    if (result != AccountResult::Success) co_return ShowMessage(AccountService::MessageFor(result), true);
    The<TypedEmail>().text.clear();
    if (changing) {
        // ShowForm clears the message, so the success text has to follow it.
        ShowForm(false);
        co_return ShowMessage(
            Texts::Get("Secure_Email_Changed", "Email changé ! Tu pourras te connecter avec ton pseudo ou cet email."),
            false);
    }
    ShowMessage(
        Texts::Get("Secure_Email_Success", "Email ajouté ! Tu pourras te connecter avec ton pseudo ou cet email."),
        false);
}

// --- Google ---

void AccountWindow::AddGoogle(Rect& column) {
    // Without a form, the button lines up with the one for changing the address, in the second row
    // at 242. With a form, it lines up with the submit button at the bottom.
    if (The<AvatarService>().GoogleLinked())
        return AddLinked(column, Texts::Get("Secure_Google_Done", "Compte Google associé"));
    GameUi::Button(column, "Google",
                   {.text = ToUpper(Texts::Get("Auth_Login_Google", "Continuer avec Google")),
                    .size = 36,
                    .place = HasForm() ? FromBottom(0, ButtonHeight) : FromTop(FirstRow + FieldPitch, FieldHeight),
                    .icon = MatchUi::Art("google")})
        .Clicked.Add(this, &AccountWindow::LinkGoogle);
}

// Follows LinkEmail: one request at a time, silence when the player cancels, and both a window and
// a message when the login belongs to another account.
Task<> AccountWindow::LinkGoogle() {
    const Busy busy(*panel);
    if (!busy) co_return;
    const AccountResult result = co_await AccountService::LinkGoogle();
    if (result == AccountResult::GoogleCancelled) co_return;
    if (result == AccountResult::GoogleInUse) Windows::Open("switch-account", "google");
    if (result != AccountResult::Success) co_return ShowMessage(AccountService::MessageFor(result), true);
    ShowMessage(Texts::Get("Secure_Google_Success", "Compte Google associé ! Tu pourras te connecter avec Google."),
                false);
}

// --- server state and messages ---

Task<> AccountWindow::Refresh() {
    // Only a missing connection is reported. New account data reaches the page through
    // HandleAccountChanged.
    const Outcome outcome = co_await The<AvatarService>().Refresh();
    if (outcome.end == Outcome::Offline) ShowMessage(AccountService::MessageFor(AccountResult::Network), true);
}

// Going offline changes nothing here. When the server is back, whatever message is shown is
// removed, and the account is read again.
void AccountWindow::HandleAvailability(bool available) {
    if (!available) return;
    ShowMessage("", false);
    Refresh();
}

// Stores the message as well as showing it, so that the next Build can restore it. The label reads
// messageText, since text has been moved from.
void AccountWindow::ShowMessage(std::string text, bool isError) {
    messageText = std::move(text);
    messageIsError = isError;
    message->SetText(messageText);
    message->SetColor(isError ? GameUi::WarningInk : GameUi::Positive);
}

}  // namespace Vorlane
