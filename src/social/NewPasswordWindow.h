#pragma once
#include "player/AccountService.h"
#include "ui/Window.h"

namespace Vorlane {

/// "new-password": for a player who is signed in and has forgotten the password. Nobody has to sign out for it: with a
/// mistyped e-mail address, the code would never arrive, and the account would be lost.
class NewPasswordWindow : public Window {
private:
    Frame GetFrame() const override;
    void Build(Rect& page) override;
    bool Back() override;
    void AddForm(Rect& page);
    void AddButtons(Rect& page);
    std::string Explain() const;
    Task<> SendCode();
    Task<> Confirm();
    Task<> ConfirmWithGoogle();
    void Finish(AccountResult result);
    void ShowMessage(const std::string& text, bool isError);

    Ref<Rect> panel;  // busy during a request
    Ref<InputField> code, password;
    Ref<Label> message;
};

}  // namespace Vorlane
