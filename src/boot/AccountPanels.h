#pragma once
#include "boot/StartPanel.h"
#include "engine/Task.h"

namespace Vorlane {

/// New here, or back again?
class ChoicePanel : public StartPanel {
public:
    void Opened() override;
    /// In place of the subtitle, until the panel is shown anew.
    void Note(const std::string& text, Color color);

private:
    void OnCreated() override;
    void AddHeroes();
    void AddTitle();
    Task<> Choose(bool newPlayer);
    Ref<Label> notice;
    Ref<Rect> actions;
};

/// Into an account that the player has already.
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

/// A new password, by a code that comes by mail.
class ForgotPanel : public StartPanel {
public:
    void Opened() override;
    void GoBack() override;
    void SetEmail(const std::string& text) { email->SetText(text); }

private:
    void OnCreated() override;
    void AddRequestStep(Rect& card);
    void AddConfirmStep(Rect& card);
    void ShowStep(bool confirm);
    Task<> SendCode();
    Task<> ConfirmReset();

    Ref<Rect> card, requestStep, confirmStep;
    Ref<InputField> email, code, newPassword;
};

}  // namespace Vorlane
