#pragma once
#include "boot/StartPanel.h"
#include "engine/Task.h"

namespace Vorlane {

/// The first panel: create a new account or log in.
class ChoicePanel : public StartPanel {
public:
    void Opened() override;
    /// Shows a message in place of the subtitle, until the panel is opened again.
    void ShowNotice(const std::string& text, Color color);

private:
    void OnCreated() override;
    void AddPlayerCards();
    void AddTitle();
    Task<> Choose(bool newPlayer);
    Ref<Label> notice;
    Ref<Rect> actions;
};

/// Logs in to an existing account.
class LoginPanel : public StartPanel {
public:
    void GoBack() override;
    void SetIdentifier(const std::string& text) { identifier->SetText(text); }

private:
    void OnCreated() override;
    Task<> Login();
    Task<> LoginWithGoogle();
    void ContinueWithAccount();
    void OpenForgot();

    Ref<InputField> identifier, password;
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
    Task<> SendCode();
    Task<> ConfirmReset();

    Ref<Rect> card, requestStep, confirmStep;
    Ref<InputField> email, code, newPassword;
};

}  // namespace Vorlane
