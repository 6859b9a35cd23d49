#pragma once
#include "player/AccountService.h"
#include "ui/Window.h"

namespace Vorlane {

/// "account": secures an account that only this phone can open, by adding an e-mail address or a Google login. The
/// player can then sign in on other phones. Its subject is "google" after a new password has removed that link.
class AccountWindow : public Window {
public:
    /// For the window and the buttons that open it: whether the account is secured.
    static std::string Title();

private:
    Frame GetFrame() const override;
    void Build(Rect& page) override;
    bool Back() override;
    void OnStarted() override;

    std::string Explain() const;
    bool HasForm() const;
    float MessageTop() const;
    void HandleAccountChanged();
    void AddEmail(Rect& column);
    void AddEmailForm(Rect& column);
    void AddChangeForm(Rect& column);
    void AddAddressAndPassword(Rect& column, std::string passwordHint);
    void AddSubmit(Rect& column, const char* name, std::string text);
    void ShowForm(bool shows);
    void AddGoogle(Rect& column);
    InputField& AddField(Rect& column, int row, const char* name, std::string placeholder);
    Task<> Refresh();
    void HandleAvailability(bool available);
    Task<> LinkEmail();
    Task<> LinkGoogle();
    void ShowMessage(std::string text, bool isError);

    Ref<Rect> panel;  // busy during a link request, so that the player sees the result before closing the window
    Ref<Label> message;
    Ref<InputField> email, password, confirmation;
    bool changing = false;  // the linked address is being changed
    // Kept when the window is rebuilt for another language.
    std::string messageText;
    bool messageIsError = false;
    std::pair<std::string, bool> shown;  // the e-mail address, and whether Google is linked
};

}  // namespace Vorlane
