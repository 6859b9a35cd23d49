#pragma once
#include "boot/StartPanel.h"
#include "engine/Task.h"
#include "player/AccountService.h"

namespace Vorlane {

/// The first panel: create a new account or log in.
class ChoicePanel : public StartPanel {
public:
    void Opened() override;
    /// Shows a message in place of the subtitle, until the panel is opened again.
    void ShowNotice(const std::string& text, Color color, float height = 112);

private:
    void OnCreated() override;
    void AddPlayerCards();
    void AddTitle();
    Task<> Choose(bool newPlayer);
    Ref<Plate> strip;
    Ref<Label> notice;
    Ref<Rect> actions;
};

/// Logs in to an existing account. Also opened from home: until the login succeeds, the player can go back there.
class LoginPanel : public StartPanel {
public:
    void GoBack() override;
    void SetIdentifier(const std::string& text) { identifier->SetText(text); }
    void ClearPassword() { password->SetText(""); }

private:
    void OnCreated() override;
    Task<> Login();
    Task<> LoginWithGoogle();
    void Continue(AccountResult result);
    void ContinueWithAccount();
    void OpenForgot();

    Ref<InputField> identifier, password;
};

/// After a Google login that opened no account: begin one with it, or log in differently.
class UnknownGooglePanel : public StartPanel {
public:
    void GoBack() override;

private:
    void OnCreated() override;
    Task<> Begin();
};

/// Resets the password with a code sent by e-mail.
class ForgotPanel : public StartPanel {
public:
    void Opened() override;
    void GoBack() override;
    void SetEmail(const std::string& text) { email->SetText(text); }

private:
    void OnCreated() override;
    void AddRequestStep(Rect& form);
    void AddConfirmStep(Rect& form);
    void ShowStep(bool confirm);
    void EnterCode();
    Task<> SendCode();
    Task<> ConfirmReset();

    Ref<Rect> requestStep, confirmStep;
    Ref<InputField> email, code, newPassword;
};

}  // namespace Vorlane
