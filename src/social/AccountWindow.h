#pragma once
#include "player/AccountService.h"
#include "ui/Window.h"

namespace Vorlane {

/// "account": secures an account that only this phone can open, by adding an e-mail address or a Google login. The
/// player can then sign in on other phones.
class AccountWindow : public Window {
private:
    Frame Framed() const override;
    void Build(Rect& page) override;
    bool Back() override;
    void OnStarted() override { Refresh(); }

    bool Complete() const;
    void FollowAccount();
    void AddEmail(Rect& column);
    void AddGoogle(Rect& column);
    InputField& AddField(Rect& column, int row, const char* name, std::string placeholder);
    Task<> Refresh();
    void FollowServer(bool available);
    Task<> LinkEmail();
    Task<> LinkGoogle();
    void Say(std::string text, bool isError);

    Ref<Rect> panel;  // busy during a link request: the window can't be closed until the answer is shown
    Ref<Label> message;
    Ref<InputField> email, password, confirmation;
    std::string typedEmail, said;  // kept when the window is rebuilt for another language
    bool saidError = false;
    std::pair<std::string, bool> shown;  // what is displayed: the e-mail address, and whether Google is linked
};

}  // namespace Vorlane
