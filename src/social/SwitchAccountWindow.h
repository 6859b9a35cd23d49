#pragma once
#include "ui/Window.h"

namespace Vorlane {

/// "switch-account": offers to log in to another account, and warns a player who couldn't come back to the present one.
/// Its subject says why it opened: an e-mail address that another account uses, "google", or nothing.
class SwitchAccountWindow : public Window {
private:
    Frame GetFrame() const override;
    void Build(Rect& page) override;
    std::string Explain() const;
    void LogIn();
};

}  // namespace Vorlane
