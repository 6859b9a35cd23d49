/*
 * Builds the panels through which a player gets into an account: the first choice, the login, the
 * offer after an unknown Google account, and the password reset. Their actions are coroutines that
 * hold a Busy while they talk to the server, and end at once if they can't get it. Control then
 * passes on by what DataManager and BackendSession report: a player with a club goes to the home
 * screen, one without goes on to choose a nickname, and a failure leaves a message on the panel or
 * leads back to an earlier screen.
 */
#include "boot/AccountPanels.h"

#include "backend/BackendSession.h"
#include "backend/GameSave.h"
#include "backend/GoogleSignIn.h"
#include "backend/ServerLink.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "boot/LoadingManager.h"
#include "boot/ProfilePanels.h"
#include "player/AccountService.h"
#include "player/DataManager.h"
#include "protocol/Credentials.h"
#include "ui/Busy.h"
#include "ui/Floating.h"
#include "ui/LegalLinks.h"
#include "ui/PlayerCardLook.h"
#include "ui/Window.h"

namespace Vorlane {
namespace {

/// Before a name and a club are asked for: after a restored backup, the signed-in account may be the player's lost one.
Task<bool> ReadProfile() {
    auto& data = The<DataManager>();
    // Once a save is loaded, it isn't read again. The rest is for a start on which reading failed,
    // or an account that was signed in only now.
    if (data.IsSaveLoaded()) co_return true;
    co_await The<ServerLink>().CheckNow();  // an outage may be over
    const Outcome read = co_await data.InitLocalAndCloud();
    // Without a club there is nothing yet that the player would want to find again, so the account
    // isn't remembered.
    if (data.HasClub()) The<BackendSession>().RememberCurrentAccount();
    co_return bool(read);
}

}  // namespace

// --- new account or login ---

void ChoicePanel::OnCreated() {
    AddPlayerCards();
    AddTitle();
    // The strip and its label are kept as members because ShowNotice changes the height of one and
    // the text and colour of the other.
    strip = GameUi::Hollow(*this, "Bandeau", Around({0.5f, 0.405f}, {850, 74}));
    notice =
        GameUi::Text(*strip, "Sous-titre",
                     {.size = 42, .smallest = 24, .place = Fill(30, 4, 30, 4), .color = GameUi::Ivory, .wrap = true});
    // Two buttons of 128, one at the top and one at the bottom, leave a gap of 20 in the height of
    // 276.
    actions = Ui::Group(*this, "Actions", Around({0.5f, 0.22f}, {760, 276}));
    const auto add = [this](const char* name, std::string text, Tone tone, Anchor side, bool newPlayer) {
        GameUi::Button(*actions, name,
                       {.text = std::move(text), .size = 56, .tone = tone, .place = At(side, {760, 128})})
            .Clicked.Add(this, [this, newPlayer] { Choose(newPlayer); });
    };
    add("choiceNewButton", Texts::Get("Start_NewPlayer", "NOUVEAU JOUEUR"), Tone::Gold, Anchor::Top, true);
    add("choiceLoginButton", Texts::Get("Start_HaveAccount", "J'AI DÉJÀ UN COMPTE"), Tone::Teal, Anchor::Bottom, false);
    LegalLinks::AddFooter(Ui::Group(*this, "Pied", Fill(60, 30, 60, 0)));
}

/// Two player cards on either side.
void ChoicePanel::AddPlayerCards() {
    struct Shown {
        const char* id;
        float x, y, tilt;  // x from the middle and y from below, as shares of the screen; tilt in degrees
    };
    // Two mirrored pairs. The first card stands at 0.5 - 0.395 = 0.105 of the width and its
    // counterpart at 0.895, each with the opposite tilt.
    constexpr Shown Cards[] = {{"player_jengi", -0.395f, 0.57f, 9},
                               {"player_grumbo", 0.395f, 0.57f, -9},
                               {"player_sanaya", -0.325f, 0.49f, 4},
                               {"player_leko", 0.325f, 0.49f, -4}};
    for (const Shown& shown : Cards) {
        const PlayerCard* card = CollectionCatalog::FindPlayer(shown.id);
        // A card that the catalogue doesn't have leaves its place empty; the others still appear.
        if (!card) continue;
        Rect& place = Ui::Group(*this, shown.id, Around({0.5f + shown.x, shown.y}, {310, 465}));
        place.Object().SetLocalRotation(AngleAxis(shown.tilt, {0, 0, 1}));
        // The phase follows from the position, so the cards don't float in step: about -3.6 for
        // the first and 3.6 for its counterpart.
        place.AddSibling<Floating>().phase = 9 * shown.x;
        CollectibleCardView::Create(place, PlayerCardLook::Tile(*card, 1, true));
    }
}

void ChoicePanel::AddTitle() {
    Ui::Box(*this, "Logo",
            {.place = Around({0.5f, 0.815f}, {290, 290}), .sprite = MatchUi::Art("game_mark"), .keepAspect = true});
    GameUi::Title(*this, "Titre du jeu",
                  {.text = "VORLANE", .size = 132, .place = Around({0.5f, 0.61f}, {1500, 140}), .color = GameUi::Gold});
    GameUi::Title(*this, "Football", {.text = "FOOTBALL", .size = 76, .place = Around({0.5f, 0.505f}, {1500, 90})});
}

/// What happened to the player's last account replaces the subtitle.
void ChoicePanel::Opened() {
    // Taken before the cases below, so also when a more urgent message is shown instead.
    const std::string deletion = AccountService::TakeDeletionNotice();
    // The order is the priority: a lost account comes first, then one that couldn't be put away,
    // then a deletion, and the plain subtitle only when there is nothing to report.
    if (The<BackendSession>().AccountLost())
        ShowNotice(Texts::Get("Account_Lost",
                              "Ton compte n'est plus sur le serveur.\nConnecte-toi ou commence une nouvelle partie."),
                   GameUi::WarningInk);
    else if (The<GameSave>().KeepsLeftAccount())
        ShowNotice(Texts::Get("Account_StillHere",
                              "Mémoire pleine : libère de la place, sinon ton compte s'ouvrira au prochain démarrage."),
                   GameUi::WarningInk);
    else if (!deletion.empty())
        ShowNotice(deletion, GameUi::Selection);
    else
        ShowNotice(Texts::Get("Start_Subtitle", "Dix royaumes. Un ballon. À toi de jouer."), GameUi::Ivory, 74);
}

// The default height of 112 has room for two lines; the subtitle passes 74 for its single one. The
// height is set each time, because the strip keeps what the last message gave it.
void ChoicePanel::ShowNotice(const std::string& text, Color color, float height) {
    strip->GetRect().SetHeight(height);
    notice->SetText(text);
    notice->SetColor(color);
}

/// A login request needs a session too, so the device's own account is signed in first.
Task<> ChoicePanel::Choose(bool newPlayer) {
    const Busy busy(*actions);
    if (!busy) co_return;
    Opened();  // clears the last error
    auto& session = The<BackendSession>();
    const bool unread = session.IsLoggedIn() && !The<DataManager>().IsSaveLoaded();  // a new account would replace it
    // A new player whose account is signed in but unread skips the sign-in, and ReadProfile below
    // tries that account again. For a login, any open session will do, and the device's account is
    // signed in only when there is none.
    const bool ready = newPlayer ? unread || co_await session.ResumeOrBeginNewAccount()
                                 : session.IsLoggedIn() || co_await session.ConnectWithDevice(true);
    // The profile is read only after a successful sign-in. Both failures give the same kind of
    // message, and the buttons can be pressed again.
    if (!ready || !co_await ReadProfile())
        co_return ShowNotice(
            AccountService::WhyNotSignedIn(Texts::Get("Start_ERR_Connection", "Connexion indisponible. Réessaie.")),
            GameUi::WarningInk);
    // Tested for both buttons: the account may turn out to have a club already, and then even a
    // "new" player goes home and keeps it.
    if (The<DataManager>().HasClub())
        LoadingManager::OpenHome();
    else if (newPlayer)
        Screen().Show<NicknamePanel>(1).StartOver();
    else
        Screen().Show<LoginPanel>(1);
}

// --- login ---

void LoginPanel::OnCreated() {
    const bool google = GoogleSignIn::IsSupported();
    // The Google button needs 150 more in height, so the card is 920 high with it and 770 without.
    Rect& card = AddCard(Texts::Get("Start_Login_Title", "CONNEXION"), {1120, google ? 920.0f : 770.0f});
    identifier = AddField(card, "loginIdentifier", Texts::Get("Start_Login_Name", "Pseudo ou email"));
    password = AddField(card, "loginPassword", Texts::Get("Start_Login_Password", "Mot de passe"));
    password->password = true;
    password->Submitted.Add(this, &LoginPanel::Login);
    AddMessage(card);
    AddAction(card, "loginButton", Texts::Get("Start_Login_Button", "SE CONNECTER"))
        .Clicked.Add(this, &LoginPanel::Login);
    AddLink(card, "Lien mot de passe", Texts::Get("Start_Login_Forgot", "Mot de passe oublié ?"))
        .Clicked.Add(this, &LoginPanel::OpenForgot);
    if (!google) return;
    AddAction(card, "loginGoogleButton", ToUpper(Texts::Get("Auth_Login_Google", "Continuer avec Google")), Tone::Teal,
              MatchUi::Art("google"), 46)
        .Clicked.Add(this, &LoginPanel::LoginWithGoogle);
}

// The club tells where the player came from: only someone with an account in use has a home screen
// to go back to.
void LoginPanel::GoBack() {
    if (The<DataManager>().HasClub())
        Scenes::Load("Navigation");  // back to the account that the player has
    else
        ReturnToChoice();
}

Task<> LoginPanel::Login() {
    const Busy busy(*this);
    if (!busy) co_return;
    // Only the name is trimmed for this test. Spaces may belong to a password, so one made of
    // spaces counts as filled in.
    if (Trim(identifier->Text()).empty() || password->Text().empty())
        co_return ShowMessage(Texts::Get("Auth_ERR_FIELDS", "Remplis tous les champs."));
    const AccountResult result = co_await AccountService::Login(identifier->Text(), password->Text());
    // After other results, such as a failed connection, the password stays, so the player can try
    // again without typing it anew.
    if (result == AccountResult::Success || result == AccountResult::InvalidCredentials) password->SetText("");
    Continue(result);
}

Task<> LoginPanel::LoginWithGoogle() {
    const Busy busy(*this);
    if (!busy) co_return;
    const AccountResult result = co_await AccountService::LoginWithGoogle();
    // The next panel offers to begin a new account, which is only for players without a club. With
    // a club, Continue shows the result as a message here.
    if (result == AccountResult::GoogleUnknown && !The<DataManager>().HasClub()) {
        Screen().Show<UnknownGooglePanel>(1);
        co_return;
    }
    Continue(result);
}

// Both ways to log in end here. It opens the next screen after a login, and otherwise decides
// whether this panel can stay open.
void LoginPanel::Continue(AccountResult result) {
    // With SaveUnavailable the login itself worked and only the profile is missing, so it counts
    // as logged in.
    const bool loggedIn = result == AccountResult::Success || result == AccountResult::SaveUnavailable;
    // The note of a lost Google link is taken only after a login; a failed attempt leaves it for
    // the next one.
    if (loggedIn && AccountService::TakeLostGoogleLink()) Windows::Offer("account", "google");
    // A failed attempt can leave the device without a session. If there is no club either, the
    // player goes back to the choice, where Choose signs the device in again.
    const bool sessionEnded = !The<BackendSession>().IsLoggedIn() && !The<DataManager>().HasClub();
    if (result == AccountResult::Success)
        ContinueWithAccount();
    else if (result == AccountResult::SaveUnavailable)
        Scenes::Load("SceneLogo");  // reads the profile as at a start, and offers to retry
    else if (sessionEnded)
        ReturnToChoice();
    else
        ShowMessage(AccountService::MessageFor(result));
}

// Reached only with a profile that was read, so a missing club means that the account never
// finished its start, and not that the club is still to come.
void LoginPanel::ContinueWithAccount() {
    if (The<DataManager>().HasClub()) return LoadingManager::OpenHome();
    const std::string& name = The<BackendSession>().Username();
    if (Screen().nickname != name) Screen().nickname.clear();  // it was accepted for another account
    auto& next = Screen().Show<NicknamePanel>(1);
    // The account's own name is offered as the nickname, so the player needn't invent another.
    next.Propose(name);
    next.ShowMessage(Texts::Get("Start_Account_NoProfile", "Ce compte n'a pas encore de profil : choisis un pseudo."),
                     false);
}

void LoginPanel::OpenForgot() {
    const std::string typed = Trim(identifier->Text());
    auto& next = Screen().Show<ForgotPanel>(1);
    // The login also accepts a nickname, which is no use for the reset. Only a text with an @ is
    // passed on; otherwise the address field keeps what it had.
    if (typed.find('@') != typed.npos) next.SetEmail(typed);
}

// --- a Google account that nobody plays with ---

void UnknownGooglePanel::OnCreated() {
    Rect& card = AddCard(Texts::Get("Start_Google_Title", "PAS ENCORE DE COMPTE"), {1120, 700});
    PlaceNextAt(14);
    AddText(card, "Explication",
            Texts::Get(
                "Start_Google_Explain",
                "Aucun compte n'utilise ce compte Google. Un nouveau mot de passe l'a peut-être retiré.\nSi tu joues "
                "déjà, connecte-toi avec ton pseudo ou ton email."),
            150);
    AddAction(card, "googleLoginButton", Texts::Get("Start_Login_Button", "SE CONNECTER"))
        .Clicked.Add(this, &UnknownGooglePanel::GoBack);
    AddAction(card, "googleNewButton", Texts::Get("Start_NewPlayer", "NOUVEAU JOUEUR"), Tone::Teal)
        .Clicked.Add(this, &UnknownGooglePanel::Begin);
    AddMessage(card);
}

// Serves the login button too: to log in differently is the same as to go back.
void UnknownGooglePanel::GoBack() {
    Screen().Show<LoginPanel>(-1);
}

Task<> UnknownGooglePanel::Begin() {
    const Busy busy(*this);
    if (!busy) co_return;
    // Read first, because the account that is already signed in may have a club. In that case the
    // Google step is left out and the player goes home.
    if (!co_await ReadProfile()) co_return ShowMessage(AccountService::MessageFor(AccountResult::SaveUnavailable));
    if (!The<DataManager>().HasClub()) {
        const AccountResult result = co_await AccountService::BeginWithGoogle();
        // GoogleLinked is no failure here: the player goes on as after Success.
        if (result != AccountResult::Success && result != AccountResult::GoogleLinked)
            co_return ShowMessage(AccountService::MessageFor(result));
    }
    // Asked again, because the account, and with it the club, may have changed during the call
    // above.
    if (The<DataManager>().HasClub()) co_return LoadingManager::OpenHome();
    Screen().Show<NicknamePanel>(1).StartOver();
}

// --- forgotten password ---

void ForgotPanel::OnCreated() {
    Rect& form = AddCard(Texts::Get("Start_Forgot_Title", "MOT DE PASSE OUBLIÉ"), {1180, 800});
    AddRequestStep(form);
    AddConfirmStep(form);
    // Belongs to the card and not to a step, so ShowStep doesn't hide it, and one label serves
    // both steps.
    AddMessage(form).GetRect().Set({{0, 0}, {1, 0}, {0.5f, 0}, {0, 10}, {0, 84}});
}

void ForgotPanel::AddRequestStep(Rect& form) {
    PlaceNextAt(20);
    requestStep = Ui::Group(form, "forgotRequestStep");
    AddText(*requestStep, "Explication",
            Texts::Get("Start_Forgot_Explain", "Écris l'adresse de ton compte : un code à 6 chiffres t'y attendra."),
            120);
    email = AddField(*requestStep, "forgotEmail", Texts::Get("Start_Forgot_Email", "Adresse email"));
    email->Submitted.Add(this, &ForgotPanel::SendCode);
    AddAction(*requestStep, "forgotSendButton", Texts::Get("Start_Forgot_Send", "ENVOYER LE CODE"))
        .Clicked.Add(this, &ForgotPanel::SendCode);
    AddLink(*requestStep, "Lien code", Texts::Get("Start_Forgot_HaveCode", "J'AI DÉJÀ UN CODE"))
        .Clicked.Add(this, &ForgotPanel::EnterCode);
}

void ForgotPanel::AddConfirmStep(Rect& form) {
    // Starts again from the top, because this step takes the place of the first one and doesn't
    // stand below it.
    PlaceNextAt(0);
    confirmStep = Ui::Group(form, "forgotConfirmStep");
    code = AddField(*confirmStep, "forgotCode", Texts::Get("Start_Forgot_Code", "Code à 6 chiffres"));
    code->limit = 6;
    newPassword = AddField(*confirmStep, "forgotNewPassword", Texts::Get("Start_Forgot_New", "Nouveau mot de passe"));
    newPassword->password = true;
    newPassword->Submitted.Add(this, &ForgotPanel::ConfirmReset);
    AddAction(*confirmStep, "forgotConfirmButton", Texts::Get("Start_Forgot_Confirm", "CHANGER LE MOT DE PASSE"))
        .Clicked.Add(this, &ForgotPanel::ConfirmReset);
    AddLink(*confirmStep, "Lien renvoyer", Texts::Get("Start_Forgot_Again", "RENVOYER LE CODE"))
        .Clicked.Add(this, &ForgotPanel::SendCode);
}

// The panel begins with the request step each time. A player who already has a code gets past it
// with EnterCode, without a new e-mail.
void ForgotPanel::Opened() {
    StartPanel::Opened();
    ShowStep(false);
}

void ForgotPanel::GoBack() {
    Screen().Show<LoginPanel>(-1);
}

// Exactly one step is active. The fields of the hidden one keep their text, and the second step
// relies on that for the address.
void ForgotPanel::ShowStep(bool confirm) {
    requestStep->Object().SetActive(!confirm);
    confirmStep->Object().SetActive(confirm);
}

/// For players who left this page, or whose game was killed, while they read the e-mail. A new code would replace it.
void ForgotPanel::EnterCode() {
    // The address is needed even with a code at hand, because ConfirmReset sends both together.
    if (!IsEmail(Trim(email->Text()))) return ShowMessage(AccountService::MessageFor(AccountResult::InvalidEmail));
    ShowStep(true);
    // Removes the complaint about the address that an earlier try may have left.
    ShowMessage("");
}

// Used for the first request and for sending again. Both read the address from the first step,
// which may be hidden by now. On failure the current step stays open.
Task<> ForgotPanel::SendCode() {
    const Busy busy(*this);
    if (!busy) co_return;
    const AccountResult result = co_await AccountService::RequestPasswordReset(email->Text());
    if (result != AccountResult::Success) co_return ShowMessage(AccountService::MessageFor(result));
    ShowStep(true);
    // Digits typed from an earlier code would no longer fit the new one.
    code->SetText("");
    ShowMessage(Texts::Get("Auth_Forgot_Sent", "Si un compte utilise {0}, un code à 6 chiffres vient d'y être envoyé.",
                           {Trim(email->Text())}),
                false);
}

Task<> ForgotPanel::ConfirmReset() {
    const Busy busy(*this);
    if (!busy) co_return;
    const AccountResult result =
        co_await AccountService::ConfirmPasswordReset(email->Text(), code->Text(), newPassword->Text());
    // Code and password stay in their fields, so the player can correct just the one that was
    // wrong.
    if (result != AccountResult::Success) co_return ShowMessage(AccountService::MessageFor(result));
    // The panel may be opened again later, and shouldn't still hold the password then.
    newPassword->SetText("");
    // A reset doesn't log in by itself. The login panel gets the address, and the player has only
    // the new password to type.
    auto& next = Screen().Show<LoginPanel>(-1);
    next.SetIdentifier(Trim(email->Text()));
    next.ClearPassword();  // may still have the forgotten one
    next.ShowMessage(
        AccountService::LostGoogleLink()
            ? Texts::Get("Auth_Forgot_DoneGoogle",
                         "Mot de passe modifié. Google n'est plus associé : connecte-toi avec ton mot de passe.")
            : Texts::Get("Auth_Forgot_Done", "Mot de passe modifié. Tu peux te connecter."),
        false);
}

}  // namespace Vorlane
