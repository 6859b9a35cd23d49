#pragma once
#include "player/AccountService.h"
#include "ui/Window.h"

namespace Vorlane {

/// "account": a player who only ever played on this phone adds an e-mail address or a Google identity, and so finds
/// everything again on another one.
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

    Ref<Rect> panel;  // busy while a link is under way: nobody leaves without having read the answer
    Ref<Label> message;
    Ref<InputField> email, password, confirmation;
    std::string typedEmail, said;  // outlive a change of language
    bool saidError = false;
    std::pair<std::string, bool> shown;  // the account's address, and whether Google knows it
};

}  // namespace Vorlane
