#pragma once
#include "ui/Busy.h"
#include "ui/OpeningTouch.h"
#include "ui/Window.h"

namespace Vorlane {

/// "delete-account": asks for confirmation. It can't be closed while the request is running.
class DeletionWindow : public Window {
private:
    Frame GetFrame() const override;
    void Build(Rect& page) override;
    bool Back() override { return Busy::IsBusy(*buttons); }
    Task<> Delete();

    const bool fromRight = TouchIsOnTheRight();
    std::string userId;  // the account to delete, noted when the window opened
    Ref<Label> text;
    Ref<Rect> buttons;
};

}  // namespace Vorlane
